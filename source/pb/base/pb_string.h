// Text: a sequence of code points. C strings are ASCII so far.
#pragma once
#include <string>
#include <string_view>
#include "pb/runtime/pb_object.h"

constexpr bool PB_CHAR_OK(uint32_t ch) { return ch <= 0x10FFFF; }

extern "C" {
PB_TYPE(PbString, pbString, pb, PB_STRING);
New<PbString> pbStringCreate();
New<PbString> pbStringCreateFromCstr(const char* text, int64_t length);
New<PbString> pbStringCreateFromChars(const uint32_t* chs, int64_t length);
int64_t pbStringLength(PbString* pbs);
const uint32_t* pbStringBacking(PbString* pbs);
void pbStringAppend(PbString** dest, PbString* src);
void pbStringAppendCstr(PbString** dest, const char* text, int64_t length);
void pbStringAppendChar(PbString** dest, uint32_t ch);
}

namespace pb {
// To and from the texts of C++, in UTF-8.
inline New<PbString> string(std::string_view text) { return pbStringCreateFromCstr(text.data(), int64_t(text.size())); }
inline std::string text(PbString* pbs) {
    const uint32_t* chs = pbStringBacking(pbs);
    return std::string(chs, chs + pbStringLength(pbs));
}
}  // namespace pb
