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

constexpr int64_t inlineEntries = 32;

// The free entries behind the others: so many that growing costs each entry a constant time.
static int64_t slack(int64_t length) { return std::max<int64_t>(32, length / 2); }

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

    struct Place {
        int64_t idx;
        bool isFound;  // otherwise the key belongs there
    };

    int64_t alloc = inlineEntries, length = 0;
    Entry* items = entries;  // in the order of the keys
    Entry entries[inlineEntries];

    PbDict() {}

    PbDict(const PbDict& src) : PbDict() {
        std::copy(src.begin(), src.end(), makeRoom(0, src.length));
        for (const Entry& entry : *this) entry.retain();
    }

    ~PbDict() {
        for (const Entry& entry : *this) entry.release();
        if (items != entries) pbMemFree(items);
    }

    Entry* begin() const { return items; }

    Entry* end() const { return items + length; }

    std::strong_ordering operator<=>(const PbDict& that) const {
        for (int64_t i = 0; i < std::min(length, that.length); ++i) {
            if (int64_t order = pbObjCompare(items[i].key, that.items[i].key)) return order <=> 0;
            if (int64_t order = pbObjCompare(items[i].val, that.items[i].val)) return order <=> 0;
        }
        return length <=> that.length;
    }

    New<PbString> toString() const {
        Ref<PbString> pbs = pbStringCreateFromCstr("{", 1);
        for (const Entry& entry : *this) {
            if (&entry != items) pbStringAppendCstr(&pbs, ", ", 2);
            pbStringAppend(&pbs, Ref(pbObjToString(entry.key)));
            pbStringAppendChar(&pbs, '=');
            pbStringAppend(&pbs, Ref(pbObjToString(entry.val)));
        }
        pbStringAppendChar(&pbs, '}');
        return pbs;
    }

    // compare tells the order of an entry's key and the one sought. Looks at the ends first, so that entries may be set
    // in order without a search.
    Place find(auto compare) const {
        if (length == 0) return {0, false};
        int64_t order = compare(items[0].key);
        if (order >= 0) return {0, order == 0};
        int64_t low = 0, high = length - 1;
        order = compare(items[high].key);
        if (order <= 0) return {order == 0 ? high : length, order == 0};
        while (high - low > 1) {
            int64_t mid = low + (high - low) / 2;
            order = compare(items[mid].key);
            if (order == 0) return {mid, true};
            (order < 0 ? low : high) = mid;
        }
        return {high, false};
    }

    Place findObj(PbObj* key) const {
        if (key->sort != pb::sortOf<PbString>()) return find([key](PbObj* other) { return pbObjCompare(other, key); });

        // Most keys are strings, which are compared in place.
        return find([key](PbObj* other) -> int64_t {
            if (other->sort != key->sort) return pbObjCompare(other, key);
            auto order = *static_cast<PbString*>(other) <=> *static_cast<PbString*>(key);
            return order < 0 ? -1 : order > 0;
        });
    }

    void resize(int64_t newAlloc) {
        Entry *old = items, *block = entries;
        if (newAlloc > inlineEntries) block = static_cast<Entry*>(pbMemAllocN(newAlloc, sizeof(Entry)));
        memcpy(block, old, size_t(length) * sizeof(Entry));
        if (old != entries) pbMemFree(old);
        items = block;
        alloc = std::max(newAlloc, inlineEntries);
        pb___ObjDbgSetAllocationSizeN(this, block == entries ? 0 : alloc, sizeof(Entry));
    }

    // Opens a gap of count entries, which the caller fills.
    Entry* makeRoom(int64_t at, int64_t count) {
        int64_t longer = length + count;
        if (longer > alloc) resize(longer + slack(longer));
        memmove(items + at + count, items + at, size_t(length - at) * sizeof(Entry));
        length = longer;
        return items + at;
    }

    void compact() {
        if (items != entries && alloc - length > 2 * slack(length)) resize(length);
    }
};

PB_DEFINE_TYPE(PbDict, pbDict, pb, PB_DICT);

static PbDict* pb___DictEmpty;

void pb___DictStartup() {
    static PbDict* const immortal = pb::makeImmortal(pb::make<PbDict>());
    pb___DictEmpty = immortal;
}

void pb___DictShutdown() { pb::drop(pb___DictEmpty); }

New<PbDict> pbDictCreate() { return New(pb___DictEmpty); }

New<PbDict> pbDictCreateFrom(PbDict* src) {
    PB_CHECK( src );
    return pb::make<PbDict>(*src);
}

New<PbDict> pbDictCreateWithKeysAndValues(PbVector* keysVector, PbVector* valuesVector) {
    PB_CHECK( keysVector );
    PB_CHECK( valuesVector );
    PB_CHECK( pbVectorLength( keysVector ) == pbVectorLength( valuesVector ) );
    Ref<PbDict> dict = pb::make<PbDict>();
    PbObj *const *keys = pbVectorBacking(keysVector), *const *values = pbVectorBacking(valuesVector);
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

static const Entry& entryAt(PbDict* dict, int64_t idx) {
    PB_CHECK( dict );
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < dict->length );
    return dict->items[idx];
}

