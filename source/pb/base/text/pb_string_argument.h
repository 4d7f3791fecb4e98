// The code points of a UTF-8 or wide text, for a function that only reads its argument and so needs no string made of
// it. Up to 64 code points take no memory from the heap. The span is valid as long as the TextArgument lives.
#pragma once
#include "pb/base/text/pb_string.h"

namespace pb {
class TextArgument {
    uint32_t few[64];
    Ref<PbString> more;
    std::span<const uint32_t> chs;

    void set(int64_t length) { chs = more ? pb::chars(more) : std::span(few, size_t(length)); }

public:
    TextArgument(const char* text, int64_t length) {
        int64_t count = pbCharsConvertFromCstr(few, std::size(few), text, length);
        if (count > std::ssize(few)) more = pbStringCreateFromCstr(text, length);
        set(count);
    }

    TextArgument(const wchar_t* text, int64_t length) {
        int64_t count = pbCharsConvertFromWcstr(few, std::size(few), text, length);
        if (count > std::ssize(few)) more = pbStringCreateFromWcstr(text, length);
        set(count);
    }

    TextArgument(const TextArgument&) = delete;

    operator std::span<const uint32_t>() const { return chs; }
};
}  // namespace pb
