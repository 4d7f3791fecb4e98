#include "rfc/rfc_stringprep.h"
#include <stringprep.h>
#include <algorithm>
#include <vector>

constexpr size_t maxLength = 255;
constexpr size_t maxGrowth = 18;  // by normalisation, of U+FDFA

New<PbString> rfcStringprepProfileNameprep(PbString* label, int allowUnassigned) {
    PB_CHECK( label );
    auto chs = pb::chars(label);
    // The library would take U+0000 for the end.
    if (chs.size() > maxLength || std::find(chs.begin(), chs.end(), 0) != chs.end()) return nullptr;

    // The library silently cuts off what does not fit into the buffer.
    std::vector<uint32_t> prepared(chs.size() * maxGrowth + 1);
    std::copy(chs.begin(), chs.end(), prepared.begin());
    size_t length = chs.size();
    auto flags = Stringprep_profile_flags(allowUnassigned ? 0 : STRINGPREP_NO_UNASSIGNED);
    int result = stringprep_4i(prepared.data(), &length, prepared.size(), flags, stringprep_nameprep);
    return result == STRINGPREP_OK ? pbStringCreateFromCharsCopy(prepared.data(), int64_t(length)) : nullptr;
}
