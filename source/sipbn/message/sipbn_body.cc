#include "sipbn/message/sipbn_body.h"
#include <set>
#include "mime/mime.h"
#include "pb/base/value/pb_vector.h"
#include "pb/object/pb_record.h"
#include "sipbn/party/sipbn_reason.h"
#include "sipsn/sipsn.h"

struct SipbnBody : pb::Object<SipbnBody, sipbn___sort_SIPBN_BODY> {
    Ref<PbVector> parts = pbVectorCreate();
};

PB_DEFINE_TYPE(SipbnBody, sipbnBody, sipbn, SIPBN_BODY);

New<SipbnBody> sipbnBodyCreate() { return pb::make<SipbnBody>(); }

New<SipbnBody> sipbnBodyCreateFrom(SipbnBody* source) {
    PB_CHECK( source );
    return pb::make<SipbnBody>(*source);
}

// The list

int64_t sipbnBodyPartsLength(SipbnBody* body) {
    PB_CHECK( body );
    return pbVectorLength(body->parts);
}

New<SipbnBodyPart> sipbnBodyPartAt(SipbnBody* body, int64_t index) {
    PB_CHECK( body );
    return pb::from<SipbnBodyPart>(pbVectorObjAt(body->parts, index));
}

void sipbnBodySetPartAt(Ref<SipbnBody>* body, int64_t index, SipbnBodyPart* part) {
    PB_CHECK( part );
    pbVectorSetObjAt(&PB_EDIT( body ).parts, index, sipbnBodyPartObj(part));
}

void sipbnBodyDelPartAt(Ref<SipbnBody>* body, int64_t index) { pbVectorDelAt(&PB_EDIT( body ).parts, index); }

void sipbnBodyPrependPart(Ref<SipbnBody>* body, SipbnBodyPart* part) { sipbnBodyInsertPart(body, 0, part); }

void sipbnBodyAppendPart(Ref<SipbnBody>* body, SipbnBodyPart* part) {
    PB_CHECK( part );
    pbVectorAppendObj(&PB_EDIT( body ).parts, sipbnBodyPartObj(part));
}

void sipbnBodyInsertPart(Ref<SipbnBody>* body, int64_t index, SipbnBodyPart* part) {
    PB_CHECK( part );
    pbVectorInsertObj(&PB_EDIT( body ).parts, index, sipbnBodyPartObj(part));
}

void sipbnBodyPartsClear(Ref<SipbnBody>* body) { pbVectorClear(&PB_EDIT( body ).parts); }

PB_GET(sipbnBody, body, PartsVector, parts);
PB_SET(sipbnBody, body, PartVector, parts, vec, pbVectorContainsOnly( vec, sipbnBodyPartSort() ));

// Out of a message

static New<PbString> lastLine(SipsnMessage* msg, const char* headerName) {
    Ref<SipsnMessageHeader> header = sipsnMessageHeaderCstr(msg, headerName, -1);
    int64_t count = header ? sipsnMessageHeaderLinesLength(header) : 0;
    return count > 0 ? sipsnMessageHeaderLineAt(header, count - 1) : nullptr;
}

static New<MimeEntity> entityOf(SipsnMessage* msg, PbBuffer* bytes) {
    Ref<MimeEntity> entity = mimeEntityCreate();
    mimeEntitySetBody(&entity, bytes);
    if (Ref<PbString> line = lastLine(msg, "Content-Type")) mimeEntitySetContentType(&entity, line);
    if (Ref<PbString> line = lastLine(msg, "Content-Transfer-Encoding"))
        mimeEntitySetContentTransferEncoding(&entity, line);
    if (Ref<PbString> line = lastLine(msg, "Content-Id")) mimeEntitySetContentId(&entity, line);
    return entity;
}

enum class Outcome { decoded, malformed, malformedMultipart };

static Outcome appendEntity(Ref<SipbnBody>* body, MimeEntity* entity, MimeOptions* options, bool mayUnpack);

static Outcome appendUnpacked(Ref<SipbnBody>* body, Ref<MimeContentType> type, PbBuffer* content,
                              MimeOptions* options) {
    Ref<PbVector> entities = mimeMultipartTryUnpack(&type, content, options);
    if (!entities) return Outcome::malformedMultipart;
    for (MimeEntity* entity : pb::elements<MimeEntity>(entities)) {
        Outcome outcome = appendEntity(body, entity, options, false);
        if (outcome != Outcome::decoded) return outcome;
    }
    return Outcome::decoded;
}

static Outcome appendEntity(Ref<SipbnBody>* body, MimeEntity* entity, MimeOptions* options, bool mayUnpack) {
    Ref<PbBuffer> content;
    Ref<MimeContentType> type;
    Ref<PbString> contentId;
    if (!mimeDecode(entity, options, &content, &type, &contentId)) return Outcome::malformed;
    if (!content || !type) return Outcome::decoded;

    bool isMultipart = pbStringBeginsWithCstr(Ref(mimeContentTypeName(type)), "multipart/", -1);
    if (isMultipart && mayUnpack) return appendUnpacked(body, type, content, options);

    Ref<SipbnBodyPart> part = sipbnBodyPartCreate(type, content);
    if (contentId) sipbnBodyPartSetContentId(&part, contentId);
    sipbnBodyAppendPart(body, part);
    return Outcome::decoded;
}

