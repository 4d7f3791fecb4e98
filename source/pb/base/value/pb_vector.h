// A list of objects of any sorts, which holds a reference to each. As with every value (see pb_object.h), any thread
// may read it, and a function that changes it first replaces the caller's reference by a copy if others hold it too.
// Adding and removing is cheap at both ends. Vectors are compared element by element.
//
// No element is null, and no function returns null. These end the process: a null vector or element, a negative count,
// and an index or range that does not lie within its vector.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbVector, pbVector, pb, PB_VECTOR);
New<PbVector> pbVectorCreate();  // the empty vector that everybody shares
New<PbVector> pbVectorCreateFromObj(PbObj* obj);
New<PbVector> pbVectorCreateFromObjsCopy(PbObj* const* src, int64_t count);

// Takes over a block from pbMemAlloc and the references in it. The block stays the caller's if count is 0.
New<PbVector> pbVectorCreateFromObjsUse(PbObj** src, int64_t count);

int64_t pbVectorLength(PbVector* vec);
New<PbObj> pbVectorObjAt(PbVector* vec, int64_t idx);
PbSort* pbVectorSortAt(PbVector* vec, int64_t idx);
int pbVectorContainsOnly(PbVector* vec, PbSort* sort);  // true for an empty vector

// Lends the array of elements, for as long as the vector is held and unchanged.
PbObj* const* pbVectorBacking(PbVector* vec);

// These look for this very object or, with compare, for any that is equal to it. IndexOf returns the first, or -1.
int64_t pbVectorIndexOfObj(PbVector* vec, PbObj* obj, int compare);
int pbVectorHasObj(PbVector* vec, PbObj* obj, int compare);

// These take several elements: all of src, its first (Leading) or last (Trailing) ones, a range (Inner), all except a
// range (Outer), or those of an array (Objs). A vector src may be the destination itself. Insert puts them before idx,
// which may be anything from 0 to the length.
New<PbVector> pbVectorCreateFrom(PbVector* src);
New<PbVector> pbVectorCreateFromLeading(PbVector* src, int64_t count);
New<PbVector> pbVectorCreateFromTrailing(PbVector* src, int64_t count);
New<PbVector> pbVectorCreateFromInner(PbVector* src, int64_t offset, int64_t count);
New<PbVector> pbVectorCreateFromOuter(PbVector* src, int64_t offset, int64_t count);

void pbVectorInsert(PbVector** vec, int64_t idx, PbVector* src);
void pbVectorInsertLeading(PbVector** vec, int64_t idx, PbVector* src, int64_t count);
void pbVectorInsertTrailing(PbVector** vec, int64_t idx, PbVector* src, int64_t count);
void pbVectorInsertInner(PbVector** vec, int64_t idx, PbVector* src, int64_t offset, int64_t count);
void pbVectorInsertOuter(PbVector** vec, int64_t idx, PbVector* src, int64_t offset, int64_t count);
void pbVectorInsertObjs(PbVector** vec, int64_t idx, PbObj* const* src, int64_t count);

void pbVectorPrepend(PbVector** vec, PbVector* src);
void pbVectorPrependLeading(PbVector** vec, PbVector* src, int64_t count);
void pbVectorPrependTrailing(PbVector** vec, PbVector* src, int64_t count);
void pbVectorPrependInner(PbVector** vec, PbVector* src, int64_t offset, int64_t count);
void pbVectorPrependOuter(PbVector** vec, PbVector* src, int64_t offset, int64_t count);
void pbVectorPrependObjs(PbVector** vec, PbObj* const* src, int64_t count);

void pbVectorAppend(PbVector** vec, PbVector* src);
void pbVectorAppendLeading(PbVector** vec, PbVector* src, int64_t count);
void pbVectorAppendTrailing(PbVector** vec, PbVector* src, int64_t count);
void pbVectorAppendInner(PbVector** vec, PbVector* src, int64_t offset, int64_t count);
void pbVectorAppendOuter(PbVector** vec, PbVector* src, int64_t offset, int64_t count);
void pbVectorAppendObjs(PbVector** vec, PbObj* const* src, int64_t count);

// These add one element. Null, Bool, Int and Real make a boxed value (pb_boxed.h), and the String variants a string as
// the functions pbStringCreateFrom... do.
void pbVectorInsertObj(PbVector** vec, int64_t idx, PbObj* obj);
void pbVectorInsertNull(PbVector** vec, int64_t idx);
void pbVectorInsertBool(PbVector** vec, int64_t idx, int value);
void pbVectorInsertInt(PbVector** vec, int64_t idx, int64_t value);
void pbVectorInsertReal(PbVector** vec, int64_t idx, double value);
void pbVectorInsertString(PbVector** vec, int64_t idx, PbString* pbs);
void pbVectorInsertStringCstr(PbVector** vec, int64_t idx, const char* text, int64_t length);
void pbVectorInsertStringWcstr(PbVector** vec, int64_t idx, const wchar_t* text, int64_t length);
void pbVectorInsertStringFormat(PbVector** vec, int64_t idx, PbString* format, ...);
void pbVectorInsertStringFormatCstr(PbVector** vec, int64_t idx, const char* format, int64_t length, ...);
void pbVectorInsertStringFormatWcstr(PbVector** vec, int64_t idx, const wchar_t* format, int64_t length, ...);

