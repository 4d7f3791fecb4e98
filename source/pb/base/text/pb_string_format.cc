// The functions that take a format and its arguments in place of a text.
#include "pb/base/text/pb_format_text.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/text/pb_string_argument.h"

static New<PbString> create(std::span<const uint32_t> format, va_list args) {
    va_list own;
    va_copy(own, args);
    Ref<PbString> pbs = pb::format(format, &own);
    va_end(own);
    return pbs;
}

New<PbString> pbStringCreateFromFormatArgList(PbString* format, va_list args) {
    PB_CHECK( format );
    return create(pb::chars(format), args);
}

New<PbString> pbStringCreateFromFormatCstrArgList(const char* format, int64_t length, va_list args) {
    return create(pb::TextArgument(format, length), args);
}

New<PbString> pbStringCreateFromFormatWcstrArgList(const wchar_t* format, int64_t length, va_list args) {
    return create(pb::TextArgument(format, length), args);
}

New<PbString> pbStringCreateFromFormat(PbString* format, ...) {
    Ref<PbString> pbs;
    PB_WITH_ARGS(format, pbs = pbStringCreateFromFormatArgList(format, args));
    return pbs;
}

New<PbString> pbStringCreateFromFormatCstr(const char* format, int64_t length, ...) {
    Ref<PbString> pbs;
    PB_WITH_ARGS(length, pbs = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbs;
}

New<PbString> pbStringCreateFromFormatWcstr(const wchar_t* format, int64_t length, ...) {
    Ref<PbString> pbs;
    PB_WITH_ARGS(length, pbs = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbs;
}

// The functions that put a text into a string, each for the three kinds of formats. The parameters in front of the
// format and the arguments made of them stand in parentheses.
#define LIST(...) __VA_ARGS__
#define PUT_FORMAT(Put, parameters, arguments)                                                                     \
    void pbString##Put##FormatArgList(LIST parameters, PbString* format, va_list args) {                           \
        pbString##Put(LIST arguments, Ref(pbStringCreateFromFormatArgList(format, args)));                         \
    }                                                                                                              \
    void pbString##Put##FormatCstrArgList(LIST parameters, const char* format, int64_t length, va_list args) {     \
        pbString##Put(LIST arguments, Ref(pbStringCreateFromFormatCstrArgList(format, length, args)));             \
    }                                                                                                              \
    void pbString##Put##FormatWcstrArgList(LIST parameters, const wchar_t* format, int64_t length, va_list args) { \
        pbString##Put(LIST arguments, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args)));            \
    }                                                                                                              \
    void pbString##Put##Format(LIST parameters, PbString* format, ...) {                                           \
        PB_WITH_ARGS(format, pbString##Put##FormatArgList(LIST arguments, format, args));                          \
    }                                                                                                              \
    void pbString##Put##FormatCstr(LIST parameters, const char* format, int64_t length, ...) {                     \
        PB_WITH_ARGS(length, pbString##Put##FormatCstrArgList(LIST arguments, format, length, args));              \
    }                                                                                                              \
    void pbString##Put##FormatWcstr(LIST parameters, const wchar_t* format, int64_t length, ...) {                 \
        PB_WITH_ARGS(length, pbString##Put##FormatWcstrArgList(LIST arguments, format, length, args));             \
    }
PUT_FORMAT(Insert, (PbString * *dest, int64_t idx), (dest, idx))
PUT_FORMAT(Prepend, (PbString * *dest), (dest))
PUT_FORMAT(Append, (PbString * *dest), (dest))
