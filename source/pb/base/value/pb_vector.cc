/*
 * Holds references to objects in one array with free slots at both ends. Insertions come down to
 * makeRoom, which opens a gap by using free slots, shifting elements or rebuilding the array.
 * Removals that leave elements come down to closeRoom, which may shrink it. Each slot in use owns
 * one reference, so functions that add an object retain it or take a reference over, and those
 * that remove one release it or pass it on. pb___VectorStartup must run before an empty vector is
 * asked for, since all share one.
 */
#include "pb/base/value/pb_vector.h"
#include <algorithm>
#include <cstring>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_random.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_pointer.h"

constexpr int64_t inlineSlots = 64;

// The number of free slots that a new array gets at an end. It grows with the length, so that adding an element takes
// constant time on average.
static int64_t slack(int64_t length) { return std::max<int64_t>(32, length / 2); }

// The elements lie in one array, with free slots in front and behind, so that both ends are cheap.
struct PbVector : pb::Object<PbVector, pb___sort_PB_VECTOR> {
    // fspace + length + bspace is the size of the array whenever no method is at work on it. Slots
    // outside the elements hold no valid pointer and must not be read or released.
    int64_t length = 0;
    int64_t fspace = inlineSlots / 2;  // free slots before the elements
    int64_t bspace = inlineSlots / 2;  // free slots after them
    PbObj** items = slots;             // the array: the slots below, or a block from pbMemAlloc
    PbObj* slots[inlineSlots];

    PbVector() {}

    // A plain copy would leave items pointing into the array of src and would share its references
    // uncounted. Inserting retains each element and picks an array of fitting size.
    PbVector(const PbVector& src) : PbVector() { insert(0, src.begin(), src.length); }

    ~PbVector() {
        std::for_each(begin(), end(), pb::release<PbObj>);
        if (items != slots) pbMemFree(items);
    }

    PbObj** begin() const { return items + fspace; }

    PbObj** end() const { return begin() + length; }

    std::strong_ordering operator<=>(const PbVector& that) const {
        for (int64_t i = 0; i < std::min(length, that.length); ++i)
            if (int64_t order = pbObjCompare(begin()[i], that.begin()[i])) return order <=> 0;
        return length <=> that.length;
    }

    New<PbString> toString() const {
        Ref<PbString> pbs = pbStringCreateFromCstr("<", 1);
        for (PbObj* const& obj : *this) {
            if (&obj != begin()) pbStringAppendCstr(&pbs, ", ", 2);
            pbStringAppend(&pbs, Ref(pbObjToString(obj)));
        }
        pbStringAppendChar(&pbs, '>');
        return pbs;
    }

    void useBlock(PbObj** block, int64_t front, int64_t back) {
        items = block;
        fspace = front;
        bspace = back;
        // length must be up to date by now, because the size is computed from it. The inline slots
        // count as 0, being part of the object.
        pb___ObjDbgSetAllocationSizeN(this, block == slots ? 0 : front + length + back, sizeof(PbObj*));
    }

    // Moves the elements into a new block or the inline slots, with a gap of count slots at index at.
    void rebuild(PbObj** block, int64_t front, int64_t back, int64_t at, int64_t count) {
        PbObj** from = begin();
        PbObj** old = items;
        // block may be the inline slots in which the elements already lie. front is then 0, so the
        // leading part moves down or stays and cannot overwrite the rest. Moving the rest first
        // could overwrite the leading part.
        memmove(block + front, from, size_t(at) * sizeof(PbObj*));
        memmove(block + front + at + count, from + at, size_t(length - at) * sizeof(PbObj*));
        length += count;
        useBlock(block, front, back);
        if (old != slots) pbMemFree(old);
    }

    void rebuild(int64_t front, int64_t back, int64_t at, int64_t count) {
        int64_t size = front + length + count + back;
        rebuild(static_cast<PbObj**>(pbMemAllocN(size, sizeof(PbObj*))), front, back, at, count);
    }

