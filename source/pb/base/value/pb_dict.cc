/*
 * Maps objects to objects in one array that is kept sorted by key, so a lookup is a binary search
 * and position functions see the entries in key order. Searches by key yield an index, and reading
 * or deleting by key then goes through the functions that work by position. Functions for keys of
 * particular sorts wrap the key as an object and call the ObjKey ones, while text lookups search
 * directly with a comparison of their own. Changes in place go through PB_EDIT, so a dictionary
 * that others hold is copied first. Emptied dictionaries mostly go back to one shared empty
 * object.
 */
#include "pb/base/value/pb_dict.h"
#include <algorithm>
#include <cstring>
#include <cwchar>
#include "pb/base/text/pb_string_argument.h"
#include "pb/base/text/pb_string_record.h"
#include "pb/base/value/pb_boxed.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/base/value/pb_vector.h"
#include "pb/object/pb_sort.h"

// Up to this many entries live inside the object itself, without a separate block. The field alloc
// is never below it.
constexpr int64_t inlineEntries = 32;

// The number of free entries that a new array gets. It grows with the length, so that growing takes constant time for
// each entry on average.
static int64_t slack(int64_t length) { return std::max<int64_t>(32, length / 2); }

// Entries hold raw pointers, yet each one owns a reference to its key and its value. Moving
// entries within or between arrays leaves the counts alone; only copying or dropping an entry
// needs retain or release.
struct PbDict : pb::Object<PbDict, pb___sort_PB_DICT> {
    struct Entry {
        PbObj* key;
        PbObj* val;

        void retain() const {
            pb::retain(key);
            pb::retain(val);
        }

        void release() const {
            pb::release(key);
            pb::release(val);
        }
    };

    // The result of a search. It holds only until the next change to the dictionary, as that may
    // shift the entries.
    struct Place {
        int64_t idx;
        bool isFound;  // if not, idx is where the key would be inserted
    };

    int64_t alloc = inlineEntries;  // how many entries fit into items
    int64_t length = 0;
    Entry* items = entries;  // in the order of the keys
    Entry entries[inlineEntries];

    PbDict() {}

    // Starts from the empty state, since items must point to this object's own entries and not to
    // those of src. The copy is shallow: both dictionaries then hold references to the same keys
    // and values. A copy of 33 entries gets a block for 65, as any growth does.
    PbDict(const PbDict& src) : PbDict() {
        std::copy(src.begin(), src.end(), makeRoom(0, src.length));
        for (const Entry& entry : *this) entry.retain();
    }

    ~PbDict() {
        for (const Entry& entry : *this) entry.release();
        // The inline array is part of the object and must not be freed.
        if (items != entries) pbMemFree(items);
    }

    Entry* begin() const { return items; }

    Entry* end() const { return items + length; }

    // Compares entry by entry, the key before the value, and the first difference decides. If one
    // dictionary is a prefix of the other, the shorter comes first.
    std::strong_ordering operator<=>(const PbDict& that) const {
        for (int64_t i = 0; i < std::min(length, that.length); ++i) {
            if (int64_t order = pbObjCompare(items[i].key, that.items[i].key)) return order <=> 0;
            if (int64_t order = pbObjCompare(items[i].val, that.items[i].val)) return order <=> 0;
        }
        return length <=> that.length;
    }

    // Gives the form {key=value, key=value} in key order, and {} when empty. The Ref around each
    // new string releases it once it has been appended.
    New<PbString> toString() const {
        Ref<PbString> pbs = pbStringCreateFromCstr("{", 1);
        for (const Entry& entry : *this) {
            // The first entry is recognised by its address, so the separator goes only between
            // entries.
            if (&entry != items) pbStringAppendCstr(&pbs, ", ", 2);
            pbStringAppend(&pbs, Ref(pbObjToString(entry.key)));
            pbStringAppendChar(&pbs, '=');
            pbStringAppend(&pbs, Ref(pbObjToString(entry.val)));
        }
        pbStringAppendChar(&pbs, '}');
        return pbs;
    }