void pbVectorPrependObj(PbVector** vec, PbObj* obj);
void pbVectorPrependNull(PbVector** vec);
void pbVectorPrependBool(PbVector** vec, int value);
void pbVectorPrependInt(PbVector** vec, int64_t value);
void pbVectorPrependReal(PbVector** vec, double value);
void pbVectorPrependString(PbVector** vec, PbString* pbs);
void pbVectorPrependStringCstr(PbVector** vec, const char* text, int64_t length);
void pbVectorPrependStringWcstr(PbVector** vec, const wchar_t* text, int64_t length);
void pbVectorPrependStringFormat(PbVector** vec, PbString* format, ...);
void pbVectorPrependStringFormatCstr(PbVector** vec, const char* format, int64_t length, ...);
void pbVectorPrependStringFormatWcstr(PbVector** vec, const wchar_t* format, int64_t length, ...);

void pbVectorAppendObj(PbVector** vec, PbObj* obj);
void pbVectorAppendNull(PbVector** vec);
void pbVectorAppendBool(PbVector** vec, int value);
void pbVectorAppendInt(PbVector** vec, int64_t value);
void pbVectorAppendReal(PbVector** vec, double value);
void pbVectorAppendString(PbVector** vec, PbString* pbs);
void pbVectorAppendStringCstr(PbVector** vec, const char* text, int64_t length);
void pbVectorAppendStringWcstr(PbVector** vec, const wchar_t* text, int64_t length);
void pbVectorAppendStringFormat(PbVector** vec, PbString* format, ...);
void pbVectorAppendStringFormatCstr(PbVector** vec, const char* format, int64_t length, ...);
void pbVectorAppendStringFormatWcstr(PbVector** vec, const wchar_t* format, int64_t length, ...);

// These replace the element at idx. An idx of -1 prepends, and one that equals the length appends.
void pbVectorSetObjAt(PbVector** vec, int64_t idx, PbObj* item);
void pbVectorSetNullAt(PbVector** vec, int64_t idx);
void pbVectorSetBoolAt(PbVector** vec, int64_t idx, int value);
void pbVectorSetIntAt(PbVector** vec, int64_t idx, int64_t value);
void pbVectorSetRealAt(PbVector** vec, int64_t idx, double value);
void pbVectorSetStringAt(PbVector** vec, int64_t idx, PbString* pbs);
void pbVectorSetStringCstrAt(PbVector** vec, int64_t idx, const char* text, int64_t length);
void pbVectorSetStringWcstrAt(PbVector** vec, int64_t idx, const wchar_t* text, int64_t length);
void pbVectorSetStringFormatAt(PbVector** vec, int64_t idx, PbString* format, ...);
void pbVectorSetStringFormatCstrAt(PbVector** vec, int64_t idx, const char* format, int64_t length, ...);
void pbVectorSetStringFormatWcstrAt(PbVector** vec, int64_t idx, const wchar_t* format, int64_t length, ...);

// DelInner removes the range. DelOuter keeps the range and removes the rest.
void pbVectorDelAt(PbVector** vec, int64_t idx);
void pbVectorDelInner(PbVector** vec, int64_t offset, int64_t count);
void pbVectorDelOuter(PbVector** vec, int64_t offset, int64_t count);
void pbVectorDelLeading(PbVector** vec, int64_t count);
void pbVectorDelTrailing(PbVector** vec, int64_t count);
void pbVectorClear(PbVector** vec);

// Push adds at the end and Pop takes from there. Shift adds at the front and Unshift takes from there, which is the
// reverse of what these two names mean in other languages. Taking from an empty vector ends the process.
void pbVectorPush(PbVector** vec, PbObj* obj);
New<PbObj> pbVectorPop(PbVector** vec);
void pbVectorShift(PbVector** vec, PbObj* obj);
New<PbObj> pbVectorUnshift(PbVector** vec);

void pbVectorReverse(PbVector** vec);
void pbVectorStringize(PbVector** vec);  // replaces each element by its text
void pbVectorShuffle(PbVector** vec);
void pbVectorQsort(PbVector** vec);  // ascending by pbObjCompare; equal elements keep their order

// Appends the objects and takes over the caller's references to them. The array stays the caller's.
void pb___VectorPushNoRetain(PbVector** vec, PbObj* const* src, int64_t count);

void pb___VectorStartup();
void pb___VectorShutdown();
}

namespace pb {
// An element that the caller knows to be a string. Its sort is not checked.
inline New<PbString> stringAt(PbVector* vec, int64_t idx) {
    return New(reinterpret_cast<PbString*>(pbVectorObjAt(vec, idx).obj));
}

// The elements of a vector, for a range-for: for (PbModule* module : pb::elements<PbModule>(loaded))
// The range holds the vector as it is now, and lends each element. One of another sort ends the process.
template <class T> class Elements {
    Ref<PbVector> vector;

public:
    struct Iterator {
        PbObj* const* place;

        T* operator*() const { return from<T>(*place); }

        void operator++() { ++place; }

        bool operator==(const Iterator&) const = default;
    };

    explicit Elements(Ref<PbVector> vector) : vector(std::move(vector)) {}

    Iterator begin() const { return {pbVectorBacking(vector)}; }

    Iterator end() const { return {pbVectorBacking(vector) + pbVectorLength(vector)}; }
};

template <class T = PbObj> Elements<T> elements(Ref<PbVector> vector) { return Elements<T>(std::move(vector)); }
}  // namespace pb