    // Opens a gap of count slots, which the caller fills.
    PbObj** makeRoom(int64_t at, int64_t count) {
        int64_t longer = length + count;
        // Prepending into free slots moves nothing, as begin() just steps back: the first element
        // prepended to a new vector takes slot 31.
        if (at == 0 && count <= fspace) {
            fspace -= count;
            length = longer;
        } else if (count <= bspace && (at > 0 || length == 0)) {
            // Only the elements behind the gap move: inserting at index 3 of 10 moves 7, and
            // appending moves none.
            memmove(begin() + at + count, begin() + at, size_t(length - at) * sizeof(PbObj*));
            bspace -= count;
            length = longer;
        } else if (items == slots && longer <= inlineSlots) {
            // The inline slots are enough in total, but not on the side needed, so the elements
            // move to the start and all spare room goes behind them. A vector filled by appending
            // gets here with its 33rd element and then has 31 free slots.
            rebuild(slots, 0, inlineSlots - longer, at, count);
        } else {
            // Appending keeps the front as it is, so a vector that grows only at its end gathers
            // no unused slots there. When a new vector is filled one by one, the 65th element
            // brings a block of 0 + 65 + 32 = 97 slots.
            bool isAppend = at > 0 && at == length;
            rebuild(isAppend ? fspace : slack(longer), slack(longer), at, count);
        }
        return begin() + at;
    }

    void insert(int64_t at, PbObj* const* src, int64_t count) {
        // makeRoom may move the array before src is read, so src must not point into it. Callers
        // see to that by holding the source, which makes the edit go to a copy.
        std::transform(src, src + count, makeRoom(at, count), pb::retain<PbObj>);
    }

    // Closes a gap, after the elements in it were released.
    void closeRoom(int64_t at, int64_t count) {
        if (at == 0) {
            fspace += count;
        } else {
            memmove(begin() + at, begin() + at + count, size_t(length - at - count) * sizeof(PbObj*));
            bspace += count;
        }
        // This comes after the move, which needs the old length, and before compact, which needs
        // the new one.
        length -= count;
        compact();
    }

    void compact() {
        // An empty vector keeps its array and divides the free slots between both ends again: 97
        // give 48 and 49.
        if (length == 0) {
            int64_t spare = fspace + bspace;
            fspace = spare / 2;
            bspace = spare - fspace;
        } else if (items != slots && std::max(fspace, bspace) > 2 * slack(length)) {
            // The array shrinks only when an end has more than twice the slack, so that adding and
            // removing in turn does not rebuild it each time. With 100 elements the slack is 50:
            // more than 100 free slots at an end lead to a block of 50 + 100 + 50 = 200. Here at
            // is the length and count is 0, so no gap opens.
            if (length <= inlineSlots) rebuild(slots, 0, inlineSlots - length, length, 0);
            else rebuild(slack(length), slack(length), length, 0);
        }
    }
};

PB_DEFINE_TYPE(PbVector, pbVector, pb, PB_VECTOR);

static PbVector* emptyVector;

void pb___VectorStartup() {
    static PbVector* const immortal = pb::makeImmortal(pb::make<PbVector>());
    emptyVector = immortal;
}

void pb___VectorShutdown() { pb::drop(emptyVector); }

// Hands out the shared empty vector. A change made through the reference goes to a copy, so the
// shared one stays empty.
New<PbVector> pbVectorCreate() { return New(emptyVector); }

New<PbVector> pbVectorCreateFromObj(PbObj* obj) {
    Ref<PbVector> vec = pb::make<PbVector>();
    pbVectorAppendObj(&vec, obj);
    return vec;
}

