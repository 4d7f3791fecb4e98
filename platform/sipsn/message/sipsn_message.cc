// The creators, getters and setters of a message. Its way from and to bytes is in sipsn_message_codec.cc.
#include "sipsn/message/sipsn_message.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_utf8_strict.h"
#include "sipsn/message/sipsn_message_record.h"
#include "sipsn/text/sipsn_escapes.h"
#include "sipsn/text/sipsn_grammar.h"
#include "sipsn/text/sipsn_status_code.h"
#include "sipsn/text/sipsn_text.h"

PB_DEFINE_TYPE(SipsnMessage, sipsnMessage, sipsn, SIPSN_MESSAGE);

// The status code is not set here: a message is a request because its code is still -1.
New<SipsnMessage> sipsnMessageCreateRequest(PbString* version, PbString* method, PbString* iri) {
    PB_CHECK( sipsnVersionIsSip( version ) );
    PB_CHECK( sipsn::tokenChars.spells( pb::chars( method ) ) );
    PB_CHECK( sipsnIriOk( iri ) );
    Ref<SipsnMessage> message = pb::make<SipsnMessage>();
    message->version = pb::text(version);
    message->method = pb::text(method);
    message->iri = pb::text(iri);
    return message;
}

// Checks the phrase and returns it escaped, as the message stores it.
// sipsnMessageResponseReasonPhrase reverses this.
static std::string writtenPhrase(PbString* reasonPhrase) {
    PB_CHECK( sipsnReasonPhraseOk( reasonPhrase ) );
    return sipsn::escapedPhrase(pb::text(reasonPhrase));
}

// Stores the phrase as it is given, so a caller's own text has to pass through writtenPhrase
// first.
static New<SipsnMessage> createResponse(std::string_view version, int64_t statusCode, std::string_view phrase) {
    PB_CHECK( sipsnStatusCodeOk( statusCode ) );
    Ref<SipsnMessage> message = pb::make<SipsnMessage>();
    message->version = version;
    message->statusCode = statusCode;
    message->reasonPhrase = phrase;
    return message;
}

New<SipsnMessage> sipsnMessageCreateResponseWithReasonPhrase(PbString* version, int64_t statusCode,
                                                             PbString* reasonPhrase) {
    PB_CHECK( sipsnVersionIsSip( version ) );
    // The string from writtenPhrase is a temporary that lives until this statement ends, so the
    // view of it stays valid throughout createResponse.
    return createResponse(pb::text(version), statusCode, writtenPhrase(reasonPhrase));
}

New<SipsnMessage> sipsn___MessageCreateResponse(SipsnMessage* request, int64_t statusCode,
                                                PbString* optionalReasonPhrase) {
    PB_CHECK( request );
    // Only the version is taken from the request. Header lines that a response must repeat, such
    // as Via and Call-ID, have to be copied separately. An empty phrase is not null, so it does
    // not bring in the standard one.
    if (optionalReasonPhrase) return createResponse(request->version, statusCode, writtenPhrase(optionalReasonPhrase));
    return createResponse(request->version, statusCode, sipsn::standardPhrase(statusCode));
}

int sipsnMessageIsRequest(SipsnMessage* message) {
    PB_CHECK( message );
    return message->statusCode == -1;
}

int sipsnMessageIsResponse(SipsnMessage* message) { return !sipsnMessageIsRequest(message); }

New<PbString> sipsnMessageVersion(SipsnMessage* message) {
    PB_CHECK( message );
    return sipsn::versionOrMethod(message->version);
}

New<PbString> sipsnMessageRequestMethod(SipsnMessage* message) {
    // The null check is the one inside sipsnMessageIsRequest.
    PB_CHECK( sipsnMessageIsRequest( message ) );
    return sipsn::versionOrMethod(message->method);
}

New<PbString> sipsnMessageRequestIri(SipsnMessage* message) {
    PB_CHECK( sipsnMessageIsRequest( message ) );
    return pb::string(message->iri);
}

int64_t sipsnMessageResponseStatusCode(SipsnMessage* message) {
    PB_CHECK( sipsnMessageIsResponse( message ) );
    return message->statusCode;
}

New<PbString> sipsnMessageResponseReasonPhrase(SipsnMessage* message) {
    PB_CHECK( sipsnMessageIsResponse( message ) );
    return pb::string(sipsn::unescapedPhrase(message->reasonPhrase));
}