New<PbObj> pbDictKeyAt(PbDict* dict, int64_t idx) { return New(pb::retain(entryAt(dict, idx).key)); }

New<PbObj> pbDictValueAt(PbDict* dict, int64_t idx) { return New(pb::retain(entryAt(dict, idx).val)); }

static New<PbVector> vectorOf(PbDict* dict, PbObj* Entry::*member) {
    PB_CHECK( dict );
    if (dict->length == 0) return pbVectorCreate();
    auto** objs = static_cast<PbObj**>(pbMemAllocN(dict->length, sizeof(PbObj*)));
    std::transform(dict->begin(), dict->end(), objs,
                   [member](const Entry& entry) { return pb::retain(entry.*member); });
    return pbVectorCreateFromObjsUse(objs, dict->length);
}

New<PbVector> pbDictKeysVector(PbDict* dict) { return vectorOf(dict, &Entry::key); }

New<PbVector> pbDictValuesVector(PbDict* dict) { return vectorOf(dict, &Entry::val); }

static void checkIndex(PbDict** dict, int64_t idx) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < (*dict)->length );
}

void pbDictSetValueAt(PbDict** dict, int64_t idx, PbObj* value) {
    checkIndex(dict, idx);
    PB_CHECK( value );
    Ref<PbObj> held = value;  // which may be *dict itself: then that is copied
    std::swap(*&held, PB_EDIT( dict ).items[idx].val);
}

void pbDictDelAt(PbDict** dict, int64_t idx) {
    checkIndex(dict, idx);
    if ((*dict)->length == 1) return pbDictClear(dict);
    PbDict& self = PB_EDIT( dict );
    Entry removed = self.items[idx];
    std::copy(self.begin() + idx + 1, self.end(), self.begin() + idx);
    --self.length;
    self.compact();
    removed.release();
}

// By key
static int64_t indexOf(PbDict::Place place) { return place.isFound ? place.idx : -1; }

static New<PbObj> valueOrNull(PbDict* dict, int64_t idx) { return idx < 0 ? nullptr : pbDictValueAt(dict, idx); }

static void delIfFound(PbDict** dict, int64_t idx) {
    if (idx >= 0) pbDictDelAt(dict, idx);
}

int64_t pbDictIndexOfObjKey(PbDict* dict, PbObj* key) {
    PB_CHECK( dict );
    PB_CHECK( key );
    return indexOf(dict->findObj(key));
}

int pbDictHasObjKey(PbDict* dict, PbObj* key) { return pbDictIndexOfObjKey(dict, key) >= 0; }

New<PbObj> pbDictObjKey(PbDict* dict, PbObj* key) { return valueOrNull(dict, pbDictIndexOfObjKey(dict, key)); }

void pbDictSetObjKey(PbDict** dict, PbObj* key, PbObj* value) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    PB_CHECK( key );
    PB_CHECK( value );
    Entry entry = {key, value};
    entry.retain();  // first, as either may be *dict itself: then that is copied
    PbDict& self = PB_EDIT( dict );
    auto [idx, isFound] = self.findObj(key);
    if (isFound) std::exchange(self.items[idx], entry).release();
    else *self.makeRoom(idx, 1) = entry;
}

void pbDictDelObjKey(PbDict** dict, PbObj* key) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    delIfFound(dict, pbDictIndexOfObjKey(*dict, key));
}

// The functions of keys given as something else: the object that they make, then the parameters.
#define KEY(Kind, obj, ...)                                                                                         \
    New<PbObj> pbDict##Kind(PbDict* dict __VA_OPT__(, ) __VA_ARGS__) { return pbDictObjKey(dict, obj); }            \
    int pbDictHas##Kind(PbDict* dict __VA_OPT__(, ) __VA_ARGS__) { return pbDictHasObjKey(dict, obj); }             \
    int64_t pbDictIndexOf##Kind(PbDict* dict __VA_OPT__(, ) __VA_ARGS__) { return pbDictIndexOfObjKey(dict, obj); } \
    void pbDictSet##Kind(PbDict** dict __VA_OPT__(, ) __VA_ARGS__, PbObj* value) {                                  \
        pbDictSetObjKey(dict, obj, value);                                                                          \
    }                                                                                                               \
    void pbDictDel##Kind(PbDict** dict __VA_OPT__(, ) __VA_ARGS__) { pbDictDelObjKey(dict, obj); }
KEY(NullKey, pbBoxedNullObj(Ref(pbBoxedNullCreate())))
KEY(BoolKey, pbBoxedBoolObj(Ref(pbBoxedBoolCreate(key))), int key)
KEY(IntKey, pbBoxedIntObj(Ref(pbBoxedIntCreate(key))), int64_t key)
KEY(RealKey, pbBoxedRealObj(Ref(pbBoxedRealCreate(key))), double key)
KEY(SortKey, pbSortObj(key), PbSort* key)
KEY(IdentifierKey, pbIdentifierObj(key), PbIdentifier* key)
KEY(StringKey, pbStringObj(key), PbString* key)