New<PbVector> pbVectorCreateFromObjsUse(PbObj** src, int64_t count) {
    PB_CHECK( count >= 0 );
    PB_CHECK( count == 0 || src );
    if (count == 0) return pbVectorCreate();
    for (int64_t i = 0; i < count; ++i) PB_CHECK( src[i] );
    Ref<PbVector> vec = pb::make<PbVector>();
    // The vector takes over src and the references in it, so src must come from pbMemAlloc:
    // pbMemFree will free it. With no free slot at either end, the first insertion rebuilds the
    // array.
    vec->length = count;
    vec->useBlock(src, 0, 0);
    return vec;
}

New<PbVector> pbVectorCreateFromObjsCopy(PbObj* const* src, int64_t count) {
    Ref<PbVector> vec = pbVectorCreate();
    pbVectorAppendObjs(&vec, src, count);
    return vec;
}

int64_t pbVectorLength(PbVector* vec) {
    PB_CHECK( vec );
    return vec->length;
}

static PbObj* elementAt(PbVector* vec, int64_t idx) {
    PB_CHECK( vec );
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < vec->length );
    return vec->begin()[idx];
}

New<PbObj> pbVectorObjAt(PbVector* vec, int64_t idx) { return New(pb::retain(elementAt(vec, idx))); }

PbSort* pbVectorSortAt(PbVector* vec, int64_t idx) { return pbObjSort(elementAt(vec, idx)); }

// The elements are not retained for the caller, and the pointer holds only until the vector
// changes or is freed.
PbObj* const* pbVectorBacking(PbVector* vec) {
    PB_CHECK( vec );
    return vec->begin();
}

int pbVectorContainsOnly(PbVector* vec, PbSort* sort) {
    PB_CHECK( vec );
    PB_CHECK( sort );
    return std::all_of(vec->begin(), vec->end(), [sort](PbObj* obj) { return pbObjSort(obj) == sort; });
}

// Finds the lowest index. Without compare, only the very same object counts; with it, the test for
// the same object still comes first and may spare a comparison.
int64_t pbVectorIndexOfObj(PbVector* vec, PbObj* obj, int compare) {
    PB_CHECK( vec );
    PB_CHECK( obj );
    PbObj** found = std::find_if(vec->begin(), vec->end(), [obj, compare](PbObj* item) {
        return item == obj || (compare && pbObjCompare(item, obj) == 0);
    });
    return found == vec->end() ? -1 : found - vec->begin();
}

int pbVectorHasObj(PbVector* vec, PbObj* obj, int compare) { return pbVectorIndexOfObj(vec, obj, compare) >= 0; }

// Inserting. What is inserted is retained first, because it may be *vec itself or its elements: the change then goes to
// a copy.
static void checkVector(Ref<PbVector>* vec) {
    PB_CHECK( vec );
    PB_CHECK( *vec );
}

static int64_t lengthOf(Ref<PbVector>* vec) {
    checkVector(vec);
    return (*vec)->length;
}

static void checkIndex(Ref<PbVector>* vec, int64_t idx) {
    checkVector(vec);
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx <= (*vec)->length );
}

static void checkRange(PbVector* src, int64_t offset, int64_t count) {
    PB_CHECK( src );
    PB_CHECK( offset >= 0 );
    PB_CHECK( count >= 0 );
    PB_CHECK( PB_INT_ADD_OK( offset, count ) );
    PB_CHECK( offset + count <= src->length );
}

void pbVectorInsert(Ref<PbVector>* vec, int64_t idx, PbVector* src) {
    checkIndex(vec, idx);
    PB_CHECK( src );
    pbVectorInsertInner(vec, idx, src, 0, src->length);
}

void pbVectorInsertLeading(Ref<PbVector>* vec, int64_t idx, PbVector* src, int64_t count) {
    pbVectorInsertInner(vec, idx, src, 0, count);
}

void pbVectorInsertTrailing(Ref<PbVector>* vec, int64_t idx, PbVector* src, int64_t count) {
    checkIndex(vec, idx);
    PB_CHECK( src );
    PB_CHECK( count <= src->length );
    pbVectorInsertInner(vec, idx, src, src->length - count, count);
}

