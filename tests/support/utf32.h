// Strings as code points, for tests that need surrogates and other texts that UTF-8 can't spell.
#pragma once
#include <string>
#include "pb/pb.h"

inline Ref<PbString> fromUtf32(std::u32string_view text) {
    return pbStringCreateFromCharsCopy(reinterpret_cast<const uint32_t*>(text.data()), int64_t(text.size()));
}

inline std::u32string utf32(PbString* pbs) {
    std::span<const uint32_t> chs = pb::chars(pbs);
    return std::u32string(chs.begin(), chs.end());
}