    // A binary search. compare(key) returns the order of that key relative to the one sought. The first and last
    // entries are tried first, so that keys which are set in order need no search.
    Place find(auto compare) const {
        if (length == 0) return {0, false};
        int64_t order = compare(items[0].key);
        if (order >= 0) return {0, order == 0};
        int64_t low = 0;
        int64_t high = length - 1;
        order = compare(items[high].key);
        // A key beyond the last one belongs at length, where inserting moves no entries.
        if (order <= 0) return {order == 0 ? high : length, order == 0};
        // From here on, entry low sorts before the key and entry high after it, so once they are
        // neighbours the key is absent and belongs at high. With keys 10, 20, 30, 40 and 25
        // sought, (low, high) goes from (0, 3) to (1, 3) to (1, 2), and the result is 2, not
        // found.
        while (high - low > 1) {
            int64_t mid = low + (high - low) / 2;
            order = compare(items[mid].key);
            if (order == 0) return {mid, true};
            if (order < 0) low = mid;
            else high = mid;
        }
        return {high, false};
    }

    // The order used here must agree with pbObjCompare for every pair of keys. Otherwise entries
    // would be inserted where a later search does not look.
    [[gnu::flatten]] Place findObj(PbObj* key) const {
        if (key->sort != pb::sortOf<PbString>()) return find([key](PbObj* other) { return pbObjCompare(other, key); });

        // Most keys are strings, which are compared in place.
        return find([key](PbObj* other) -> int64_t {
            // Only two keys of the string sort may be cast and compared directly; mixed sorts need
            // the general order.
            if (other->sort != key->sort) return pbObjCompare(other, key);
            auto order = *static_cast<PbString*>(other) <=> *static_cast<PbString*>(key);
            return order < 0 ? -1 : order > 0;
        });
    }

    // Moves the entries to an array of newAlloc places, which must be at least length. A size of
    // 32 or less means moving back into the object, so the entries must then be in a separate
    // block, or memcpy would copy the array onto itself. Pointers into the old array are invalid
    // afterwards.
    void resize(int64_t newAlloc) {
        Entry* old = items;
        Entry* block = entries;
        if (newAlloc > inlineEntries) block = static_cast<Entry*>(pbMemAllocN(newAlloc, sizeof(Entry)));
        memcpy(block, old, size_t(length) * sizeof(Entry));
        // The old block can go only after its entries have been copied.
        if (old != entries) pbMemFree(old);
        items = block;
        // The inline array has 32 places even if fewer were asked for.
        alloc = std::max(newAlloc, inlineEntries);
        pb___ObjDbgSetAllocationSizeN(this, block == entries ? 0 : alloc, sizeof(Entry));
    }

    // Opens a gap of count entries, which the caller fills.
    Entry* makeRoom(int64_t at, int64_t count) {
        int64_t longer = length + count;
        // Inserting a 33rd entry asks for 33 + 32 = 65 places; growing to 100 entries asks for 100
        // + 50 = 150.
        if (longer > alloc) resize(longer + slack(longer));
        // The ranges overlap when the gap is smaller than the tail, hence memmove.
        memmove(items + at + count, items + at, size_t(length - at) * sizeof(Entry));
        // The length already includes the gap, so the caller must fill it before anything reads
        // the dictionary.
        length = longer;
        return items + at;
    }

    // Shrinks only when the free places exceed twice the slack, so that alternating inserts and
    // deletes do not reallocate each time. With 40 entries the limit is 64 free places: a block of
    // 105 is cut to exactly 40, one of 104 stays. At 32 entries or fewer the content moves back
    // into the object.
    void compact() {
        if (items != entries && alloc - length > 2 * slack(length)) resize(length);
    }
};

PB_DEFINE_TYPE(PbDict, pbDict, pb, PB_DICT);

// Shared by everyone who holds an empty dictionary from pbDictCreate or pbDictClear, so it must
// never be changed in place.
static PbDict* emptyDict;