void pbVectorInsertInner(Ref<PbVector>* vec, int64_t idx, PbVector* src, int64_t offset, int64_t count) {
    checkIndex(vec, idx);
    checkRange(src, offset, count);
    Ref<PbVector> held = src;
    if (count > 0) PB_EDIT( vec ).insert(idx, src->begin() + offset, count);
}

void pbVectorInsertOuter(Ref<PbVector>* vec, int64_t idx, PbVector* src, int64_t offset, int64_t count) {
    checkIndex(vec, idx);
    checkRange(src, offset, count);
    // If src is *vec itself, the first insertion replaces *vec by a copy. Without this reference,
    // src could be gone before the second.
    Ref<PbVector> held = src;
    // The rear part goes in first, then the front part at the same index, which puts it before the
    // rear. From <a, b, c, d, e> with offset 1 and count 2, this inserts d, e and then a, giving
    // a, d, e.
    pbVectorInsertInner(vec, idx, src, offset + count, src->length - offset - count);
    pbVectorInsertInner(vec, idx, src, 0, offset);
}

static void checkObjs(Ref<PbVector>* vec, PbObj* const* src, int64_t count) {
    PB_CHECK( count >= 0 );
    PB_CHECK( count == 0 || src );
    PB_CHECK( PB_INT_ADD_OK( (*vec)->length, count ) );
    for (int64_t i = count; i > 0; --i) PB_CHECK( src[i-1] );
}

void pbVectorInsertObjs(Ref<PbVector>* vec, int64_t idx, PbObj* const* src, int64_t count) {
    checkIndex(vec, idx);
    checkObjs(vec, src, count);
    Ref<PbVector> held;
    // src may point into the array of this very vector. Holding the vector makes the edit go to a
    // copy, while src still points into the old array.
    if (pb::pointsInto(src, (*vec)->begin(), (*vec)->end())) held = *vec;
    if (count > 0) PB_EDIT( vec ).insert(idx, src, count);
}

// The references in src pass to the vector, so the caller must own one for each element and not
// release it afterwards.
void pb___VectorPushNoRetain(Ref<PbVector>* vec, PbObj* const* src, int64_t count) {
    int64_t length = lengthOf(vec);
    checkObjs(vec, src, count);
    if (count > 0) std::copy_n(src, count, PB_EDIT( vec ).makeRoom(length, count));
}

void pbVectorInsertObj(Ref<PbVector>* vec, int64_t idx, PbObj* obj) {
    checkIndex(vec, idx);
    PB_CHECK( obj );
    pb::retain(obj);
    *PB_EDIT( vec ).makeRoom(idx, 1) = obj;
}

void pbVectorSetObjAt(Ref<PbVector>* vec, int64_t idx, PbObj* item) {
    int64_t length = lengthOf(vec);
    PB_CHECK( item );
    PB_CHECK( idx >= -1 );
    PB_CHECK( idx <= (*vec)->length );
    // Both cases make the vector longer: -1 puts the item before the first element, and the length
    // puts it after the last.
    if (idx == -1 || idx == length) {
        pbVectorInsertObj(vec, std::max<int64_t>(idx, 0), item);
        return;
    }
    Ref<PbObj> held = item;
    // The slot and held trade their references without a change to the counts. held then releases
    // the old element, once the new one is in place.
    std::swap(held, *pb::refOf(PB_EDIT( vec ).begin()[idx]));
}

void pbVectorPrepend(Ref<PbVector>* vec, PbVector* src) { pbVectorInsert(vec, 0, src); }

void pbVectorPrependLeading(Ref<PbVector>* vec, PbVector* src, int64_t count) {
    pbVectorInsertLeading(vec, 0, src, count);
}

void pbVectorPrependTrailing(Ref<PbVector>* vec, PbVector* src, int64_t count) {
    pbVectorInsertTrailing(vec, 0, src, count);
}

