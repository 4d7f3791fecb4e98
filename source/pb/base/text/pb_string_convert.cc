// Conversions of strings to C texts, and reading numbers and truth values from them.
#include <algorithm>
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_string.h"

// convert is one of the converters of pb_chars.h, which count when they have no destination.
template <class Out>
static Out* convertTo(int64_t (*convert)(Out*, int64_t, const uint32_t*, int64_t, int), PbString* pbs, int addNul,
                      int64_t* length) {
    // The length is cleared first so that the early return below leaves 0 with the null result.
    if (length) *length = 0;
    std::span<const uint32_t> chs = pb::chars(pbs);
    // The first pass only counts, in units of Out and with the same addNul as the second, so the
    // block fits exactly.
    int64_t size = convert(nullptr, 0, chs.data(), std::ssize(chs), addNul);
    // With nothing to write, no memory is taken and the caller gets null, so a null result may
    // simply mean an empty text.
    if (size == 0) return nullptr;
    // The block comes from pbMemAllocN and passes to the caller, who has to free it.
    auto* result = static_cast<Out*>(pbMemAllocN(size, sizeof(Out)));
    convert(result, size, chs.data(), std::ssize(chs), addNul);
    if (length) *length = size;
    return result;
}

char* pbStringConvertToAscii(PbString* pbs, int addNul, int64_t* length) {
    // Out is deduced from the converter's own output type, so the pointer needs a cast, which
    // leaves the bytes as they are.
    return reinterpret_cast<char*>(convertTo(pbCharsConvertToAscii, pbs, addNul, length));
}

char* pbStringConvertToCstr(PbString* pbs, int addNul, int64_t* length) {
    return convertTo(pbCharsConvertToCstr, pbs, addNul, length);
}

char* pbStringConvertToUtf8(PbString* pbs, int addNul, int64_t* length) {
    return pbStringConvertToCstr(pbs, addNul, length);
}

wchar_t* pbStringConvertToWcstr(PbString* pbs, int addNul, int64_t* length) {
    return convertTo(pbCharsConvertToWcstr, pbs, addNul, length);
}

// How many code points from the offset on a scan may read.
static int64_t scanLength(PbString* pbs, int64_t offset, int64_t maxChars) {
    PB_CHECK( pbs );
    PB_CHECK( offset >= 0 );
    PB_CHECK( offset <= pbStringLength( pbs ) );
    PB_CHECK( maxChars >= -1 );
    // An offset equal to the length is allowed and leaves 0 code points to read.
    int64_t rest = pbStringLength(pbs) - offset;
    // With length 10 and offset 4, a maxChars of -1 or 20 gives 6, and 3 gives 3.
    return maxChars == -1 ? rest : std::min(rest, maxChars);
}

int pbStringScanBool(PbString* pbs, int64_t offset, int64_t maxChars, int allowNumbers, int* value, int64_t* count) {
    return pbFormatTryDecodeBool(pbs, offset, scanLength(pbs, offset, maxChars), allowNumbers, value, count);
}

int pbStringScanInt(PbString* pbs, int64_t offset, int64_t maxChars, int64_t base, int64_t* value, int64_t* count) {
    return pbFormatTryDecodeInt(pbs, offset, scanLength(pbs, offset, maxChars), base, value, count);
}

int pbStringScanReal(PbString* pbs, int64_t offset, int64_t maxChars, int64_t base, double* value, int64_t* count) {
    return pbFormatTryDecodeReal(pbs, offset, scanLength(pbs, offset, maxChars), base, value, count);
}
