// Framing looks at no more than it needs, which is the empty line and Content-Length. So a message that is malformed in
// any other way costs only itself, and not the connection.
#include "sipsn/message/sipsn_message_stream_decoder.h"
#include "sipsn/message/sipsn_header_name.h"
#include "sipsn/text/sipsn_scanner.h"

constexpr int64_t capacity = 2 * 1024 * 1024;

static bool isLineEnd(char ch) { return ch == '\r' || ch == '\n'; }

static bool mentionsSip(std::string_view line) {
    return line.rfind("SIP/") != line.npos || sipsn::lowerCase(line).find("sip/") != line.npos;
}

// The number in the value of a header, which may be folded before and behind it; -1 when there is none.
static int64_t numberIn(std::string_view value) {
    static constexpr sipsn::CharSet whiteSpace = sipsn::CharSet().with(" \t\r\n");
    sipsn::Scanner scanner(value);
    scanner.take(whiteSpace);
    std::string_view digits = scanner.take(sipsn::digitChars);
    scanner.take(whiteSpace);
    return scanner.atEnd() ? sipsn::parseNumber(digits, SIPSN_MESSAGE_MAX_SIZE) : -1;
}

namespace {
// Finds the end of one message while its bytes come in. It remembers how far it got, so that it reads each byte once.
class Framer {
    size_t searched = 0;   // no line end before this offset is unseen
    size_t lineBegin = 0;  // of the line that is not yet whole, or may yet be continued
    int64_t bodyLength = -1;

    bool readHeaderLine(std::string_view line) {
        if (sipsn::toLower(uint8_t(line[0])) != 'c' && sipsn::toLower(uint8_t(line[0])) != 'l') return true;
        sipsn::Scanner scanner(line);
        std::string_view name = sipsn::fullName(scanner.take(sipsn::tokenChars));
        if (!sipsn::equalsWithoutCase(name, "Content-Length") || !scanner.acceptSeparator(':')) return true;

        int64_t length = numberIn(scanner.rest());
        if (length < 0 || (bodyLength >= 0 && bodyLength != length)) return false;
        bodyLength = length;
        return true;
    }

public:
    size_t messageLength = 0;  // 0 until the empty line has come

    // The bytes begin with the message, and with those of the call before. Returns false when framing is lost.
    bool advance(std::string_view bytes) {
        std::string_view head = bytes.substr(0, SIPSN_MESSAGE_MAX_HEAD_SIZE);
        while (messageLength == 0) {
            size_t end = head.find("\r\n", searched);
            if (lineBegin == 0 && end != head.npos && !mentionsSip(head.substr(0, end))) return false;

            // What comes behind a line tells whether it is continued, and whether it is the last.
            std::string_view behind = end == head.npos ? "" : head.substr(end + 2, 2);
            if (behind.size() < 2) {
                searched = std::min(end, head.size() - 1);
                return head.size() < SIPSN_MESSAGE_MAX_HEAD_SIZE;
            }
            searched = end + 2;
            if (lineBegin > 0 && sipsn::isBlank(behind[0])) continue;

            if (lineBegin > 0 && !readHeaderLine(head.substr(lineBegin, end - lineBegin))) return false;
            lineBegin = searched;
            if (behind == "\r\n") messageLength = searched + 2 + size_t(std::max<int64_t>(bodyLength, 0));
        }
        return messageLength <= SIPSN_MESSAGE_MAX_SIZE;
    }
};
}  // namespace

struct SipsnMessageStreamDecoder : pb::Object<SipsnMessageStreamDecoder, sipsn___sort_SIPSN_MESSAGE_STREAM_DECODER> {
    std::string bytes;
    size_t taken = 0;  // the bytes before this offset are done with
    Framer framer;     // for the message that begins there
    bool hasError = false;

    std::string_view waiting() const { return std::string_view(bytes).substr(taken); }

    void skipLineEnds() {
        while (taken < bytes.size() && isLineEnd(bytes[taken])) ++taken;
    }

    // Gives back the memory of what is done with. Waiting until that is most of it keeps the copying linear.
    void dropTaken() {
        if (taken <= bytes.size() / 2) return;
        std::string(waiting()).swap(bytes);
        taken = 0;
    }

    void fail() {
        hasError = true;
        taken = bytes.size();
        dropTaken();
    }

    // Whether a whole message waits.
    bool frame() {
        if (waiting().empty()) return false;
        if (!framer.advance(waiting())) fail();
        return framer.messageLength > 0 && framer.messageLength <= waiting().size();
    }
};

PB_DEFINE_TYPE(SipsnMessageStreamDecoder, sipsnMessageStreamDecoder, sipsn, SIPSN_MESSAGE_STREAM_DECODER);

New<SipsnMessageStreamDecoder> sipsnMessageStreamDecoderCreate() { return pb::make<SipsnMessageStreamDecoder>(); }

int64_t sipsnMessageStreamDecoderLength(SipsnMessageStreamDecoder* decoder) {
    PB_CHECK( decoder );
    return std::ssize(decoder->waiting());
}

int64_t sipsnMessageStreamDecoderSpace(SipsnMessageStreamDecoder* decoder) {
    return capacity - sipsnMessageStreamDecoderLength(decoder);
}

void sipsnMessageStreamDecoderWrite(SipsnMessageStreamDecoder* decoder, PbBuffer* buffer) {
    PB_CHECK( buffer );
    sipsn___MessageStreamDecoderWriteBytes(decoder, pb::bytes(buffer));
}

void sipsn___MessageStreamDecoderWriteBytes(SipsnMessageStreamDecoder* decoder, std::string_view bytes) {
    if (std::ssize(bytes) > sipsnMessageStreamDecoderSpace(decoder)) decoder->fail();
    if (decoder->hasError) return;
    decoder->bytes += bytes;
    decoder->skipLineEnds();
    decoder->dropTaken();
}

std::string_view sipsn___MessageStreamDecoderReadBytes(SipsnMessageStreamDecoder* decoder) {
    PB_CHECK( decoder );
    if (!decoder->frame()) {
        decoder->dropTaken();
        return {};
    }
    std::string_view message = decoder->waiting().substr(0, decoder->framer.messageLength);
    decoder->taken += message.size();
    decoder->skipLineEnds();
    decoder->framer = Framer();
    return message;
}

New<SipsnMessage> sipsnMessageStreamDecoderRead(SipsnMessageStreamDecoder* decoder) {
    while (true) {
        std::string_view bytes = sipsn___MessageStreamDecoderReadBytes(decoder);
        if (bytes.empty()) return nullptr;
        if (Ref<SipsnMessage> message = sipsn___MessageTryDecodeBytes(bytes)) {
            decoder->dropTaken();
            return message;
        }
    }
}

int sipsnMessageStreamDecoderError(SipsnMessageStreamDecoder* decoder) {
    PB_CHECK( decoder );
    decoder->frame();
    return decoder->hasError;
}

int64_t sipsn___MessageLeadingLength(std::string_view bytes) {
    if (bytes.empty() || isLineEnd(bytes[0])) return 0;
    Framer framer;
    bool isWhole = framer.advance(bytes) && framer.messageLength <= bytes.size();
    return isWhole ? int64_t(framer.messageLength) : 0;
}