void pb___DictStartup() {
    // A static local is initialised once, so a repeated startup finds the same object again.
    static PbDict* const immortal = pb::makeImmortal(pb::make<PbDict>());
    emptyDict = immortal;
}

void pb___DictShutdown() { pb::drop(emptyDict); }

// Hands out the pointer without a retain, unlike pbDictKeyAt, which relies on the object being
// immortal.
New<PbDict> pbDictCreate() { return New(emptyDict); }

New<PbDict> pbDictCreateFrom(PbDict* src) {
    PB_CHECK( src );
    return pb::make<PbDict>(*src);
}

// Pairs the two vectors by index. If a key occurs more than once, its first value wins: keys a, b,
// a with values 1, 2, 3 give a=1 and b=2.
New<PbDict> pbDictCreateWithKeysAndValues(PbVector* keysVector, PbVector* valuesVector) {
    PB_CHECK( keysVector );
    PB_CHECK( valuesVector );
    PB_CHECK( pbVectorLength( keysVector ) == pbVectorLength( valuesVector ) );
    Ref<PbDict> dict = pb::make<PbDict>();
    PbObj* const* keys = pbVectorBacking(keysVector);
    PbObj* const* values = pbVectorBacking(valuesVector);
    for (int64_t i = 0; i < pbVectorLength(keysVector); ++i)
        if (!pbDictHasObjKey(dict, keys[i])) pbDictSetObjKey(&dict, keys[i], values[i]);
    return dict;
}

// By position
int64_t pbDictLength(PbDict* dict) {
    PB_CHECK( dict );
    return dict->length;
}

using Entry = PbDict::Entry;

// Lends the entry itself, without a new reference; the callers retain what they return.
static const Entry& entryAt(PbDict* dict, int64_t idx) {
    PB_CHECK( dict );
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < dict->length );
    return dict->items[idx];
}

New<PbObj> pbDictKeyAt(PbDict* dict, int64_t idx) { return New(pb::retain(entryAt(dict, idx).key)); }

New<PbObj> pbDictValueAt(PbDict* dict, int64_t idx) { return New(pb::retain(entryAt(dict, idx).val)); }

// The member pointer selects keys or values, so both vectors have the same order and index i
// refers to the same entry in each.
static New<PbVector> vectorOf(PbDict* dict, PbObj* Entry::*member) {
    PB_CHECK( dict );
    if (dict->length == 0) return pbVectorCreate();
    auto** objs = static_cast<PbObj**>(pbMemAllocN(dict->length, sizeof(PbObj*)));
    // The vector takes over the block along with the references in it, so each object is retained
    // here.
    std::transform(dict->begin(), dict->end(), objs,
                   [member](const Entry& entry) { return pb::retain(entry.*member); });
    return pbVectorCreateFromObjsUse(objs, dict->length);
}

New<PbVector> pbDictKeysVector(PbDict* dict) { return vectorOf(dict, &Entry::key); }

New<PbVector> pbDictValuesVector(PbDict* dict) { return vectorOf(dict, &Entry::val); }

static void checkIndex(Ref<PbDict>* dict, int64_t idx) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < (*dict)->length );
}

void pbDictSetValueAt(Ref<PbDict>* dict, int64_t idx, PbObj* value) {
    checkIndex(dict, idx);
    PB_CHECK( value );
    Ref<PbObj> held = value;  // if value is *dict itself, this makes the change go to a copy
    // The slot is treated as a Ref, so the swap moves the new reference in and the old value out
    // into held, which releases it on return. The key is untouched, so the order stays valid.
    std::swap(held, *pb::refOf(PB_EDIT( dict ).items[idx].val));
}

void pbDictDelAt(Ref<PbDict>* dict, int64_t idx) {
    checkIndex(dict, idx);
    // Removing the only entry switches to the shared empty dictionary, which also avoids copying a
    // shared one just to empty it.
    if ((*dict)->length == 1) {
        pbDictClear(dict);
        return;
    }
    PbDict& self = PB_EDIT( dict );
    Entry removed = self.items[idx];
    std::copy(self.begin() + idx + 1, self.end(), self.begin() + idx);
    --self.length;
    self.compact();
    // Released last, when the array is consistent again, because this may destroy the key or
    // value.
    removed.release();
}

