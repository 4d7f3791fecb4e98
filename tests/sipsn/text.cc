// What texts may be, and the small codecs that readers of IRIs use.
#include <gtest/gtest.h>
#include "sipsn/fixtures.h"

using namespace std::literals;

// The samples are views, so that one may contain a NUL and is still tested at its full length.
static void expectTest(int (*isOk)(PbString*), std::vector<std::string_view> good, std::vector<std::string_view> bad) {
    for (std::string_view sample : good) EXPECT_TRUE(isOk(text(sample))) << sample;
    for (std::string_view sample : bad) EXPECT_FALSE(isOk(text(sample))) << sample;
}

TEST(Text, Hosts) {
    // "a..b" passes, but "ü..b" doesn't, because a name outside ASCII must be convertible, which
    // an empty label prevents. The wide slash in the last sample would be mapped to a plain one.
    // Brackets are for IPv6 alone.
    expectTest(sipsnHostOk, {"a", "my_pc.test.", "192.0.2.1", "[::1]", "[::ffff:192.0.2.1]", "bücher.test", "a..b"},
               {"", "[", "[]", "[::1", "::1", "[1.2.3.4]", "[::1%lo]", "a b", "a@b", "a\0b"sv, "ü@b", "ü..b", "ü／b"});
    EXPECT_EQ(printed(sipsn___HostEncode(text("Bücher.test"))), "xn--bcher-kva.test");
    // A host in plain ASCII keeps its capitals, while the converted one above comes out in small
    // letters.
    EXPECT_EQ(printed(sipsn___HostEncode(text("A.Test."))), "A.Test.");

    auto decoded = [](Ref<PbString> host) {
        return printed(sipsn___HostTryDecode(pbStringBacking(host), pbStringLength(host)));
    };
    EXPECT_EQ(decoded(text("[2001:db8::1]")), "[2001:db8::1]");
    EXPECT_EQ(decoded(text("[:::]")), "(null)");
    EXPECT_EQ(decoded(text("Bücher.test")), "xn--bcher-kva.test");
    EXPECT_EQ(decoded(text("a@ü")), "(null)");
}

TEST(Text, OtherKinds) {
    // The scheme has to be ASCII and start with a letter, and something must follow the colon.
    // Escapes need two hex digits, but may stand for any byte, even %00.
    expectTest(sipsnIriOk, {"sip:a", "x+1.-:%00", "sip:jörg@[::1];a=b?c=d#e", "tel:+1"},
               {"", "sip", "sip:", ":a", "1x:a", "sip:a b", "sip:<a>", "sip:%4", "sip:%zz", "sip:\u0085", "sïp:a"});
    expectTest(sipsnVersionIsSip, {"SIP/2.0", "sip/17.10"}, {"", "SIP", "SIP/2", "SIP/2.", "SIP/2.0 ", "HTTP/1.1"});
    // The longest good sample has 16 characters, the bad one 17.
    expectTest(sipsnEpidOk, {"a", "0123456789abcdeZ"}, {"", "0123456789abcdefg", "a-b"});
    expectTest(sipsnBranchOk, {"z9hG4bK-.!%*_+`'~"}, {"", "a;b", "ä"});
    expectTest(sipsnDisplayNameOk, {"", "\"\0\t ä"sv}, {"a\r", "\nb"});
    // A value is held unfolded, so a line break is refused even with a space behind it.
    expectTest(sipsnMessageHeaderLineOk, {"", "multipart/mixed;boundary=\"ä\t\\\"\""}, {"a\r\n b"});
}

