// The functions of a vector that take an element as a plain value or a text, and make an object of it.
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_boxed.h"
#include "pb/base/value/pb_vector.h"

// The temporary Ref owns the new box until the whole statement ends, so the object is still held
// while pbVectorInsertObj runs and takes the vector's own reference. A null is stored as a boxed
// object because no element may be a null pointer.
void pbVectorInsertNull(Ref<PbVector>* vec, int64_t idx) {
    pbVectorInsertObj(vec, idx, pbBoxedNullObj(Ref(pbBoxedNullCreate())));
}

// The box is made before the insertion is tried, so an idx outside 0 to the length is found only
// afterwards, by pbVectorInsertObj.
void pbVectorInsertBool(Ref<PbVector>* vec, int64_t idx, int value) {
    pbVectorInsertObj(vec, idx, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(value))));
}

// In a vector of 3, idx 1 moves the old elements 1 and 2 to 2 and 3, and idx 3 puts the number at
// the end.
void pbVectorInsertInt(Ref<PbVector>* vec, int64_t idx, int64_t value) {
    pbVectorInsertObj(vec, idx, pbBoxedIntObj(Ref(pbBoxedIntCreate(value))));
}

void pbVectorInsertReal(Ref<PbVector>* vec, int64_t idx, double value) {
    pbVectorInsertObj(vec, idx, pbBoxedRealObj(Ref(pbBoxedRealCreate(value))));
}

// Makes no new object: the vector shares the caller's string, and the caller keeps its own
// reference. The other text variants of Insert end here with a string they have just made.
void pbVectorInsertString(Ref<PbVector>* vec, int64_t idx, PbString* pbs) {
    pbVectorInsertObj(vec, idx, pbStringObj(pbs));
}

void pbVectorInsertStringCstr(Ref<PbVector>* vec, int64_t idx, const char* text, int64_t length) {
    pbVectorInsertString(vec, idx, Ref(pbStringCreateFromCstr(text, length)));
}

void pbVectorInsertStringWcstr(Ref<PbVector>* vec, int64_t idx, const wchar_t* text, int64_t length) {
    pbVectorInsertString(vec, idx, Ref(pbStringCreateFromWcstr(text, length)));
}

// PB_WITH_ARGS supplies args and needs the last parameter before the ellipsis, here format. The
// string is finished before the vector changes, so the arguments may be lent by elements of this
// same vector.
void pbVectorInsertStringFormat(Ref<PbVector>* vec, int64_t idx, PbString* format, ...) {
    PB_WITH_ARGS(format, pbVectorInsertString(vec, idx, Ref(pbStringCreateFromFormatArgList(format, args))));
}

// Here length is the last named parameter, so it opens the argument list, not format. It belongs
// to the format text and says nothing about the arguments.
void pbVectorInsertStringFormatCstr(Ref<PbVector>* vec, int64_t idx, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length,
                 pbVectorInsertString(vec, idx, Ref(pbStringCreateFromFormatCstrArgList(format, length, args))));
}

void pbVectorInsertStringFormatWcstr(Ref<PbVector>* vec, int64_t idx, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length,
                 pbVectorInsertString(vec, idx, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args))));
}

// There is no index to check, so this works on an empty vector as on any other.
void pbVectorPrependNull(Ref<PbVector>* vec) { pbVectorPrependObj(vec, pbBoxedNullObj(Ref(pbBoxedNullCreate()))); }

void pbVectorPrependBool(Ref<PbVector>* vec, int value) {
    pbVectorPrependObj(vec, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(value))));
}

// Repeated calls reverse the order: prepending 1, 2 and 3 to an empty vector gives 3, 2, 1.
void pbVectorPrependInt(Ref<PbVector>* vec, int64_t value) {
    pbVectorPrependObj(vec, pbBoxedIntObj(Ref(pbBoxedIntCreate(value))));
}

void pbVectorPrependReal(Ref<PbVector>* vec, double value) {
    pbVectorPrependObj(vec, pbBoxedRealObj(Ref(pbBoxedRealCreate(value))));
}

void pbVectorPrependString(Ref<PbVector>* vec, PbString* pbs) { pbVectorPrependObj(vec, pbStringObj(pbs)); }

void pbVectorPrependStringCstr(Ref<PbVector>* vec, const char* text, int64_t length) {
    pbVectorPrependString(vec, Ref(pbStringCreateFromCstr(text, length)));
}

void pbVectorPrependStringWcstr(Ref<PbVector>* vec, const wchar_t* text, int64_t length) {
    pbVectorPrependString(vec, Ref(pbStringCreateFromWcstr(text, length)));
}

// A variadic function cannot pass its ellipsis on to another one. Each format variant therefore
// opens its own list and calls the ArgList form of the string function.
void pbVectorPrependStringFormat(Ref<PbVector>* vec, PbString* format, ...) {
    PB_WITH_ARGS(format, pbVectorPrependString(vec, Ref(pbStringCreateFromFormatArgList(format, args))));
}