// Texts of C are looked up as they are, without a string: in the order of the strings that they would make.
static int64_t compareText(PbObj* key, std::span<const uint32_t> text) {
    if (key->sort != &pb___sort_PB_STRING) return pbSortCompare(pbObjSort(key), pbStringSort());
    auto chs = pb::chars(reinterpret_cast<PbString*>(key));
    auto wide = [](const uint32_t* chs) { return reinterpret_cast<const wchar_t*>(chs); };
    int order = wmemcmp(wide(chs.data()), wide(text.data()), std::min(chs.size(), text.size()));
    return order ? order : std::ssize(chs) - std::ssize(text);
}

static int64_t indexOfText(PbDict* dict, const pb::TextArgument& text) {
    PB_CHECK( dict );
    return indexOf(dict->find([&text](PbObj* key) { return compareText(key, text); }));
}

#define TEXT_KEY(Kind, Char, create)                                                     \
    int64_t pbDictIndexOf##Kind(PbDict* dict, const Char* key, int64_t length) {         \
        return indexOfText(dict, {key, length});                                         \
    }                                                                                    \
    int pbDictHas##Kind(PbDict* dict, const Char* key, int64_t length) {                 \
        return indexOfText(dict, {key, length}) >= 0;                                    \
    }                                                                                    \
    New<PbObj> pbDict##Kind(PbDict* dict, const Char* key, int64_t length) {             \
        return valueOrNull(dict, indexOfText(dict, {key, length}));                      \
    }                                                                                    \
    void pbDictSet##Kind(PbDict** dict, const Char* key, int64_t length, PbObj* value) { \
        pbDictSetStringKey(dict, Ref(create(key, length)), value);                       \
    }                                                                                    \
    void pbDictDel##Kind(PbDict** dict, const Char* key, int64_t length) {               \
        PB_CHECK( dict );                                                                \
        PB_CHECK( *dict );                                                               \
        delIfFound(dict, indexOfText(*dict, {key, length}));                             \
    }
TEXT_KEY(StringKeyCstr, char, pbStringCreateFromCstr)
TEXT_KEY(StringKeyWcstr, wchar_t, pbStringCreateFromWcstr)

void pbDictDelValue(PbDict** dict, PbObj* value, int compare) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    PB_CHECK( value );
    if ((*dict)->length == 0) return;
    Ref<PbObj> held = value;
    PbDict& self = PB_EDIT( dict );
    Entry* kept = self.begin();
    for (Entry entry : self) {
        if (entry.val == value || (compare && pbObjCompare(entry.val, value) == 0)) entry.release();
        else *kept++ = entry;
    }
    self.length = kept - self.begin();
    self.compact();
    if (self.length == 0) pbDictClear(dict);
}

void pbDictClear(PbDict** dict) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    pb::release(std::exchange(*dict, pb___DictEmpty));
}

void pb___DictClear(PbDict** dict) {
    PB_CHECK( dict );
    PB_CHECK( *dict );
    if ((*dict)->retainCount > 1) return pbDictClear(dict);
    for (const Entry& entry : **dict) entry.release();
    (*dict)->length = 0;
}

// Sets of keys. Of two that are one object, src is held, so that *dest is copied before it changes.
void pbDictInclude(PbDict** dest, PbDict* src, int replace) {
    PB_CHECK( dest );
    PB_CHECK( *dest );
    PB_CHECK( src );
    Ref<PbDict> held = src;
    for (const Entry& entry : *src)
        if (replace || !pbDictHasObjKey(*dest, entry.key)) pbDictSetObjKey(dest, entry.key, entry.val);
}

void pbDictExclude(PbDict** dest, PbDict* src) {
    PB_CHECK( dest );
    PB_CHECK( *dest );
    PB_CHECK( src );
    if (src == *dest) return pbDictClear(dest);
    for (const Entry& entry : *src) pbDictDelObjKey(dest, entry.key);
}

void pbDictIntersect(PbDict** dest, PbDict* src, int take) {
    PB_CHECK( dest );
    PB_CHECK( *dest );
    PB_CHECK( src );
    if (src == *dest || (*dest)->length == 0) return;
    if (src->length == 0) return pbDictClear(dest);
    Ref<PbDict> common = pb::make<PbDict>();
    for (const Entry& entry : **dest) {
        int64_t idx = pbDictIndexOfObjKey(src, entry.key);
        if (idx >= 0) pbDictSetObjKey(&common, entry.key, take ? src->items[idx].val : entry.val);
    }
    std::swap(*dest, *&common);
}

int pbDictDisjoint(PbDict* dictA, PbDict* dictB) {
    PB_CHECK( dictA );
    PB_CHECK( dictB );
    if (dictB->length < dictA->length) std::swap(dictA, dictB);
    return std::none_of(dictA->begin(), dictA->end(),
                        [dictB](Entry entry) { return pbDictHasObjKey(dictB, entry.key); });
}