// By key
static int64_t indexOf(PbDict::Place place) { return place.isFound ? place.idx : -1; }

static New<PbObj> valueOrNull(PbDict* dict, int64_t idx) { return idx < 0 ? nullptr : pbDictValueAt(dict, idx); }

// An index of -1 means the key was absent; the dictionary is then neither changed nor copied.
static void delIfFound(Ref<PbDict>* dict, int64_t idx) {
    if (idx >= 0) pbDictDelAt(dict, idx);
}

int64_t pbDictIndexOfObjKey(PbDict* dict, PbObj* key) {
    PB_CHECK( dict );
    PB_CHECK( key );
    return indexOf(dict->findObj(key));
}

int pbDictHasObjKey(PbDict* dict, PbObj* key) { return pbDictIndexOfObjKey(dict, key) >= 0; }

// Returns null if the key is absent.
New<PbObj> pbDictObjKey(PbDict* dict, PbObj* key) { return valueOrNull(dict, pbDictIndexOfObjKey(dict, key)); }

void pbDictSetObjKey(Ref<PbDict>* dict, PbObj* key, PbObj* value) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    PB_CHECK( key );
    PB_CHECK( value );
    Entry entry = {key, value};
    entry.retain();  // before the edit: if either is *dict itself, the change must go to a copy
    PbDict& self = PB_EDIT( dict );
    // The search runs on the dictionary that PB_EDIT returned, so the place refers to the array
    // about to be changed.
    auto [idx, isFound] = self.findObj(key);
    // The whole entry is replaced, so the dictionary now holds the caller's key object instead of
    // the equal one it had.
    if (isFound) std::exchange(self.items[idx], entry).release();
    else *self.makeRoom(idx, 1) = entry;
}

void pbDictDelObjKey(Ref<PbDict>* dict, PbObj* key) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    // The index found here stays right even if pbDictDelAt works on a copy, since a copy keeps the
    // order.
    delIfFound(dict, pbDictIndexOfObjKey(*dict, key));
}

// Keys of particular sorts
New<PbObj> pbDictNullKey(PbDict* dict) { return pbDictObjKey(dict, pbBoxedNullObj(Ref(pbBoxedNullCreate()))); }

// The Ref around the new box is a temporary that lives until the whole call has finished, so the
// key outlasts the search. The bool, int and real functions below work the same way.
int pbDictHasNullKey(PbDict* dict) { return pbDictHasObjKey(dict, pbBoxedNullObj(Ref(pbBoxedNullCreate()))); }

int64_t pbDictIndexOfNullKey(PbDict* dict) {
    return pbDictIndexOfObjKey(dict, pbBoxedNullObj(Ref(pbBoxedNullCreate())));
}

// The dictionary takes its own reference to the box, so it may outlive the temporary Ref.
void pbDictSetNullKey(Ref<PbDict>* dict, PbObj* value) {
    pbDictSetObjKey(dict, pbBoxedNullObj(Ref(pbBoxedNullCreate())), value);
}

void pbDictDelNullKey(Ref<PbDict>* dict) { pbDictDelObjKey(dict, pbBoxedNullObj(Ref(pbBoxedNullCreate()))); }

New<PbObj> pbDictBoolKey(PbDict* dict, int key) {
    return pbDictObjKey(dict, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(key))));
}

int pbDictHasBoolKey(PbDict* dict, int key) {
    return pbDictHasObjKey(dict, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(key))));
}

int64_t pbDictIndexOfBoolKey(PbDict* dict, int key) {
    return pbDictIndexOfObjKey(dict, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(key))));
}

void pbDictSetBoolKey(Ref<PbDict>* dict, int key, PbObj* value) {
    pbDictSetObjKey(dict, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(key))), value);
}