void pbVectorPrependInner(Ref<PbVector>* vec, PbVector* src, int64_t offset, int64_t count) {
    pbVectorInsertInner(vec, 0, src, offset, count);
}

void pbVectorPrependOuter(Ref<PbVector>* vec, PbVector* src, int64_t offset, int64_t count) {
    pbVectorInsertOuter(vec, 0, src, offset, count);
}

void pbVectorPrependObjs(Ref<PbVector>* vec, PbObj* const* src, int64_t count) {
    pbVectorInsertObjs(vec, 0, src, count);
}

void pbVectorPrependObj(Ref<PbVector>* vec, PbObj* obj) { pbVectorInsertObj(vec, 0, obj); }

void pbVectorAppend(Ref<PbVector>* vec, PbVector* src) { pbVectorInsert(vec, lengthOf(vec), src); }

void pbVectorAppendLeading(Ref<PbVector>* vec, PbVector* src, int64_t count) {
    pbVectorInsertLeading(vec, lengthOf(vec), src, count);
}

void pbVectorAppendTrailing(Ref<PbVector>* vec, PbVector* src, int64_t count) {
    pbVectorInsertTrailing(vec, lengthOf(vec), src, count);
}

void pbVectorAppendInner(Ref<PbVector>* vec, PbVector* src, int64_t offset, int64_t count) {
    pbVectorInsertInner(vec, lengthOf(vec), src, offset, count);
}

void pbVectorAppendOuter(Ref<PbVector>* vec, PbVector* src, int64_t offset, int64_t count) {
    pbVectorInsertOuter(vec, lengthOf(vec), src, offset, count);
}

void pbVectorAppendObjs(Ref<PbVector>* vec, PbObj* const* src, int64_t count) {
    pbVectorInsertObjs(vec, lengthOf(vec), src, count);
}

void pbVectorAppendObj(Ref<PbVector>* vec, PbObj* obj) { pbVectorInsertObj(vec, lengthOf(vec), obj); }

// Copies of a vector, or of a part of it
New<PbVector> pbVectorCreateFrom(PbVector* src) {
    Ref<PbVector> vec = pb::make<PbVector>();
    pbVectorInsert(&vec, 0, src);
    return vec;
}

New<PbVector> pbVectorCreateFromLeading(PbVector* src, int64_t count) {
    Ref<PbVector> vec = pb::make<PbVector>();
    pbVectorInsertLeading(&vec, 0, src, count);
    return vec;
}

New<PbVector> pbVectorCreateFromTrailing(PbVector* src, int64_t count) {
    Ref<PbVector> vec = pb::make<PbVector>();
    pbVectorInsertTrailing(&vec, 0, src, count);
    return vec;
}

New<PbVector> pbVectorCreateFromInner(PbVector* src, int64_t offset, int64_t count) {
    Ref<PbVector> vec = pb::make<PbVector>();
    pbVectorInsertInner(&vec, 0, src, offset, count);
    return vec;
}

New<PbVector> pbVectorCreateFromOuter(PbVector* src, int64_t offset, int64_t count) {
    Ref<PbVector> vec = pb::make<PbVector>();
    pbVectorInsertOuter(&vec, 0, src, offset, count);
    return vec;
}

// Removing
void pbVectorClear(Ref<PbVector>* vec) {
    // Only this reference turns to the shared empty vector; other holders keep the elements.
    checkVector(vec);
    *vec = emptyVector;
}

static void checkOwnRange(Ref<PbVector>* vec, int64_t offset, int64_t count) {
    checkVector(vec);
    PB_CHECK( offset >= 0 );
    PB_CHECK( count >= 0 );
    PB_CHECK( PB_INT_ADD_OK( offset, count ) );
    PB_CHECK( offset + count <= (*vec)->length );
}