TEST(Text, Skips) {
    struct Case {
        int64_t (*skip)(const uint32_t*, int64_t);
        const char* text;
        // For the skipping functions this is the number of characters passed over, 0 if nothing
        // fits. For the two decoders it is the number read, or -1 if it is refused.
        int64_t length;
    };

    // Lengths count characters, not bytes: "bücher.test" is 11. In "a:%41/%4" the skip stops after
    // 6, before the unfinished escape. 18446744073709556676 is 2^64 + 5060 and would pass as port
    // 5060 if it wrapped.
    for (auto [skip, sample, length] : std::initializer_list<Case>{{sipsn___SkipHost, "a-b.test:5060", 8},
                                                                   {sipsn___SkipHost, "[::1]:5060", 5},
                                                                   {sipsn___SkipHost, "[::1", 0},
                                                                   {sipsn___SkipHost, "[]", 0},
                                                                   {sipsn___SkipHost, "", 0},
                                                                   {sipsn___SkipHostname, "[::1]", 0},
                                                                   {sipsn___SkipHost, "bücher.test;a", 11},
                                                                   {sipsn___SkipHostname, "x@evil", 1},
                                                                   {sipsn___SkipToken, "a%b;c", 3},
                                                                   {sipsn___SkipPvalue, "a:%41/%4", 6},
                                                                   {sipsn___SkipTtl, "1234", 3},
                                                                   {sipsn___SkipTtl, "x", 0},
                                                                   {sipsn___PortTryDecode, "005060", 5060},
                                                                   {sipsn___PortTryDecode, "65536", -1},
                                                                   {sipsn___PortTryDecode, "18446744073709556676", -1},
                                                                   {sipsn___PortTryDecode, "", -1},
                                                                   {sipsn___TtlTryDecode, "999", 999}}) {
        Ref<PbString> string = text(sample);
        EXPECT_EQ(skip(pbStringBacking(string), pbStringLength(string)), length) << sample;
    }
    Ref<PbString> invite = text("Invite");
    EXPECT_EQ(sipsn___SkipChars(pbStringBacking(invite), 6, "INVITE"), 0);
    EXPECT_EQ(sipsn___SkipChars(pbStringBacking(invite), 6, "Inv"), 3);
    EXPECT_EQ(sipsn___SkipCharsAsciiCaseFold(pbStringBacking(invite), 6, "INVITE"), 6);
    // Only five characters are offered, so the word can't fit. A partial match counts as 0, not as
    // 5.
    EXPECT_EQ(sipsn___SkipCharsAsciiCaseFold(pbStringBacking(invite), 5, "INVITE"), 0);
}

TEST(Text, Escapes) {
    EXPECT_EQ(printed(sipsn___DisplayNameEncode(text("Bob"))), "Bob");
    EXPECT_EQ(printed(sipsn___DisplayNameEncode(text("B \"\\\a"))), "\"B \\\"\\\\\\\a\"");
    EXPECT_EQ(printed(sipsn___ReasonPhraseEncode(text("100% <später>"))), "100%25 %3Cspäter%3E");
    EXPECT_EQ(printed(sipsn___ReasonPhraseDecode(text("100%25 %3csp%C3%A4ter%3E"))), "100% <später>");
    // These escapes stay as they are, because decoding them would give a line break, something
    // that isn't valid UTF-8, or nothing at all.
    for (const char* staying : {"a%0D%0Ab", "%C0%8D%C0%8A", "%C3", "%ED%A0%80", "%4", "%"})
        EXPECT_EQ(printed(sipsn___ReasonPhraseDecode(text(staying))), staying);
}

TEST(StatusCode, EachHasAPhrase) {
    EXPECT_EQ(printed(sipsnStatusCodeReasonPhrase(481)), "Call/Transaction Does Not Exist");
    // A code without a phrase of its own gets that of its class. The loop goes up to 999, so codes
    // beyond the usual classes need some text as well.
    EXPECT_EQ(printed(sipsnStatusCodeReasonPhrase(499)), "Client Error");
    for (int64_t code = 100; code <= 999; ++code) EXPECT_NE(printed(sipsnStatusCodeReasonPhrase(code)), "") << code;
    EXPECT_FALSE(sipsnStatusCodeOk(99));
    EXPECT_FALSE(sipsnStatusCodeOk(1000));
}
