#include <gtest/gtest.h>
#include <algorithm>
#include <random>
#include "pb/pb.h"

TEST(Chars, Utf8) {
    struct {
        std::string_view bytes;
        std::u32string chs;
    } cases[] = {
        {"a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80", U"a\u00E9\u20AC\U0001F600"},
        {"\xC3\x28", U"\uFFFD("},
        {"\xE2\x82\xC3\xA9", U"\uFFFD\u00E9"},
        {"\xC3", U""},
        {"\xE2\x82", U""},
        {"\x80\x80"
         "A\xFF\x80\x80",
         U"\uFFFDA\uFFFD"},
        {"\xF4\x90\x80\x80z", U"z"},
        {std::string_view("\xC0\x80\0", 3), std::u32string(2, U'\0')},
        {"\xED\xA0\x80", {char32_t(0xD800)}},
    };
    for (auto& c : cases)
        for (int64_t before : {0, 1, 31, 32, 33, 100}) {  // ASCII text goes in blocks
            std::string bytes = std::string(size_t(before), 'x') + std::string(c.bytes) + std::string(70, 'y');
            if (c.bytes == "\xC3" || c.bytes == "\xE2\x82") bytes.resize(bytes.size() - 70);
            std::u32string expected = std::u32string(size_t(before), U'x') + c.chs;
            expected.resize(expected.size() + (bytes.back() == 'y' ? 70 : 0), U'y');

            auto* src = reinterpret_cast<const uint8_t*>(bytes.data());
            std::u32string chs(200, U'#');
            for (int64_t room : {int64_t(0), int64_t(expected.size() / 2), int64_t(expected.size())}) {
                auto* dest = reinterpret_cast<uint32_t*>(chs.data());
                EXPECT_EQ(pbCharsConvertFromUtf8(dest, room, src, int64_t(bytes.size())), int64_t(expected.size()));
                EXPECT_EQ(chs.substr(0, size_t(room)), expected.substr(0, size_t(room)));
                EXPECT_EQ(chs[size_t(room)], U'#');
            }
        }
}
