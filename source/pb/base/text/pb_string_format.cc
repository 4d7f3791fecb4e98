// The functions that take a format and its arguments in place of a text.
#include "pb/base/text/pb_format_text.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/text/pb_string_argument.h"

// All functions here that take a format end up in this one, which formats into a new string. The
// caller's va_list is only copied, and ending it stays the caller's task.
static New<PbString> create(std::span<const uint32_t> format, va_list args) {
    va_list own;
    // pb::format wants the address of a va_list. Where va_list is an array type, the parameter
    // args is really a pointer and its address has another type, so a local copy is needed.
    va_copy(own, args);
    // The result is held in a Ref because va_end must still run, in this same function, before the
    // return.
    Ref<PbString> pbs = pb::format(format, &own);
    va_end(own);
    return pbs;
}

New<PbString> pbStringCreateFromFormatArgList(PbString* format, va_list args) {
    PB_CHECK( format );
    return create(pb::chars(format), args);
}

New<PbString> pbStringCreateFromFormatCstrArgList(const char* format, int64_t length, va_list args) {
    // The temporary TextArgument lives until create has returned, so the span made from it stays
    // valid while the format is read. Storing that span for later use would leave it dangling.
    return create(pb::TextArgument(format, length), args);
}

New<PbString> pbStringCreateFromFormatWcstrArgList(const wchar_t* format, int64_t length, va_list args) {
    return create(pb::TextArgument(format, length), args);
}

New<PbString> pbStringCreateFromFormat(PbString* format, ...) {
    Ref<PbString> pbs;
    // The name args is not declared here but comes from PB_WITH_ARGS, whose first argument has to
    // be the last named parameter. The result is assigned to a variable outside the macro so that
    // the return comes after the macro is done with the arguments.
    PB_WITH_ARGS(format, pbs = pbStringCreateFromFormatArgList(format, args));
    return pbs;
}

New<PbString> pbStringCreateFromFormatCstr(const char* format, int64_t length, ...) {
    Ref<PbString> pbs;
    // Here length, not format, is the last parameter before the dots, so it is the one the macro
    // gets.
    PB_WITH_ARGS(length, pbs = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbs;
}

New<PbString> pbStringCreateFromFormatWcstr(const wchar_t* format, int64_t length, ...) {
    Ref<PbString> pbs;
    PB_WITH_ARGS(length, pbs = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbs;
}

void pbStringInsertFormatArgList(Ref<PbString>* dest, int64_t idx, PbString* format, va_list args) {
    // The whole text is formatted before pbStringInsert starts to change the destination. The
    // format, or a string among the arguments, may therefore be the very string that dest holds.
    pbStringInsert(dest, idx, Ref(pbStringCreateFromFormatArgList(format, args)));
}

void pbStringInsertFormatCstrArgList(Ref<PbString>* dest, int64_t idx, const char* format, int64_t length,
                                     va_list args) {
    pbStringInsert(dest, idx, Ref(pbStringCreateFromFormatCstrArgList(format, length, args)));
}

void pbStringInsertFormatWcstrArgList(Ref<PbString>* dest, int64_t idx, const wchar_t* format, int64_t length,
                                      va_list args) {
    pbStringInsert(dest, idx, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args)));
}

void pbStringInsertFormat(Ref<PbString>* dest, int64_t idx, PbString* format, ...) {
    // A variadic function cannot hand its dots on to another one, so each of these wraps them in a
    // va_list and calls its ArgList counterpart.
    PB_WITH_ARGS(format, pbStringInsertFormatArgList(dest, idx, format, args));
}

void pbStringInsertFormatCstr(Ref<PbString>* dest, int64_t idx, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbStringInsertFormatCstrArgList(dest, idx, format, length, args));
}

void pbStringInsertFormatWcstr(Ref<PbString>* dest, int64_t idx, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbStringInsertFormatWcstrArgList(dest, idx, format, length, args));
}

void pbStringPrependFormatArgList(Ref<PbString>* dest, PbString* format, va_list args) {
    // As with inserting, formatting is complete before the destination changes, and the temporary
    // Ref holds the new string until pbStringPrepend has returned.
    pbStringPrepend(dest, Ref(pbStringCreateFromFormatArgList(format, args)));
}

void pbStringPrependFormatCstrArgList(Ref<PbString>* dest, const char* format, int64_t length, va_list args) {
    pbStringPrepend(dest, Ref(pbStringCreateFromFormatCstrArgList(format, length, args)));
}

void pbStringPrependFormatWcstrArgList(Ref<PbString>* dest, const wchar_t* format, int64_t length, va_list args) {
    pbStringPrepend(dest, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args)));
}

void pbStringPrependFormat(Ref<PbString>* dest, PbString* format, ...) {
    PB_WITH_ARGS(format, pbStringPrependFormatArgList(dest, format, args));
}

void pbStringPrependFormatCstr(Ref<PbString>* dest, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbStringPrependFormatCstrArgList(dest, format, length, args));
}

void pbStringPrependFormatWcstr(Ref<PbString>* dest, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbStringPrependFormatWcstrArgList(dest, format, length, args));
}

void pbStringAppendFormatArgList(Ref<PbString>* dest, PbString* format, va_list args) {
    // Formatting into a separate string first means that the text being appended to is not changed
    // while the format is still being read.
    pbStringAppend(dest, Ref(pbStringCreateFromFormatArgList(format, args)));
}

void pbStringAppendFormatCstrArgList(Ref<PbString>* dest, const char* format, int64_t length, va_list args) {
    pbStringAppend(dest, Ref(pbStringCreateFromFormatCstrArgList(format, length, args)));
}

void pbStringAppendFormatWcstrArgList(Ref<PbString>* dest, const wchar_t* format, int64_t length, va_list args) {
    pbStringAppend(dest, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args)));
}

void pbStringAppendFormat(Ref<PbString>* dest, PbString* format, ...) {
    PB_WITH_ARGS(format, pbStringAppendFormatArgList(dest, format, args));
}

void pbStringAppendFormatCstr(Ref<PbString>* dest, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbStringAppendFormatCstrArgList(dest, format, length, args));
}

void pbStringAppendFormatWcstr(Ref<PbString>* dest, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbStringAppendFormatWcstrArgList(dest, format, length, args));
}
