// A content as it is transferred: its bytes, and the values of its headers as they stand, unchecked. Each may be
// absent, and then reads as null.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too.
#pragma once
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"

extern "C" {
PB_TYPE(MimeEntity, mimeEntity, mime, MIME_ENTITY);
New<MimeEntity> mimeEntityCreate();
New<PbBuffer> mimeEntityBody(MimeEntity* entity);
int mimeEntityHasBody(MimeEntity* entity);
void mimeEntitySetBody(Ref<MimeEntity>* entity, PbBuffer* body);
New<PbString> mimeEntityContentType(MimeEntity* entity);
int mimeEntityHasContentType(MimeEntity* entity);
void mimeEntitySetContentType(Ref<MimeEntity>* entity, PbString* contentType);
New<PbString> mimeEntityContentTransferEncoding(MimeEntity* entity);
int mimeEntityHasContentTransferEncoding(MimeEntity* entity);
void mimeEntitySetContentTransferEncoding(Ref<MimeEntity>* entity, PbString* encoding);
New<PbString> mimeEntityContentId(MimeEntity* entity);
int mimeEntityHasContentId(MimeEntity* entity);
void mimeEntitySetContentId(Ref<MimeEntity>* entity, PbString* contentId);
}