void pbDictDelBoolKey(Ref<PbDict>* dict, int key) {
    pbDictDelObjKey(dict, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(key))));
}

New<PbObj> pbDictIntKey(PbDict* dict, int64_t key) {
    return pbDictObjKey(dict, pbBoxedIntObj(Ref(pbBoxedIntCreate(key))));
}

int pbDictHasIntKey(PbDict* dict, int64_t key) {
    return pbDictHasObjKey(dict, pbBoxedIntObj(Ref(pbBoxedIntCreate(key))));
}

int64_t pbDictIndexOfIntKey(PbDict* dict, int64_t key) {
    return pbDictIndexOfObjKey(dict, pbBoxedIntObj(Ref(pbBoxedIntCreate(key))));
}

void pbDictSetIntKey(Ref<PbDict>* dict, int64_t key, PbObj* value) {
    pbDictSetObjKey(dict, pbBoxedIntObj(Ref(pbBoxedIntCreate(key))), value);
}

void pbDictDelIntKey(Ref<PbDict>* dict, int64_t key) {
    pbDictDelObjKey(dict, pbBoxedIntObj(Ref(pbBoxedIntCreate(key))));
}

New<PbObj> pbDictRealKey(PbDict* dict, double key) {
    return pbDictObjKey(dict, pbBoxedRealObj(Ref(pbBoxedRealCreate(key))));
}

int pbDictHasRealKey(PbDict* dict, double key) {
    return pbDictHasObjKey(dict, pbBoxedRealObj(Ref(pbBoxedRealCreate(key))));
}

int64_t pbDictIndexOfRealKey(PbDict* dict, double key) {
    return pbDictIndexOfObjKey(dict, pbBoxedRealObj(Ref(pbBoxedRealCreate(key))));
}

void pbDictSetRealKey(Ref<PbDict>* dict, double key, PbObj* value) {
    pbDictSetObjKey(dict, pbBoxedRealObj(Ref(pbBoxedRealCreate(key))), value);
}

void pbDictDelRealKey(Ref<PbDict>* dict, double key) {
    pbDictDelObjKey(dict, pbBoxedRealObj(Ref(pbBoxedRealCreate(key))));
}

// A sort is an object already, so it serves as the key without a box; the same goes for
// identifiers and strings below.
New<PbObj> pbDictSortKey(PbDict* dict, PbSort* key) { return pbDictObjKey(dict, pbSortObj(key)); }

int pbDictHasSortKey(PbDict* dict, PbSort* key) { return pbDictHasObjKey(dict, pbSortObj(key)); }

int64_t pbDictIndexOfSortKey(PbDict* dict, PbSort* key) { return pbDictIndexOfObjKey(dict, pbSortObj(key)); }

void pbDictSetSortKey(Ref<PbDict>* dict, PbSort* key, PbObj* value) { pbDictSetObjKey(dict, pbSortObj(key), value); }

void pbDictDelSortKey(Ref<PbDict>* dict, PbSort* key) { pbDictDelObjKey(dict, pbSortObj(key)); }

New<PbObj> pbDictIdentifierKey(PbDict* dict, PbIdentifier* key) { return pbDictObjKey(dict, pbIdentifierObj(key)); }

int pbDictHasIdentifierKey(PbDict* dict, PbIdentifier* key) { return pbDictHasObjKey(dict, pbIdentifierObj(key)); }

int64_t pbDictIndexOfIdentifierKey(PbDict* dict, PbIdentifier* key) {
    return pbDictIndexOfObjKey(dict, pbIdentifierObj(key));
}

void pbDictSetIdentifierKey(Ref<PbDict>* dict, PbIdentifier* key, PbObj* value) {
    pbDictSetObjKey(dict, pbIdentifierObj(key), value);
}

void pbDictDelIdentifierKey(Ref<PbDict>* dict, PbIdentifier* key) { pbDictDelObjKey(dict, pbIdentifierObj(key)); }