void pbVectorPrependStringFormatCstr(Ref<PbVector>* vec, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbVectorPrependString(vec, Ref(pbStringCreateFromFormatCstrArgList(format, length, args))));
}

void pbVectorPrependStringFormatWcstr(Ref<PbVector>* vec, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbVectorPrependString(vec, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args))));
}

void pbVectorAppendNull(Ref<PbVector>* vec) { pbVectorAppendObj(vec, pbBoxedNullObj(Ref(pbBoxedNullCreate()))); }

void pbVectorAppendBool(Ref<PbVector>* vec, int value) {
    pbVectorAppendObj(vec, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(value))));
}

// Repeated calls keep the order: appending 1, 2 and 3 to an empty vector gives 1, 2, 3.
void pbVectorAppendInt(Ref<PbVector>* vec, int64_t value) {
    pbVectorAppendObj(vec, pbBoxedIntObj(Ref(pbBoxedIntCreate(value))));
}

void pbVectorAppendReal(Ref<PbVector>* vec, double value) {
    pbVectorAppendObj(vec, pbBoxedRealObj(Ref(pbBoxedRealCreate(value))));
}

// Appending the same string twice gives two elements that are one object, with a reference held
// for each.
void pbVectorAppendString(Ref<PbVector>* vec, PbString* pbs) { pbVectorAppendObj(vec, pbStringObj(pbs)); }

void pbVectorAppendStringCstr(Ref<PbVector>* vec, const char* text, int64_t length) {
    pbVectorAppendString(vec, Ref(pbStringCreateFromCstr(text, length)));
}

void pbVectorAppendStringWcstr(Ref<PbVector>* vec, const wchar_t* text, int64_t length) {
    pbVectorAppendString(vec, Ref(pbStringCreateFromWcstr(text, length)));
}

// The language widens variadic arguments: a float arrives as a double, and a char or short as an
// int. The format has to fit the widened types.
void pbVectorAppendStringFormat(Ref<PbVector>* vec, PbString* format, ...) {
    PB_WITH_ARGS(format, pbVectorAppendString(vec, Ref(pbStringCreateFromFormatArgList(format, args))));
}

void pbVectorAppendStringFormatCstr(Ref<PbVector>* vec, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbVectorAppendString(vec, Ref(pbStringCreateFromFormatCstrArgList(format, length, args))));
}

void pbVectorAppendStringFormatWcstr(Ref<PbVector>* vec, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbVectorAppendString(vec, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args))));
}

// Puts a boxed null in the place of the element. It does not remove the place, so the length stays
// the same for any idx from 0 to the length minus 1.
void pbVectorSetNullAt(Ref<PbVector>* vec, int64_t idx) {
    pbVectorSetObjAt(vec, idx, pbBoxedNullObj(Ref(pbBoxedNullCreate())));
}

void pbVectorSetBoolAt(Ref<PbVector>* vec, int64_t idx, int value) {
    pbVectorSetObjAt(vec, idx, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(value))));
}

// In a vector of 3, idx 0 to 2 replace, 3 makes the number a fourth element, and -1 puts it first
// and moves the others up by one.
void pbVectorSetIntAt(Ref<PbVector>* vec, int64_t idx, int64_t value) {
    pbVectorSetObjAt(vec, idx, pbBoxedIntObj(Ref(pbBoxedIntCreate(value))));
}

void pbVectorSetRealAt(Ref<PbVector>* vec, int64_t idx, double value) {
    pbVectorSetObjAt(vec, idx, pbBoxedRealObj(Ref(pbBoxedRealCreate(value))));
}

// The vector gives up its reference to the old element, which lives on only if others hold it too.
void pbVectorSetStringAt(Ref<PbVector>* vec, int64_t idx, PbString* pbs) {
    pbVectorSetObjAt(vec, idx, pbStringObj(pbs));
}

void pbVectorSetStringCstrAt(Ref<PbVector>* vec, int64_t idx, const char* text, int64_t length) {
    pbVectorSetStringAt(vec, idx, Ref(pbStringCreateFromCstr(text, length)));
}

void pbVectorSetStringWcstrAt(Ref<PbVector>* vec, int64_t idx, const wchar_t* text, int64_t length) {
    pbVectorSetStringAt(vec, idx, Ref(pbStringCreateFromWcstr(text, length)));
}

// The new string is complete before the old element is given up, so the arguments may include the
// very string that is being replaced.
void pbVectorSetStringFormatAt(Ref<PbVector>* vec, int64_t idx, PbString* format, ...) {
    PB_WITH_ARGS(format, pbVectorSetStringAt(vec, idx, Ref(pbStringCreateFromFormatArgList(format, args))));
}

void pbVectorSetStringFormatCstrAt(Ref<PbVector>* vec, int64_t idx, const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pbVectorSetStringAt(vec, idx, Ref(pbStringCreateFromFormatCstrArgList(format, length, args))));
}

void pbVectorSetStringFormatWcstrAt(Ref<PbVector>* vec, int64_t idx, const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length,
                 pbVectorSetStringAt(vec, idx, Ref(pbStringCreateFromFormatWcstrArgList(format, length, args))));
}
