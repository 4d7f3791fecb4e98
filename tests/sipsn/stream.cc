// Cutting a byte stream into messages.
#include <gtest/gtest.h>
#include "sipsn/fixtures.h"

namespace {
// Plays the reader at the end of a connection: it feeds bytes in and takes out at once whatever
// they complete, so a test can compare one string.
struct Stream {
    Ref<SipsnMessageStreamDecoder> decoder = sipsnMessageStreamDecoderCreate();
    std::string seen;  // the method and the body of each message that was read

    void write(std::string_view bytes) {
        sipsnMessageStreamDecoderWrite(decoder, Ref(pb::buffer(bytes)));
        // One write may complete several messages, so reading goes on until there is none. Null
        // without an error means that more bytes are needed.
        while (!hasError()) {
            Ref<SipsnMessage> message = sipsnMessageStreamDecoderRead(decoder);
            if (!message) break;
            Ref<PbBuffer> body = sipsnMessageBody(message);
            seen += printed(sipsnMessageRequestMethod(message));
            seen.append("(").append(body ? pb::bytes(body) : "").append(")");
        }
    }

    bool hasError() const { return sipsnMessageStreamDecoderError(decoder); }

    int64_t length() const { return sipsnMessageStreamDecoderLength(decoder); }
};
}  // namespace

TEST(Stream, GivesTheSameMessagesWhereverItIsCut) {
    // Empty lines between messages are dropped. A has two lengths that agree, and its body is two
    // line ends. In B the length is folded into the subject and doesn't count. The odd message
    // can't be decoded, but its length is readable, so it is skipped together with its "!".
    std::string bytes = withCrlf(
        "\n\nA sip:a SIP/2.0\nl :\n 4\nContent-Length: 4\n\n\n\n"
        "B sip:a SIP/2.0\nSubject: x\n Content-Length: 9\n\n"
        "odd message SIP/2.0\nno colon\nl: 1\n\n!\n"
        "C sip:a sip/2.0\nCONTENT-LENGTH: 1\n\nc\n");
    for (size_t first = 0; first <= bytes.size(); ++first) {
        // The second cut may fall on the first or on either end, so empty writes are covered too.
        for (size_t second = first; second <= bytes.size(); ++second) {
            Stream stream;
            stream.write(bytes.substr(0, first));
            stream.write(bytes.substr(first, second - first));
            stream.write(bytes.substr(second));
            ASSERT_EQ(stream.seen, "A(\r\n\r\n)B()C(c)") << "cut at " << first << " and " << second;
            ASSERT_EQ(stream.length(), 0);
            ASSERT_FALSE(stream.hasError());
        }
    }
}

TEST(Stream, FailsForGoodWhenFramingIsLost) {
    std::string good = "A sip:a SIP/2.0\r\n\r\n";
    std::string start = "B sip:a SIP/2.0\r\n";
    // In these cases nobody can tell where the next message begins: the start isn't SIP, the
    // length is no number, contradicts another or is too large, or the head doesn't end. A folded
    // "1" and "1" isn't a number either.
    for (const std::string& bad : {std::string("GET / HTTP/1.1\r\n"), start + "l: x\r\n\r\n", start + "l: -1\r\n\r\n",
                                   start + "l: 1\r\nl: 2\r\n\r\n", start + "l: 1\r\n 1\r\n\r\n",
                                   start + "l: 1048576\r\n\r\n", start + std::string(65536, 'x')}) {
        Stream stream;
        stream.write(good + bad);
        EXPECT_TRUE(stream.hasError()) << bad.substr(0, 40);
        stream.write(good);
        EXPECT_TRUE(stream.hasError());
        EXPECT_EQ(stream.seen, "A()") << "only the message before the fault counts";
    }
}

TEST(Stream, TakesTheLargestMessageByteByByte) {
    std::string bytes = "A sip:a SIP/2.0\r\nl: 983040\r\nLong: ";
    // The head gets its full size, and the length in it, 983040, is what the largest message
    // leaves for the body.
    bytes.resize(SIPSN_MESSAGE_MAX_HEAD_SIZE - 4, 'x');
    bytes += "\r\n\r\n";
    bytes.resize(SIPSN_MESSAGE_MAX_SIZE, 'b');

    Stream stream;
    for (char& byte : bytes) stream.write({&byte, 1});
    // The three extra characters are the method and the two brackets.
    EXPECT_EQ(stream.seen.size(), 983040 + 3);
}

TEST(Stream, LendsUndecodedMessagesAndCountsItsSpace) {
    std::string odd = "odd SIP/\r\nl: 2\r\n\r\nhi";
    Ref<SipsnMessageStreamDecoder> decoder = sipsnMessageStreamDecoderCreate();
    sipsnMessageStreamDecoderWrite(decoder, Ref(pb::buffer(odd + "\r\nSIP")));
    EXPECT_EQ(sipsn___MessageStreamDecoderReadBytes(decoder), odd);
    EXPECT_EQ(sipsn___MessageStreamDecoderReadBytes(decoder), "");
    // The message has been read and the line end behind it dropped, so just the three bytes of
    // "SIP" take up space. The next write is one byte longer than what is left, and that is an
    // error.
    EXPECT_EQ(sipsnMessageStreamDecoderSpace(decoder), 2 * 1024 * 1024 - 3);

    sipsnMessageStreamDecoderWrite(decoder, Ref(pb::buffer(std::string(2 * 1024 * 1024 - 2, '\n'))));
    EXPECT_TRUE(sipsnMessageStreamDecoderError(decoder));
}