New<PbObj> pbDictStringKey(PbDict* dict, PbString* key) { return pbDictObjKey(dict, pbStringObj(key)); }

int pbDictHasStringKey(PbDict* dict, PbString* key) { return pbDictHasObjKey(dict, pbStringObj(key)); }

int64_t pbDictIndexOfStringKey(PbDict* dict, PbString* key) { return pbDictIndexOfObjKey(dict, pbStringObj(key)); }

void pbDictSetStringKey(Ref<PbDict>* dict, PbString* key, PbObj* value) {
    pbDictSetObjKey(dict, pbStringObj(key), value);
}

void pbDictDelStringKey(Ref<PbDict>* dict, PbString* key) { pbDictDelObjKey(dict, pbStringObj(key)); }

// A UTF-8 or wide text is looked up without making a string of it. This orders it as that string would be ordered.
static int64_t compareText(PbObj* key, std::span<const uint32_t> text) {
    // A key of another sort is placed by the order of the sorts alone, whatever the text.
    if (key->sort != &pb___sort_PB_STRING) return pbSortCompare(pbObjSort(key), pbStringSort());
    auto chs = pb::chars(reinterpret_cast<PbString*>(key));
    // Treats the 32-bit characters as wchar_t so that wmemcmp can compare them, which needs a
    // wchar_t of 32 bits.
    auto wide = [](const uint32_t* chs) { return reinterpret_cast<const wchar_t*>(chs); };
    int order = wmemcmp(wide(chs.data()), wide(text.data()), std::min(chs.size(), text.size()));
    // With equal beginnings the shorter one comes first: "ab" against "abc" gives 2 - 3 = -1.
    return order ? order : std::ssize(chs) - std::ssize(text);
}

// The text is prepared once by the caller's argument and then compared with each key that the
// search visits.
static int64_t indexOfText(PbDict* dict, const pb::TextArgument& text) {
    PB_CHECK( dict );
    return indexOf(dict->find([&text](PbObj* key) { return compareText(key, text); }));
}

New<PbObj> pbDictStringKeyCstr(PbDict* dict, const char* key, int64_t length) {
    return valueOrNull(dict, indexOfText(dict, {key, length}));
}

int pbDictHasStringKeyCstr(PbDict* dict, const char* key, int64_t length) {
    return indexOfText(dict, {key, length}) >= 0;
}

int64_t pbDictIndexOfStringKeyCstr(PbDict* dict, const char* key, int64_t length) {
    return indexOfText(dict, {key, length});
}

void pbDictSetStringKeyCstr(Ref<PbDict>* dict, const char* key, int64_t length, PbObj* value) {
    // Unlike a lookup, setting needs a real string, because the dictionary may keep it as the key.
    pbDictSetStringKey(dict, Ref(pbStringCreateFromCstr(key, length)), value);
}

void pbDictDelStringKeyCstr(Ref<PbDict>* dict, const char* key, int64_t length) {
    PB_CHECK( dict );
    // Checked here because *dict is passed on as a plain pointer.
    PB_CHECK( *dict );
    delIfFound(dict, indexOfText(*dict, {key, length}));
}

New<PbObj> pbDictStringKeyWcstr(PbDict* dict, const wchar_t* key, int64_t length) {
    return valueOrNull(dict, indexOfText(dict, {key, length}));
}

int pbDictHasStringKeyWcstr(PbDict* dict, const wchar_t* key, int64_t length) {
    return indexOfText(dict, {key, length}) >= 0;
}

int64_t pbDictIndexOfStringKeyWcstr(PbDict* dict, const wchar_t* key, int64_t length) {
    return indexOfText(dict, {key, length});
}

void pbDictSetStringKeyWcstr(Ref<PbDict>* dict, const wchar_t* key, int64_t length, PbObj* value) {
    pbDictSetStringKey(dict, Ref(pbStringCreateFromWcstr(key, length)), value);
}

