#include "pb/io/pb_nlf_flags.h"
#include <algorithm>
#include "pb/base/value/pb_flagset.h"
#include "pb/sys/pb_int.h"

PB_DEFINE_FLAGS(pb, NlfFlags, PB_NAME(PB_NLF_FLAG_LF), PB_NAME(PB_NLF_FLAG_CR), PB_NAME(PB_NLF_FLAG_CRLF),
                PB_NAME(PB_NLF_FLAG_NEL), PB_NAME(PB_NLF_FLAG_VT), PB_NAME(PB_NLF_FLAG_FF), PB_NAME(PB_NLF_FLAG_LS),
                PB_NAME(PB_NLF_FLAG_PS));

int64_t pbNlfFlagsNormalize(int64_t flags) { return flags & 0xFF; }

struct Nlf {
    int64_t flag;
    std::u32string_view chars;
    std::u8string_view utf8;
};

#define ROW(flag, text) \
    { flag, U##text, u8##text }
static constexpr Nlf nlfs[] = {
    // CR LF comes before its parts
    ROW(PB_NLF_FLAG_CRLF, "\r\n"),  ROW(PB_NLF_FLAG_LF, "\n"),     ROW(PB_NLF_FLAG_CR, "\r"),
    ROW(PB_NLF_FLAG_NEL, "\u0085"), ROW(PB_NLF_FLAG_VT, "\v"),     ROW(PB_NLF_FLAG_FF, "\f"),
    ROW(PB_NLF_FLAG_LS, "\u2028"),  ROW(PB_NLF_FLAG_PS, "\u2029"),
};

New<PbString> pbNlfFlagsNlfString(int64_t flags) {
    flags = pbNlfFlagsNormalize(flags);
    int64_t lowest = flags & -flags;
    for (const Nlf& nlf : nlfs)
        if (nlf.flag == lowest) return pb::string({reinterpret_cast<const char*>(nlf.utf8.data()), nlf.utf8.size()});
    return pbStringCreate();
}

// Each function is for code points and for bytes of UTF-8. Few of them can begin a line end.
static bool mayBegin(uint32_t ch) { return ch <= '\r' ? ch >= '\n' : ch == 0x85 || (ch | 1) == 0x2029; }

static bool mayBegin(uint8_t byte) { return byte <= '\r' ? byte >= '\n' : byte == 0xC2 || byte == 0xE2; }

template <class Char, class Text>
static int64_t skipNlf(const Char* chs, int64_t length, int64_t flags, int64_t* optionalFlag, Text Nlf::*text) {
    if (optionalFlag) *optionalFlag = 0;
    if (length == 0 || !mayBegin(*chs)) return 0;
    for (const Nlf& nlf : nlfs) {
        const Text& end = nlf.*text;
        if (!(flags & nlf.flag) || length < int64_t(end.size()) || !std::equal(end.begin(), end.end(), chs)) continue;
        if (optionalFlag) *optionalFlag = nlf.flag;
        return int64_t(end.size());
    }
    return 0;
}

template <class Char, class Text>
static int64_t skipNonNlf(const Char* chs, int64_t length, int64_t flags, Text Nlf::*text) {
    int64_t count = 0;
    while (count < length && skipNlf(chs + count, length - count, flags, nullptr, text) == 0) ++count;
    return count;
}

int64_t pb___NlfFlagsSkipCharsNlf(const uint32_t* chs, int64_t length, int64_t flags, int64_t* optionalFlag) {
    PB_CHECK( length >= 0 );
    PB_CHECK( chs || length == 0 );
    return skipNlf(chs, length, flags, optionalFlag, &Nlf::chars);
}

int64_t pb___NlfFlagsSkipCharsNonNlf(const uint32_t* chs, int64_t length, int64_t flags) {
    PB_CHECK( length >= 0 );
    PB_CHECK( chs || length == 0 );
    return skipNonNlf(chs, length, flags, &Nlf::chars);
}

int64_t pb___NlfFlagsSkipUtf8BytesNlf(const uint8_t* bytes, int64_t length, int64_t flags, int64_t* optionalFlag) {
    PB_CHECK( length >= 0 );
    PB_CHECK( bytes || length == 0 );
    return skipNlf(bytes, length, flags, optionalFlag, &Nlf::utf8);
}

int64_t pb___NlfFlagsSkipUtf8BytesNonNlf(const uint8_t* bytes, int64_t length, int64_t flags) {
    PB_CHECK( length >= 0 );
    PB_CHECK( bytes || length == 0 );
    return skipNonNlf(bytes, length, flags, &Nlf::utf8);
}
