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
// range (Outer), or those of an array (Objs). A vector src may be the destination itself, and an array what
// pbVectorBacking lends of it. Insert puts them before idx, which may be anything from 0 to the length.
New<PbVector> pbVectorCreateFrom(PbVector* src);
New<PbVector> pbVectorCreateFromLeading(PbVector* src, int64_t count);
New<PbVector> pbVectorCreateFromTrailing(PbVector* src, int64_t count);
New<PbVector> pbVectorCreateFromInner(PbVector* src, int64_t offset, int64_t count);
New<PbVector> pbVectorCreateFromOuter(PbVector* src, int64_t offset, int64_t count);

void pbVectorInsert(Ref<PbVector>* vec, int64_t idx, PbVector* src);
void pbVectorInsertLeading(Ref<PbVector>* vec, int64_t idx, PbVector* src, int64_t count);
void pbVectorInsertTrailing(Ref<PbVector>* vec, int64_t idx, PbVector* src, int64_t count);
void pbVectorInsertInner(Ref<PbVector>* vec, int64_t idx, PbVector* src, int64_t offset, int64_t count);
void pbVectorInsertOuter(Ref<PbVector>* vec, int64_t idx, PbVector* src, int64_t offset, int64_t count);
void pbVectorInsertObjs(Ref<PbVector>* vec, int64_t idx, PbObj* const* src, int64_t count);

void pbVectorPrepend(Ref<PbVector>* vec, PbVector* src);
void pbVectorPrependLeading(Ref<PbVector>* vec, PbVector* src, int64_t count);
void pbVectorPrependTrailing(Ref<PbVector>* vec, PbVector* src, int64_t count);
void pbVectorPrependInner(Ref<PbVector>* vec, PbVector* src, int64_t offset, int64_t count);
void pbVectorPrependOuter(Ref<PbVector>* vec, PbVector* src, int64_t offset, int64_t count);
void pbVectorPrependObjs(Ref<PbVector>* vec, PbObj* const* src, int64_t count);

void pbVectorAppend(Ref<PbVector>* vec, PbVector* src);
void pbVectorAppendLeading(Ref<PbVector>* vec, PbVector* src, int64_t count);
void pbVectorAppendTrailing(Ref<PbVector>* vec, PbVector* src, int64_t count);
void pbVectorAppendInner(Ref<PbVector>* vec, PbVector* src, int64_t offset, int64_t count);
void pbVectorAppendOuter(Ref<PbVector>* vec, PbVector* src, int64_t offset, int64_t count);
void pbVectorAppendObjs(Ref<PbVector>* vec, PbObj* const* src, int64_t count);

// These add one element. Null, Bool, Int and Real make a boxed value (pb_boxed.h), and the String variants a string as
// the functions pbStringCreateFrom... do.
void pbVectorInsertObj(Ref<PbVector>* vec, int64_t idx, PbObj* obj);
void pbVectorInsertNull(Ref<PbVector>* vec, int64_t idx);
void pbVectorInsertBool(Ref<PbVector>* vec, int64_t idx, int value);
void pbVectorInsertInt(Ref<PbVector>* vec, int64_t idx, int64_t value);
void pbVectorInsertReal(Ref<PbVector>* vec, int64_t idx, double value);
void pbVectorInsertString(Ref<PbVector>* vec, int64_t idx, PbString* pbs);
void pbVectorInsertStringCstr(Ref<PbVector>* vec, int64_t idx, const char* text, int64_t length);
void pbVectorInsertStringWcstr(Ref<PbVector>* vec, int64_t idx, const wchar_t* text, int64_t length);
void pbVectorInsertStringFormat(Ref<PbVector>* vec, int64_t idx, PbString* format, ...);
void pbVectorInsertStringFormatCstr(Ref<PbVector>* vec, int64_t idx, const char* format, int64_t length, ...);
void pbVectorInsertStringFormatWcstr(Ref<PbVector>* vec, int64_t idx, const wchar_t* format, int64_t length, ...);

void pbVectorPrependObj(Ref<PbVector>* vec, PbObj* obj);
void pbVectorPrependNull(Ref<PbVector>* vec);
void pbVectorPrependBool(Ref<PbVector>* vec, int value);
void pbVectorPrependInt(Ref<PbVector>* vec, int64_t value);
void pbVectorPrependReal(Ref<PbVector>* vec, double value);
void pbVectorPrependString(Ref<PbVector>* vec, PbString* pbs);
void pbVectorPrependStringCstr(Ref<PbVector>* vec, const char* text, int64_t length);
void pbVectorPrependStringWcstr(Ref<PbVector>* vec, const wchar_t* text, int64_t length);
void pbVectorPrependStringFormat(Ref<PbVector>* vec, PbString* format, ...);
void pbVectorPrependStringFormatCstr(Ref<PbVector>* vec, const char* format, int64_t length, ...);
void pbVectorPrependStringFormatWcstr(Ref<PbVector>* vec, const wchar_t* format, int64_t length, ...);