void pbDictDelStringKeyWcstr(Ref<PbDict>* dict, const wchar_t* key, int64_t length) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    delIfFound(dict, indexOfText(*dict, {key, length}));
}

// Removes every entry with this value. If compare is 0, only the very same object matches;
// otherwise equal objects match too.
void pbDictDelValue(Ref<PbDict>* dict, PbObj* value, int compare) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    PB_CHECK( value );
    if ((*dict)->length == 0) return;
    // Keeps value alive through the loop, even if the entries being removed held the last
    // references to it.
    Ref<PbObj> held = value;
    PbDict& self = PB_EDIT( dict );
    Entry* kept = self.begin();
    // Entries are taken by value, since the kept ones are moved down over the places already
    // visited. For values x, y, x, z with x removed, y goes to place 0 and z to place 1, and the
    // length becomes 2.
    for (Entry entry : self) {
        if (entry.val == value || (compare && pbObjCompare(entry.val, value) == 0)) entry.release();
        else *kept++ = entry;
    }
    self.length = kept - self.begin();
    self.compact();
    if (self.length == 0) pbDictClear(dict);
}

void pbDictClear(Ref<PbDict>* dict) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    *dict = emptyDict;
}

// Empties the dictionary but, if nobody else holds it, keeps the object and its array for
// refilling. A shared one is left as it is, and the caller gets the shared empty dictionary
// instead.
void pb___DictClear(Ref<PbDict>* dict) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    if ((*dict)->retainCount > 1) {
        pbDictClear(dict);
        return;
    }
    for (const Entry& entry : **dict) entry.release();
    (*dict)->length = 0;
}

// Operations on two dictionaries, which may be the same object.
void pbDictInclude(Ref<PbDict>* dest, PbDict* src, int replace) {
    PB_CHECK( dest );
    PB_CHECK( *dest );
    PB_CHECK( src );
    Ref<PbDict> held = src;  // if src is *dest itself, this makes the change go to a copy
    // For a key in both, a nonzero replace takes the entry of src; otherwise that of dest stays.
    for (const Entry& entry : *src)
        if (replace || !pbDictHasObjKey(*dest, entry.key)) pbDictSetObjKey(dest, entry.key, entry.val);
}

void pbDictExclude(Ref<PbDict>* dest, PbDict* src) {
    PB_CHECK( dest );
    PB_CHECK( *dest );
    PB_CHECK( src );
    // Handled apart, as deleting from the array being walked would shift the entries under the
    // loop.
    if (src == *dest) {
        pbDictClear(dest);
        return;
    }
    for (const Entry& entry : *src) pbDictDelObjKey(dest, entry.key);
}

void pbDictIntersect(Ref<PbDict>* dest, PbDict* src, int take) {
    PB_CHECK( dest );
    PB_CHECK( *dest );
    PB_CHECK( src );
    if (src == *dest || (*dest)->length == 0) return;
    if (src->length == 0) {
        pbDictClear(dest);
        return;
    }
    // The result is built separately, so that *dest stays unchanged while it is walked. The keys
    // come from dest, and take chooses the value: nonzero for that of src, 0 for that of dest.
    Ref<PbDict> common = pb::make<PbDict>();
    for (const Entry& entry : **dest) {
        int64_t idx = pbDictIndexOfObjKey(src, entry.key);
        if (idx >= 0) pbDictSetObjKey(&common, entry.key, take ? src->items[idx].val : entry.val);
    }
    // The old dictionary ends up in common, which releases it on return.
    std::swap(*dest, common);
}

int pbDictDisjoint(PbDict* dictA, PbDict* dictB) {
    PB_CHECK( dictA );
    PB_CHECK( dictB );
    // Walks the shorter dictionary and searches the longer: for 3 and 1000 entries that means at
    // most 3 searches. An empty one is disjoint from any other, itself included.
    if (dictB->length < dictA->length) std::swap(dictA, dictB);
    return std::none_of(dictA->begin(), dictA->end(),
                        [dictB](Entry entry) { return pbDictHasObjKey(dictB, entry.key); });
}
