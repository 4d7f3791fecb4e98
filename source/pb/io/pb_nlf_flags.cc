/*
 * Finds line ends in arrays of code points or of UTF-8 bytes, and gives the one that a writer puts
 * out. It all rests on one table that holds the text of a line end in both encodings beside its
 * flag. The exported functions check their arguments and choose a column of the table by member
 * pointer, so one pair of templates serves both encodings. The search for the end of a text run
 * repeats the line end test at successive positions.
 */
#include "pb/io/pb_nlf_flags.h"
#include <algorithm>
#include "pb/base/value/pb_flagset.h"
#include "pb/sys/pb_int.h"

PB_DEFINE_FLAGS(pb, NlfFlags, PB_NAME(PB_NLF_FLAG_LF), PB_NAME(PB_NLF_FLAG_CR), PB_NAME(PB_NLF_FLAG_CRLF),
                PB_NAME(PB_NLF_FLAG_NEL), PB_NAME(PB_NLF_FLAG_VT), PB_NAME(PB_NLF_FLAG_FF), PB_NAME(PB_NLF_FLAG_LS),
                PB_NAME(PB_NLF_FLAG_PS));

int64_t pbNlfFlagsNormalize(int64_t flags) { return flags & PB_NLF_FLAGS_ALL; }

struct Nlf {
    int64_t flag;
    std::u32string_view chars;
    std::u8string_view utf8;
};

static constexpr Nlf nlfs[] = {
    {PB_NLF_FLAG_CRLF, U"\r\n", u8"\r\n"},  // must be tried before CR
    {PB_NLF_FLAG_LF, U"\n", u8"\n"},         {PB_NLF_FLAG_CR, U"\r", u8"\r"}, {PB_NLF_FLAG_NEL, U"\u0085", u8"\u0085"},
    {PB_NLF_FLAG_VT, U"\v", u8"\v"},         {PB_NLF_FLAG_FF, U"\f", u8"\f"}, {PB_NLF_FLAG_LS, U"\u2028", u8"\u2028"},
    {PB_NLF_FLAG_PS, U"\u2029", u8"\u2029"},
};

New<PbString> pbNlfFlagsNlfString(int64_t flags) {
    flags = pbNlfFlagsNormalize(flags);
    // Isolates the lowest set bit: CR and CR LF together are 6, and 6 & -6 is 2, so CR is used.
    // For 0 the result is 0, which matches no table entry.
    int64_t lowest = flags & -flags;
    for (const Nlf& nlf : nlfs)
        if (nlf.flag == lowest) return pb::string({reinterpret_cast<const char*>(nlf.utf8.data()), nlf.utf8.size()});
    return pbStringCreate();
}

// Whether a line end may begin with this code point, or this byte of UTF-8. Few can, so most text needs no other test.
static bool mayBegin(uint32_t ch) {
    // LF, VT, FF and CR are the adjacent codes 10 to 13, so one range covers the four.
    if (ch <= '\r') return ch >= '\n';
    return ch == U'\u0085' || ch == U'\u2028' || ch == U'\u2029';
}

static bool mayBegin(uint8_t byte) {
    if (byte <= '\r') return byte >= '\n';
    return byte == 0xC2 || byte == 0xE2;  // the first bytes of NEL, and of LS and PS
}

template <class Char, class Text>
static int64_t skipNlf(const Char* chs, int64_t length, int64_t flags, int64_t* optionalFlag, Text Nlf::*text) {
    // Cleared before the early return, so that the caller reads 0 whichever way the search fails.
    if (optionalFlag) *optionalFlag = 0;
    if (length == 0 || !mayBegin(*chs)) return 0;
    for (const Nlf& nlf : nlfs) {
        const Text& end = nlf.*text;
        // The length is compared before the text, or std::equal would read past the end of a short
        // input. Without PB_NLF_FLAG_CRLF, "\r\n" counts as a lone CR of length 1, and its LF is
        // left for the next call.
        if (!(flags & nlf.flag) || length < int64_t(end.size()) || !std::equal(end.begin(), end.end(), chs)) continue;
        if (optionalFlag) *optionalFlag = nlf.flag;
        return int64_t(end.size());
    }
    return 0;
}

template <class Char, class Text>
static int64_t skipNonNlf(const Char* chs, int64_t length, int64_t flags, Text Nlf::*text) {
    // Steps by single units, even inside a UTF-8 sequence. That finds no false match, because
    // continuation bytes lie between 0x80 and 0xBF and mayBegin rejects them.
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