void pbVectorDelInner(Ref<PbVector>* vec, int64_t offset, int64_t count) {
    checkOwnRange(vec, offset, count);
    if (count == 0) return;
    // Deleting everything needs no edit, which might copy a shared vector only to empty it.
    if (count == (*vec)->length) {
        pbVectorClear(vec);
        return;
    }
    PbVector& self = PB_EDIT( vec );
    std::for_each_n(self.begin() + offset, count, pb::release<PbObj>);
    self.closeRoom(offset, count);
}

void pbVectorDelOuter(Ref<PbVector>* vec, int64_t offset, int64_t count) {
    checkOwnRange(vec, offset, count);
    // The rear goes first, so that the front keeps its indexes. With length 10, offset 3 and count
    // 4, this deletes 3 elements from index 7, and then 7 - 4 = 3 from index 0.
    pbVectorDelInner(vec, offset + count, (*vec)->length - offset - count);
    pbVectorDelInner(vec, 0, (*vec)->length - count);
}

void pbVectorDelAt(Ref<PbVector>* vec, int64_t idx) { pbVectorDelInner(vec, idx, 1); }

void pbVectorDelLeading(Ref<PbVector>* vec, int64_t count) { pbVectorDelInner(vec, 0, count); }

void pbVectorDelTrailing(Ref<PbVector>* vec, int64_t count) {
    checkVector(vec);
    PB_CHECK( count <= (*vec)->length );
    pbVectorDelInner(vec, (*vec)->length - count, count);
}

void pbVectorPush(Ref<PbVector>* vec, PbObj* obj) { pbVectorAppendObj(vec, obj); }

void pbVectorShift(Ref<PbVector>* vec, PbObj* obj) { pbVectorPrependObj(vec, obj); }

static New<PbObj> take(Ref<PbVector>* vec, int64_t idx) {
    PbVector& self = PB_EDIT( vec );
    // The reference in the slot passes to the caller, so nothing is retained or released. It is
    // read first, because closeRoom may overwrite the slot or move the array.
    PbObj* obj = self.begin()[idx];
    self.closeRoom(idx, 1);
    return New(obj);
}

New<PbObj> pbVectorPop(Ref<PbVector>* vec) {
    checkVector(vec);
    PB_CHECK( (*vec)->length );
    return take(vec, (*vec)->length - 1);
}

New<PbObj> pbVectorUnshift(Ref<PbVector>* vec) {
    checkVector(vec);
    PB_CHECK( pbVectorLength( *vec ) );
    return take(vec, 0);
}

// The whole vector
void pbVectorReverse(Ref<PbVector>* vec) {
    if (lengthOf(vec) < 2) return;
    PbVector& self = PB_EDIT( vec );
    std::reverse(self.begin(), self.end());
}

void pbVectorStringize(Ref<PbVector>* vec) {
    if (lengthOf(vec) == 0) return;
    for (PbObj*& obj : PB_EDIT( vec )) {
        // The slot takes over the reference to the text, and the old object is released only after
        // the slot has the text.
        PbString* text = pbObjToString(obj).obj;
        pb::release(std::exchange(obj, pbStringObj(text)));
    }
}

void pbVectorShuffle(Ref<PbVector>* vec) {
    if (lengthOf(vec) < 2) return;
    PbVector& self = PB_EDIT( vec );
    // Place i gets an element drawn from places 0 to i. i itself must be among them, or no element
    // could end up where it began.
    for (int64_t i = self.length - 1; i > 0; --i)
        std::swap(self.begin()[i], self.begin()[pbRandomNonNegativeIntRange(0, i)]);
}

void pbVectorQsort(Ref<PbVector>* vec) {
    PbVector& self = PB_EDIT( vec );

    // Reals are compared with a tolerance, so the order is not strict. std::sort could then run past the end of the
    // array, which std::stable_sort cannot.
    std::stable_sort(self.begin(), self.end(), [](PbObj* a, PbObj* b) { return pbObjCompare(a, b) < 0; });
}
