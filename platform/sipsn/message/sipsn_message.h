// A SIP request or response: start line, headers and an optional body. It is a value: any thread may read it, and a
// setter copies a shared message first. A message keeps its header lines as bytes; they are looked at, and become
// objects, only when somebody asks for them. Messages are ordered by their encoded form.
//
// A null argument ends the process, and so do a text or status code that fails its test (see sipsn_text.h), a request
// function called with a response, and a response function called with a request.
#pragma once
#include "pb/base/value/pb_buffer.h"
#include "sipsn/message/sipsn_message_header.h"

// The limits of a received message, in bytes: up to and including the empty line, and with its body.
constexpr int64_t SIPSN_MESSAGE_MAX_HEAD_SIZE = 64 * 1024;
constexpr int64_t SIPSN_MESSAGE_MAX_SIZE = 1024 * 1024;

extern "C" {
PB_TYPE(SipsnMessage, sipsnMessage, sipsn, SIPSN_MESSAGE);

// A message without headers. The version must pass sipsnVersionIsSip, and the method must be a token.
New<SipsnMessage> sipsnMessageCreateRequest(PbString* version, PbString* method, PbString* iri);
New<SipsnMessage> sipsnMessageCreateResponseWithReasonPhrase(PbString* version, int64_t statusCode,
                                                             PbString* reasonPhrase);

// Reads a datagram, which may be a stranger's. Content-Length cuts off what follows the body; without one the rest is
// the body. Returns null when the start line is malformed, when a header line is malformed, when Content-Length is no
// number, is ambiguous or exceeds the bytes, and when a limit is passed. The values of other headers and the reason
// phrase are not tested; bytes in them that are not UTF-8 are read as Latin-1.
New<SipsnMessage> sipsnMessageTryDecode(PbBuffer* buffer);

// Returns the same buffer until the message changes. Content-Length is written once, from the body, whatever the
// headers say.
New<PbBuffer> sipsnMessageEncode(SipsnMessage* message);

int sipsnMessageIsRequest(SipsnMessage* message);
int sipsnMessageIsResponse(SipsnMessage* message);
New<PbString> sipsnMessageVersion(SipsnMessage* message);  // passes sipsnVersionIsSip, but need not be "SIP/2.0"

New<PbString> sipsnMessageRequestMethod(SipsnMessage* message);
New<PbString> sipsnMessageRequestIri(SipsnMessage* message);  // escapes stay as they are written

int64_t sipsnMessageResponseStatusCode(SipsnMessage* message);
New<PbString> sipsnMessageResponseReasonPhrase(SipsnMessage* message);  // with its escapes decoded; may be empty
// With setReasonPhrase, the phrase becomes the standard one of the code.
void sipsnMessageSetResponseStatusCode(Ref<SipsnMessage>* message, int64_t statusCode, int setReasonPhrase);
void sipsnMessageSetResponseReasonPhrase(Ref<SipsnMessage>* message, PbString* reasonPhrase);

// Headers are found by any text that has the same normal form as their name; a length of -1 reads up to the NUL. A
// header has all the lines of its name, wherever they stand. The getters return null when there is none.
New<SipsnMessageHeader> sipsnMessageHeader(SipsnMessage* message, PbString* name);
New<SipsnMessageHeader> sipsnMessageHeaderCstr(SipsnMessage* message, const char* name, int64_t length);
int sipsnMessageHasHeaderCstr(SipsnMessage* message, const char* name, int64_t length);
New<PbVector> sipsnMessageHeadersVector(SipsnMessage* message);  // one for each name, in the message's order

// Replaces the header of that name where it stands. A new Via goes first, any other new header last. A header without
// lines only removes the old one.
void sipsnMessageSetHeader(Ref<SipsnMessage>* message, SipsnMessageHeader* header);
void sipsnMessageDelHeaderCstr(Ref<SipsnMessage>* message, const char* name, int64_t length);

New<PbBuffer> sipsnMessageBody(SipsnMessage* message);  // null when there is none; a received one is never empty
void sipsnMessageSetBody(Ref<SipsnMessage>* message, PbBuffer* body);  // whole bytes
void sipsnMessageDelBody(Ref<SipsnMessage>* message);

// The functions below save objects on the path that every message takes.

// sipsnMessageTryDecode for bytes that lie in no buffer. They are copied.
New<SipsnMessage> sipsn___MessageTryDecodeBytes(std::string_view bytes);

// A response without headers, in the version of another message. A null phrase stands for the standard one.
New<SipsnMessage> sipsn___MessageCreateResponse(SipsnMessage* request, int64_t statusCode,
                                                PbString* optionalReasonPhrase);

// sipsnMessageSetHeader with the source's headers of these names. A name that the source does not have changes nothing.
void sipsn___MessageCopyHeaders(Ref<SipsnMessage>* message, SipsnMessage* source,
                                std::initializer_list<std::string_view> names);

// Lends the UTF-8 text of a header that has exactly one line, until the message is changed or released. The text is
// empty when there is no such line, or more than one.
std::string_view sipsn___MessageOnlyLine(SipsnMessage* message, std::string_view name);

// sipsnMessageSetHeader with a header of one line, which is UTF-8.
void sipsn___MessageSetOnlyLine(Ref<SipsnMessage>* message, std::string_view name, std::string_view line);
}