// Checks the kind before editing, so that a request is not touched. Use the returned reference for
// the change, as editing a shared message puts a copy in its place.
static SipsnMessage& editResponse(Ref<SipsnMessage>* message) {
    PB_CHECK( message );
    PB_CHECK( sipsnMessageIsResponse( *message ) );
    return sipsn::edit(message);
}

void sipsnMessageSetResponseStatusCode(Ref<SipsnMessage>* message, int64_t statusCode, int setReasonPhrase) {
    PB_CHECK( sipsnStatusCodeOk( statusCode ) );
    SipsnMessage& response = editResponse(message);
    response.statusCode = statusCode;
    // Without the flag the old phrase stays: a 180 "Ringing" set to 200 would still say "Ringing".
    if (setReasonPhrase) response.reasonPhrase = sipsn::standardPhrase(statusCode);
}

void sipsnMessageSetResponseReasonPhrase(Ref<SipsnMessage>* message, PbString* reasonPhrase) {
    // The right side of an assignment is evaluated first, so the phrase is checked before the
    // message is edited.
    editResponse(message).reasonPhrase = writtenPhrase(reasonPhrase);
}

New<SipsnMessageHeader> sipsnMessageHeader(SipsnMessage* message, PbString* name) {
    return sipsn::headerOf(sipsn::linesOf(message), pb::text(name));
}

New<SipsnMessageHeader> sipsnMessageHeaderCstr(SipsnMessage* message, const char* name, int64_t length) {
    return sipsn::headerOf(sipsn::linesOf(message), sipsn::textOfCstr(name, length));
}

int sipsnMessageHasHeaderCstr(SipsnMessage* message, const char* name, int64_t length) {
    // The name may have any case or be a short form: "v" finds a "Via" line too.
    return sipsn::linesOf(message).has(sipsn::textOfCstr(name, length));
}

New<PbVector> sipsnMessageHeadersVector(SipsnMessage* message) { return sipsn::headersOf(sipsn::linesOf(message)); }

void sipsnMessageSetHeader(Ref<SipsnMessage>* message, SipsnMessageHeader* header) {
    sipsn::setHeader(sipsn::editLines(message), header);
}

void sipsnMessageDelHeaderCstr(Ref<SipsnMessage>* message, const char* name, int64_t length) {
    // Removes every line of the name, however it is spelled. When there is none, the lines stay as
    // they are.
    sipsn::editLines(message).remove(sipsn::textOfCstr(name, length));
}

// For each name the source's lines replace those of the message. A name that the source lacks is
// passed over, so the message keeps its own lines of it.
void sipsn___MessageCopyHeaders(Ref<SipsnMessage>* message, SipsnMessage* source,
                                std::initializer_list<std::string_view> names) {
    PB_CHECK( message );
    // copyFrom reads the source while it rewrites the target, so the two must be different
    // objects.
    if (*message == source) return;
    const sipsn::HeaderLines& from = sipsn::linesOf(source);
    sipsn::HeaderLines& to = sipsn::editLines(message);
    for (std::string_view name : names) to.copyFrom(from, name);
}

std::string_view sipsn___MessageOnlyLine(SipsnMessage* message, std::string_view name) {
    const sipsn::HeaderLines& lines = sipsn::linesOf(message);
    size_t index = lines.find(name);
    // No line, several lines and one blank line all give an empty text, so the caller can't tell
    // them apart. One line with several entries is returned whole. The text is lent until the
    // message changes.
    if (index == lines.none || lines.findNext(index) != lines.none) return {};
    return sipsn::trimmed(lines.valueAt(index));
}

void sipsn___MessageSetOnlyLine(Ref<SipsnMessage>* message, std::string_view name, std::string_view line) {
    PB_CHECK( sipsn::isToken( name ) );
    // HeaderLines::set doesn't check its texts, so its rules are kept here. A line break in the
    // value would begin another header line once the message is written.
    PB_CHECK( sipsn::hasNoLineBreak( line ) && pb::isStrictUtf8( line ) );
    sipsn::editLines(message).set(name, line);
}

PB_GET(sipsnMessage, message, Body, body);

void sipsnMessageSetBody(Ref<SipsnMessage>* message, PbBuffer* body) {
    PB_CHECK( body );
    // Content-Length counts whole bytes, so a body can't have single bits left over.
    PB_CHECK( pbBufferBitIsAligned( body ) );
    sipsn::edit(message).body = body;
}

// Only the body goes; header lines that describe it, such as Content-Type, are left to the caller.
// Setting an empty buffer is different, as the message then still has a body object.
void sipsnMessageDelBody(Ref<SipsnMessage>* message) { sipsn::edit(message).body = nullptr; }
