// The functions of a vector that take an element as a plain value or a text, and make an object of it.
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_boxed.h"
#include "pb/base/value/pb_vector.h"

void pbVectorInsertNull(PbVector** vec, int64_t idx) {
    pbVectorInsertObj(vec, idx, pbBoxedNullObj(Ref(pbBoxedNullCreate())));
}

void pbVectorInsertBool(PbVector** vec, int64_t idx, int value) {
    pbVectorInsertObj(vec, idx, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(value))));
}

void pbVectorInsertInt(PbVector** vec, int64_t idx, int64_t value) {
    pbVectorInsertObj(vec, idx, pbBoxedIntObj(Ref(pbBoxedIntCreate(value))));
}

void pbVectorInsertReal(PbVector** vec, int64_t idx, double value) {
    pbVectorInsertObj(vec, idx, pbBoxedRealObj(Ref(pbBoxedRealCreate(value))));
}

void pbVectorInsertString(PbVector** vec, int64_t idx, PbString* pbs) { pbVectorInsertObj(vec, idx, pbStringObj(pbs)); }

void pbVectorInsertStringCstr(PbVector** vec, int64_t idx, const char* text, int64_t length) {
    pbVectorInsertString(vec, idx, Ref(pbStringCreateFromCstr(text, length)));
}

void pbVectorInsertStringWcstr(PbVector** vec, int64_t idx, const wchar_t* text, int64_t length) {
    pbVectorInsertString(vec, idx, Ref(pbStringCreateFromWcstr(text, length)));
}

void pbVectorInsertStringFormat(PbVector** vec, int64_t idx, PbString* format, ...) {
    PB_WITH_ARGS(format, pbVectorInsertString(vec, idx, Ref(pbStringCreateFromFormatArgList(format, args))));
}

void pbVectorInsertStringFormatCstr(PbVector** vec, int64_t idx, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length,
                 pbVectorInsertString(vec, idx, Ref(pbStringCreateFromFormatCstrArgList(format, length, args))));
}

void pbVectorInsertStringFormatWcstr(PbVector** vec, int64_t idx, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length,
                 pbVectorInsertString(vec, idx, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args))));
}

void pbVectorPrependNull(PbVector** vec) { pbVectorPrependObj(vec, pbBoxedNullObj(Ref(pbBoxedNullCreate()))); }

void pbVectorPrependBool(PbVector** vec, int value) {
    pbVectorPrependObj(vec, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(value))));
}

void pbVectorPrependInt(PbVector** vec, int64_t value) {
    pbVectorPrependObj(vec, pbBoxedIntObj(Ref(pbBoxedIntCreate(value))));
}

void pbVectorPrependReal(PbVector** vec, double value) {
    pbVectorPrependObj(vec, pbBoxedRealObj(Ref(pbBoxedRealCreate(value))));
}

void pbVectorPrependString(PbVector** vec, PbString* pbs) { pbVectorPrependObj(vec, pbStringObj(pbs)); }

void pbVectorPrependStringCstr(PbVector** vec, const char* text, int64_t length) {
    pbVectorPrependString(vec, Ref(pbStringCreateFromCstr(text, length)));
}

void pbVectorPrependStringWcstr(PbVector** vec, const wchar_t* text, int64_t length) {
    pbVectorPrependString(vec, Ref(pbStringCreateFromWcstr(text, length)));
}

void pbVectorPrependStringFormat(PbVector** vec, PbString* format, ...) {
    PB_WITH_ARGS(format, pbVectorPrependString(vec, Ref(pbStringCreateFromFormatArgList(format, args))));
}

void pbVectorPrependStringFormatCstr(PbVector** vec, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbVectorPrependString(vec, Ref(pbStringCreateFromFormatCstrArgList(format, length, args))));
}

void pbVectorPrependStringFormatWcstr(PbVector** vec, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbVectorPrependString(vec, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args))));
}

void pbVectorAppendNull(PbVector** vec) { pbVectorAppendObj(vec, pbBoxedNullObj(Ref(pbBoxedNullCreate()))); }

void pbVectorAppendBool(PbVector** vec, int value) {
    pbVectorAppendObj(vec, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(value))));
}

void pbVectorAppendInt(PbVector** vec, int64_t value) {
    pbVectorAppendObj(vec, pbBoxedIntObj(Ref(pbBoxedIntCreate(value))));
}

void pbVectorAppendReal(PbVector** vec, double value) {
    pbVectorAppendObj(vec, pbBoxedRealObj(Ref(pbBoxedRealCreate(value))));
}

void pbVectorAppendString(PbVector** vec, PbString* pbs) { pbVectorAppendObj(vec, pbStringObj(pbs)); }

void pbVectorAppendStringCstr(PbVector** vec, const char* text, int64_t length) {
    pbVectorAppendString(vec, Ref(pbStringCreateFromCstr(text, length)));
}

void pbVectorAppendStringWcstr(PbVector** vec, const wchar_t* text, int64_t length) {
    pbVectorAppendString(vec, Ref(pbStringCreateFromWcstr(text, length)));
}

void pbVectorAppendStringFormat(PbVector** vec, PbString* format, ...) {
    PB_WITH_ARGS(format, pbVectorAppendString(vec, Ref(pbStringCreateFromFormatArgList(format, args))));
}

void pbVectorAppendStringFormatCstr(PbVector** vec, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbVectorAppendString(vec, Ref(pbStringCreateFromFormatCstrArgList(format, length, args))));
}

void pbVectorAppendStringFormatWcstr(PbVector** vec, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbVectorAppendString(vec, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args))));
}

void pbVectorSetNullAt(PbVector** vec, int64_t idx) {
    pbVectorSetObjAt(vec, idx, pbBoxedNullObj(Ref(pbBoxedNullCreate())));
}

void pbVectorSetBoolAt(PbVector** vec, int64_t idx, int value) {
    pbVectorSetObjAt(vec, idx, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(value))));
}

void pbVectorSetIntAt(PbVector** vec, int64_t idx, int64_t value) {
    pbVectorSetObjAt(vec, idx, pbBoxedIntObj(Ref(pbBoxedIntCreate(value))));
}

void pbVectorSetRealAt(PbVector** vec, int64_t idx, double value) {
    pbVectorSetObjAt(vec, idx, pbBoxedRealObj(Ref(pbBoxedRealCreate(value))));
}

void pbVectorSetStringAt(PbVector** vec, int64_t idx, PbString* pbs) { pbVectorSetObjAt(vec, idx, pbStringObj(pbs)); }

void pbVectorSetStringCstrAt(PbVector** vec, int64_t idx, const char* text, int64_t length) {
    pbVectorSetStringAt(vec, idx, Ref(pbStringCreateFromCstr(text, length)));
}

void pbVectorSetStringWcstrAt(PbVector** vec, int64_t idx, const wchar_t* text, int64_t length) {
    pbVectorSetStringAt(vec, idx, Ref(pbStringCreateFromWcstr(text, length)));
}

void pbVectorSetStringFormatAt(PbVector** vec, int64_t idx, PbString* format, ...) {
    PB_WITH_ARGS(format, pbVectorSetStringAt(vec, idx, Ref(pbStringCreateFromFormatArgList(format, args))));
}

void pbVectorSetStringFormatCstrAt(PbVector** vec, int64_t idx, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbVectorSetStringAt(vec, idx, Ref(pbStringCreateFromFormatCstrArgList(format, length, args))));
}

void pbVectorSetStringFormatWcstrAt(PbVector** vec, int64_t idx, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length,
                 pbVectorSetStringAt(vec, idx, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args))));
}