static New<SipbnReason> reasonFor(Outcome failure, SipsnMessage* msg) {
    int64_t statusCode = sipsnMessageIsRequest(msg) ? 400 : 500;
    const char* phrase = failure == Outcome::malformed ? "Message body malformed" : "Multipart message body malformed";
    return sipbnReasonCreateWithStatusCodeAndReasonPhraseCstr(statusCode, phrase, -1);
}

static New<MimeOptions> orDefault(MimeOptions* options) {
    return options ? mimeOptionsRetain(options) : mimeOptionsCreate();
}

New<SipbnBody> sipbnBodyTryDecodeFromMessage(SipsnMessage* msg, MimeOptions* optionalOptions,
                                             Ref<SipbnReason>* optionalReason) {
    PB_CHECK( msg );
    if (optionalReason) *optionalReason = nullptr;
    Ref<SipbnBody> body = sipbnBodyCreate();
    Ref<PbBuffer> bytes = sipsnMessageBody(msg);
    if (!bytes || pbBufferLength(bytes) == 0) return body;

    Outcome outcome = appendEntity(&body, Ref(entityOf(msg, bytes)), Ref(orDefault(optionalOptions)), true);
    if (outcome == Outcome::decoded) return body;
    if (optionalReason) *optionalReason = reasonFor(outcome, msg);
    return nullptr;
}

// Into a message

static bool repeatsContentId(SipbnBody* body) {
    std::set<Ref<PbString>> seen;
    for (SipbnBodyPart* part : pb::elements<SipbnBodyPart>(body->parts)) {
        Ref<PbString> contentId = sipbnBodyPartContentId(part);
        if (contentId && !seen.insert(contentId).second) return true;
    }
    return false;
}

static New<MimeEntity> encodePart(SipbnBodyPart* part, MimeOptions* options) {
    return mimeEncode(options, Ref(sipbnBodyPartContent(part)), Ref(sipbnBodyPartContentType(part)),
                      Ref(sipbnBodyPartContentId(part)));
}

// The one entity that holds all parts, of which there is at least one.
static New<MimeEntity> tryEncodeParts(SipbnBody* body, MimeOptions* options) {
    Ref<SipbnBodyPart> first = sipbnBodyPartAt(body, 0);
    if (sipbnBodyPartsLength(body) == 1 && !sipbnBodyPartHasContentId(first)) return encodePart(first, options);
    if (repeatsContentId(body)) return nullptr;

    Ref<PbVector> entities = pbVectorCreate();
    for (SipbnBodyPart* part : pb::elements<SipbnBodyPart>(body->parts))
        pbVectorAppendObj(&entities, mimeEntityObj(Ref(encodePart(part, options))));
    Ref<MimeContentType> type = mimeContentTypeCreateCstr("multipart/mixed", -1);
    Ref<PbBuffer> packed = mimeMultipartTryPack(&type, entities, options);
    return packed ? mimeEncode(options, packed, type, nullptr) : nullptr;
}

// These describe the old body. After a leftover "base64", a reader would decode the new body's plain bytes.
static void removeOldDescription(Ref<SipsnMessage>* msg) {
    sipsnMessageDelHeaderCstr(msg, "Content-Transfer-Encoding", -1);
    sipsnMessageDelHeaderCstr(msg, "Content-Id", -1);
}

int sipbnBodyTryEncodeToMessage(SipbnBody* body, Ref<SipsnMessage>* msg, MimeOptions* optionalOptions) {
    PB_CHECK( body );
    PB_CHECK( msg );
    PB_CHECK( *msg );
    if (sipbnBodyPartsLength(body) == 0) {
        removeOldDescription(msg);
        sipsnMessageDelBody(msg);
        sipsnMessageDelHeaderCstr(msg, "Content-Type", -1);
        return true;
    }

    Ref<MimeEntity> mimeEntity = tryEncodeParts(body, Ref(orDefault(optionalOptions)));
    if (!mimeEntity) return false;
    PB_CHECK( mimeEntityHasContentType( mimeEntity ) );
    PB_CHECK( mimeEntityHasBody( mimeEntity ) );
    Ref<SipsnMessageHeader> contentType = sipsnMessageHeaderCreateCstr("Content-Type", -1);
    sipsnMessageHeaderAppendLine(&contentType, Ref(mimeEntityContentType(mimeEntity)));

    removeOldDescription(msg);
    sipsnMessageSetBody(msg, Ref(mimeEntityBody(mimeEntity)));
    sipsnMessageSetHeader(msg, contentType);
    return true;
}