void pbVectorAppendObj(Ref<PbVector>* vec, PbObj* obj);
void pbVectorAppendNull(Ref<PbVector>* vec);
void pbVectorAppendBool(Ref<PbVector>* vec, int value);
void pbVectorAppendInt(Ref<PbVector>* vec, int64_t value);
void pbVectorAppendReal(Ref<PbVector>* vec, double value);
void pbVectorAppendString(Ref<PbVector>* vec, PbString* pbs);
void pbVectorAppendStringCstr(Ref<PbVector>* vec, const char* text, int64_t length);
void pbVectorAppendStringWcstr(Ref<PbVector>* vec, const wchar_t* text, int64_t length);
void pbVectorAppendStringFormat(Ref<PbVector>* vec, PbString* format, ...);
void pbVectorAppendStringFormatCstr(Ref<PbVector>* vec, const char* format, int64_t length, ...);
void pbVectorAppendStringFormatWcstr(Ref<PbVector>* vec, const wchar_t* format, int64_t length, ...);

// These replace the element at idx. An idx of -1 prepends, and one that equals the length appends.
void pbVectorSetObjAt(Ref<PbVector>* vec, int64_t idx, PbObj* item);
void pbVectorSetNullAt(Ref<PbVector>* vec, int64_t idx);
void pbVectorSetBoolAt(Ref<PbVector>* vec, int64_t idx, int value);
void pbVectorSetIntAt(Ref<PbVector>* vec, int64_t idx, int64_t value);
void pbVectorSetRealAt(Ref<PbVector>* vec, int64_t idx, double value);
void pbVectorSetStringAt(Ref<PbVector>* vec, int64_t idx, PbString* pbs);
void pbVectorSetStringCstrAt(Ref<PbVector>* vec, int64_t idx, const char* text, int64_t length);
void pbVectorSetStringWcstrAt(Ref<PbVector>* vec, int64_t idx, const wchar_t* text, int64_t length);
void pbVectorSetStringFormatAt(Ref<PbVector>* vec, int64_t idx, PbString* format, ...);
void pbVectorSetStringFormatCstrAt(Ref<PbVector>* vec, int64_t idx, const char* format, int64_t length, ...);
void pbVectorSetStringFormatWcstrAt(Ref<PbVector>* vec, int64_t idx, const wchar_t* format, int64_t length, ...);

// DelInner removes the range. DelOuter keeps the range and removes the rest.
void pbVectorDelAt(Ref<PbVector>* vec, int64_t idx);
void pbVectorDelInner(Ref<PbVector>* vec, int64_t offset, int64_t count);
void pbVectorDelOuter(Ref<PbVector>* vec, int64_t offset, int64_t count);
void pbVectorDelLeading(Ref<PbVector>* vec, int64_t count);
void pbVectorDelTrailing(Ref<PbVector>* vec, int64_t count);
void pbVectorClear(Ref<PbVector>* vec);

// Push adds at the end and Pop takes from there. Shift adds at the front and Unshift takes from there, which is the
// reverse of what these two names mean in other languages. Taking from an empty vector ends the process.
void pbVectorPush(Ref<PbVector>* vec, PbObj* obj);
New<PbObj> pbVectorPop(Ref<PbVector>* vec);
void pbVectorShift(Ref<PbVector>* vec, PbObj* obj);
New<PbObj> pbVectorUnshift(Ref<PbVector>* vec);

void pbVectorReverse(Ref<PbVector>* vec);
void pbVectorStringize(Ref<PbVector>* vec);  // replaces each element by its text
void pbVectorShuffle(Ref<PbVector>* vec);
void pbVectorQsort(Ref<PbVector>* vec);  // ascending by pbObjCompare; equal elements keep their order

// Appends the objects and takes over the caller's references to them. The array stays the caller's.
void pb___VectorPushNoRetain(Ref<PbVector>* vec, PbObj* const* src, int64_t count);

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

    operator Ref<PbVector>() const { return vector; }
};

template <class T = PbObj> Elements<T> elements(Ref<PbVector> vector) { return Elements<T>(std::move(vector)); }
}  // namespace pb
