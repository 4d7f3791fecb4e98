// A universally unique identifier (RFC 4122). It never changes, so any thread may read it. UUIDs are ordered by their
// 16 bytes, and their text is "6ba7b810-9dad-11d1-80b4-00c04fd430c8". A null argument ends the process.
#pragma once
#include "cry/uuid/cry_uuid_kind.h"
#include "pb/base/value/pb_buffer.h"

extern "C" {
PB_TYPE(CryUuid, cryUuid, cry, CRY_UUID);
New<CryUuid> cryUuidCreate();  // random (version 4)
New<CryUuid> cryUuidCreateNil();
New<CryUuid> cryUuidCreateFrom(CryUuid* source);

// Version 5: the same for the same name, of which a string gives its UTF-8. Null when OpenSSL has no SHA-1.
New<CryUuid> cryUuidTryCreateNameBased(CryUuid* space, PbBuffer* name);
New<CryUuid> cryUuidTryCreateNameBasedStringName(CryUuid* space, PbString* name);
New<CryUuid> cryUuidNamespaceDns();
New<CryUuid> cryUuidNamespaceUrl();
New<CryUuid> cryUuidNamespaceOid();
New<CryUuid> cryUuidNamespaceX500();

// Null unless there are 16 bytes.
New<CryUuid> cryUuidTryCreateFromBinary(PbBuffer* buffer);
New<CryUuid> cryUuidTryCreateFromBinaryBytes(const uint8_t* bytes, int64_t byteCount);

// These read every form that cryUuidToStringWithFlags writes, with white space around it, and return null for other
// texts. A length of -1 reads up to the NUL.
New<CryUuid> cryUuidTryCreateFromString(PbString* pbs);
New<CryUuid> cryUuidTryCreateFromStringCstr(const char* text, int64_t length);
New<CryUuid> cryUuidTryCreateFromStringWcstr(const wchar_t* text, int64_t length);

New<PbBuffer> cryUuidToBinary(CryUuid* uuid);
New<PbString> cryUuidToStringWithFlags(CryUuid* uuid, int64_t flags);  // CRY_UUID_STRING_FLAG_*
int64_t cryUuidVariant(CryUuid* uuid);
int64_t cryUuidVersion(CryUuid* uuid);  // -1 for an unknown one
}
