#include "iri/iri.h"
#include <gtest/gtest.h>
#include <numeric>
#include <vector>
#include "support/values.h"

using namespace std::literals;

static std::string show(const Ref<PbString>& pbs) { return pbs ? pb::text(pbs) : "null"; }

TEST(Iri, SchemeAndOpaquePart) {
    const struct {
        const char *iri, *scheme, *opaque;
    } cases[] = {
        {"sip:alice@example.com?a=b", "sip", "alice@example.com?a=b"},
        {"Tel:*21#;phone-context=+49", "Tel", "*21#;phone-context=+49"},
        {"a+1-.:", "a+1-.", ""},
        {"x::", "x", ":"},
        {"", "null", "null"},
        {"sip", "null", "null"},
        {":x", "null", "null"},
        {"1a:x", "null", "null"},
        {"a b:x", "null", "null"},
        {"é:x", "null", "null"},
    };

    for (const auto& c : cases) {
        EXPECT_EQ(show(iriGensScheme(text(c.iri))), c.scheme) << c.iri;
        EXPECT_EQ(show(iriGensOpaque(text(c.iri))), c.opaque) << c.iri;
    }
}

TEST(Iri, Host) {
    auto isHost = [](std::string_view host) { return iriGensValidatePart(IRI_GENS_PART_HOST, text(host)); };
    for (auto host : {""sv, "example.com"sv, "192.0.2.1"sv, "[2001:db8::1]"sv, "[::ffff:192.0.2.1]"sv,
                      "bücher.example"sv, "a%c3%BC_~!$&'()*+,;="sv, "\U0001F600"sv})
        EXPECT_TRUE(isHost(host)) << host;
    for (auto host : {"::1"sv,        "[::1"sv,   "::1]"sv,    "[]"sv,          "["sv,   "[::1%eth0]"sv, "[v1.x]"sv,
                      "[::1]:5060"sv, "a:5060"sv, "a b"sv,     "a/b"sv,         "a@b"sv, "%"sv,          "a%4"sv,
                      "%4g"sv,        "a\""sv,    "a\uFFF0"sv, "a\U000E0001"sv, "a\0"sv, "[::1\0]"sv})
        EXPECT_FALSE(isHost(host)) << host;
    EXPECT_DEATH(iriGensValidatePart(4, text("a")), "part == IRI_GENS_PART_HOST");
}

TEST(Iri, Port) {
    for (auto [digits, length] :
         {std::pair(U"5060;lr", 4), std::pair(U"", 0), std::pair(U"x1", 0), std::pair(U"12", 2)})
        EXPECT_EQ(iri___SkipPort(reinterpret_cast<const uint32_t*>(digits), std::char_traits<char32_t>::length(digits)),
                  length);
}

TEST(Iri, Ucschars) {
    int64_t count = 0;
    for (uint32_t ch = 0; ch <= 0x110000; ++ch) count += iri___CharIsUcschar(ch);
    EXPECT_EQ(count, 0xD7FF - 0x9F + 0xFDCF - 0xF8FF + 0xFFEF - 0xFDEF + 13 * 0xFFFE + 0xEFFFD - 0xE0FFF);
    for (uint32_t ch : {0xA0, 0xD7FF, 0xF900, 0xFDCF, 0xFDF0, 0xFFEF, 0x10000, 0x1FFFD, 0xDFFFD, 0xE1000, 0xEFFFD})
        EXPECT_TRUE(iri___CharIsUcschar(ch)) << ch;
}

TEST(Iri, PercentEncoding) {
    EXPECT_EQ(show(iriPctEncode(text("aZ9-._~ é%/😀"))), "aZ9-._~%20%C3%A9%25%2F%F0%9F%98%80");
    auto keeps = [](uint32_t ch) -> int { return ch == U'é' || ch == '/'; };
    EXPECT_EQ(show(iri___PctEncodeWithClassifier(text("aé/ü"), keeps)), "%61é/%C3%BC");

    std::vector<uint32_t> chs(0x1000);
    for (uint32_t first = 0; first <= 0x10FFFF; first += chs.size()) {
        std::iota(chs.begin(), chs.end(), first);
        if (first == 0xD000) std::fill(chs.begin() + 0x800, chs.end(), 'x');  // surrogates have no UTF-8
        Ref<PbString> pbs = pbStringCreateFromCharsCopy(chs.data(), chs.size());
        EXPECT_TRUE(pbStringEquals(Ref(iriPctDecode(Ref(iriPctEncode(pbs)))), pbs));
        EXPECT_TRUE(
            pbStringEquals(Ref(iriPctDecode(Ref(iri___PctEncodeWithClassifier(pbs, iri___CharIsUcschar)))), pbs));
    }

    for (auto [encoded, expected] :
         {std::pair("%EF%BB%bfa", "\uFEFFa"), std::pair("", ""), std::pair("é%c3%a9", "éé"), std::pair("%", "null"),
          std::pair("%4", "null"), std::pair("%4g", "null"), std::pair("%C3", "null"), std::pair("%C3é", "null"),
          std::pair("%FF", "null"), std::pair("%C0%8D", "null")})
        EXPECT_EQ(show(iriPctDecode(text(encoded))), expected) << encoded;
}
