// A message's way from bytes and back to bytes.
#include <cstring>
#include "pb/sys/pb_utf8_strict.h"
#include "sipsn/message/sipsn_message_record.h"
#include "sipsn/text/sipsn_escapes.h"
#include "sipsn/text/sipsn_grammar.h"
#include "sipsn/text/sipsn_status_code.h"

constexpr std::string_view contentLength = "Content-Length";

// The three parts of a start line have one blank between them. Only a reason phrase may hold more.
static bool decodeStartLine(std::string_view line, SipsnMessage* message) {
    size_t firstBlank = line.find(' ');
    size_t secondBlank = line.find(' ', firstBlank + 1);
    if (secondBlank == line.npos) return false;
    std::string_view first = line.substr(0, firstBlank);
    std::string_view second = line.substr(firstBlank + 1, secondBlank - firstBlank - 1);
    std::string_view third = line.substr(secondBlank + 1);

    if (sipsn::isToken(first)) {
        message->method = first;
        message->iri = second;
        message->version = third;
        return sipsn::isIri(second) && sipsn::isSipVersion(third);
    }
    message->version = first;
    message->statusCode = sipsn::parseNumber(second, 999);
    if (pb::isStrictUtf8(third)) message->reasonPhrase = third;
    else sipsn::appendUtf8OrLatin1(message->reasonPhrase, third);
    if (!sipsn::isSipVersion(first) || second.size() != 3 || !sipsnStatusCodeOk(message->statusCode)) return false;
    return sipsn::hasNoLineBreak(third);
}

// What Content-Length says, or all that is available when there is none. -1 when it is no number, is ambiguous or says
// more than is available.
static int64_t bodyLength(const sipsn::HeaderLines& lines, int64_t available) {
    size_t index = lines.find(contentLength);
    if (index == lines.none) return available;
    int64_t length = sipsn::parseNumber(lines.valueAt(index), SIPSN_MESSAGE_MAX_SIZE);
    while ((index = lines.findNext(index)) != lines.none)
        if (sipsn::parseNumber(lines.valueAt(index), SIPSN_MESSAGE_MAX_SIZE) != length) return -1;
    return length <= available ? length : -1;
}

New<SipsnMessage> sipsn___MessageTryDecodeBytes(std::string_view bytes) {
    std::string_view head = bytes.substr(0, SIPSN_MESSAGE_MAX_HEAD_SIZE);
    size_t startLineLength = head.find("\r\n");
    if (startLineLength == head.npos) return nullptr;

    Ref<SipsnMessage> message = pb::make<SipsnMessage>();
    if (!decodeStartLine(head.substr(0, startLineLength), message)) return nullptr;
    size_t linesLength = message->lines.decode(head.substr(startLineLength + 2));
    if (linesLength == 0) return nullptr;

    size_t headLength = startLineLength + 2 + linesLength;
    int64_t length = bodyLength(message->lines, int64_t(bytes.size() - headLength));
    if (length < 0 || int64_t(headLength) + length > SIPSN_MESSAGE_MAX_SIZE) return nullptr;
    if (length > 0) message->body = pb::buffer(bytes.substr(headLength, size_t(length)));
    return message;
}

New<SipsnMessage> sipsnMessageTryDecode(PbBuffer* buffer) {
    PB_CHECK( buffer );
    return sipsn___MessageTryDecodeBytes(pb::bytes(buffer));
}

std::string SipsnMessage::startLine() const {
    std::string line;
    if (statusCode == -1) {
        line.reserve(method.size() + iri.size() + version.size() + 2);
        line.append(method).append(" ");
        sipsn::appendEscapedIri(line, iri);
        line.append(" ").append(version);
    } else {
        line.append(version).append(" ").append(std::to_string(statusCode));
        line.append(" ").append(reasonPhrase);
    }
    return line;
}

namespace {
// Fills a block that is known to be large enough, and makes a buffer of it.
class Writer {
    uint8_t* block;
    size_t length = 0;

public:
    explicit Writer(size_t maxLength) : block(static_cast<uint8_t*>(pbMemAlloc(int64_t(maxLength)))) {}

    void put(std::string_view text) {
        memcpy(block + length, text.data(), text.size());
        length += text.size();
    }

    static size_t lineLength(std::string_view name, std::string_view value) { return name.size() + value.size() + 4; }

    void putLine(std::string_view name, std::string_view value) {
        put(name);
        put(": ");
        put(value);
        put("\r\n");
    }

    New<PbBuffer> finish() { return pbBufferCreateFromBytesUse(block, int64_t(length)); }
};
}  // namespace

static New<PbBuffer> encode(const SipsnMessage& message) {
    const sipsn::HeaderLines& lines = message.lines;
    std::string startLine = message.startLine();
    std::string_view body = message.body ? pb::bytes(message.body) : "";
    std::string bodySize = std::to_string(body.size());

    size_t maxLength = startLine.size() + 2 + Writer::lineLength(contentLength, bodySize) + 2 + body.size();
    for (size_t i = 0; i < lines.size(); ++i) maxLength += Writer::lineLength(lines.nameAt(i), lines.valueAt(i));

    Writer writer(maxLength);
    writer.put(startLine);
    writer.put("\r\n");
    bool hasLength = false;
    for (size_t i = 0; i < lines.size(); ++i) {
        std::string_view name = lines.nameAt(i);
        if (!sipsn::equalsWithoutCase(name, contentLength)) {
            writer.putLine(name, lines.valueAt(i));
        } else if (!hasLength) {
            writer.putLine(name, bodySize);
            hasLength = true;
        }
    }
    if (!hasLength) writer.putLine(contentLength, bodySize);
    writer.put("\r\n");
    if (!body.empty()) writer.put(body);
    return writer.finish();
}

static PbBuffer* encodedForm(const SipsnMessage& message) {
    PbBuffer* buffer = message.encoded.get();
    return buffer ? buffer : message.encoded.keep(encode(message));
}

New<PbBuffer> sipsnMessageEncode(SipsnMessage* message) {
    PB_CHECK( message );
    return New(pb::retain(encodedForm(*message)));
}

std::strong_ordering SipsnMessage::operator<=>(const SipsnMessage& other) const {
    return pbBufferCompare(encodedForm(*this), encodedForm(other)) <=> 0;
}

New<PbString> SipsnMessage::toString() const { return pb::string(startLine()); }
