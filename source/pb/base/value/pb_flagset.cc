/*
 * Keeps a map from names to flags for parsing, and an array from bit positions to names for
 * generating. pbFlagsetSetFlag and pbFlagsetDelFlag are the only places that change them, and the
 * Cstr and Wcstr variants lead there after making a string. Text is parsed part by part, and the
 * flags of the parts are joined with OR. The result 0 can mean "unknown name" because no name may
 * have the flag 0.
 */
#include "pb/base/value/pb_flagset.h"
#include <array>
#include <map>
#include "pb/base/store/pb_store_reading.h"
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"
#include "pb/sys/pb_int.h"

struct PbFlagset : pb::Object<PbFlagset, pb___sort_PB_FLAGSET> {
    std::map<Ref<PbString>, int64_t> names;
    // Indexed by bit position, not by flag: the name of the flag 8 is in bits[3]. Null marks a bit
    // without a name.
    std::array<Ref<PbString>, PB_INT_BITS> bits;  // the name that each bit generates
};

PB_DEFINE_TYPE(PbFlagset, pbFlagset, pb, PB_FLAGSET);

New<PbFlagset> pbFlagsetCreate() { return pb::make<PbFlagset>(); }

New<PbFlagset> pbFlagsetCreateFrom(PbFlagset* source) {
    PB_CHECK( source );
    return pb::make<PbFlagset>(*source);
}

int64_t pbFlagsetFlag(PbFlagset* fs, PbString* name) {
    PB_CHECK( fs );
    PB_CHECK( name );
    auto found = fs->names.find(name);
    return found == fs->names.end() ? 0 : found->second;
}

int pbFlagsetHasFlag(PbFlagset* fs, PbString* name) { return pbFlagsetFlag(fs, name) != 0; }

void pbFlagsetSetFlag(Ref<PbFlagset>* fs, PbString* name, int64_t value) {
    PB_CHECK( name );
    PB_CHECK( pbNameUpperCaseOk( name, PB_TRUE ) );
    // The highest and the lowest set bit are the same only if there is just one: 8 has 3 and 3,
    // but 6 has 2 and 1 and is refused. Zero is ruled out first, as it has no set bit to look for.
    PB_CHECK( value && pbIntBitHighest( value ) == pbIntBitLowest( value ) );
    PbFlagset& set = PB_EDIT( fs );
    set.names[name] = value;
    set.bits[pbIntBitLowest(value)] = name;
}

void pbFlagsetDelFlag(Ref<PbFlagset>* fs, PbString* name) {
    PB_CHECK( fs );
    PB_CHECK( name );
    PB_CHECK( pbNameUpperCaseOk( name, PB_TRUE ) );
    int64_t value = pbFlagsetFlag(*fs, name);
    // Leaves before PB_EDIT, so that an unknown name causes no copy of a shared table.
    if (!value) return;
    PbFlagset& set = PB_EDIT( fs );
    set.names.erase(name);
    set.bits[pbIntBitLowest(value)] = nullptr;
}

New<PbVector> pbFlagsetFlagsVector(PbFlagset* fs) {
    PB_CHECK( fs );
    Ref<PbVector> vec = pbVectorCreate();
    for (auto& [name, value] : fs->names) pbVectorAppendString(&vec, name);
    return vec;
}

New<PbString> pbFlagsetGenerate(PbFlagset* fs, int64_t flags) {
    PB_CHECK( fs );
    Ref<PbString> text = pbStringCreate();
    for (int64_t bit = 0; bit < PB_INT_BITS; ++bit) {
        // Going up from bit 0 fixes the order of the names: 5 gives the name of bit 0, then that
        // of bit 2. With no bit set, the text stays empty.
        if (!pbIntBitIsSet(flags, bit)) continue;
        PbString* name = fs->bits[bit];
        PB_CHECK( name );
        pbStringDelimitedAppendCharDelimiter(&text, name, '|');
    }
    return text;
}

// Turns one trimmed part into flags. A part that reads as a number may stand for several flags at
// once; any other is looked up as a name.
static int64_t parsePart(PbFlagset* fs, PbString* part) {
    int64_t known = 0;
    for (int64_t bit = 0; bit < PB_INT_BITS; ++bit)
        if (fs->bits[bit]) known = pbIntBitSet(known, bit);

    int64_t number;
    bool isNumber = pb::isInt(part, -1, &number);
    // With names for 1 and 2 only, known is 3: "5" gives 1 and is reported as unknown, while "-1"
    // gives 3 without a report. An empty part gives 0, also without one.
    int64_t flags = isNumber ? number & known : pbFlagsetFlag(fs, part);
    // A negative number, such as -1 for all flags, has the bits without a name, too.
    bool isUnknown = isNumber ? number > 0 && flags != number : !flags && pbStringLength(part) > 0;
    // Only reports the part; the flags found in it still count.
    if (isUnknown) pb___StoreReadingExplain((pb::text(part) + " is unknown").c_str());
    return flags;
}

int64_t pbFlagsetParse(PbFlagset* fs, PbString* pbs) {
    PB_CHECK( fs );
    PB_CHECK( pbs );
    int64_t flags = 0;
    for (Ref<PbString> part : pb::elements<PbString>(pbStringSplitChar(pbs, '|', -1))) {
        pbStringTrim(&part);
        // OR makes the order of the parts and repeated names irrelevant.
        flags |= parsePart(fs, part);
    }
    return flags;
}

int64_t pbFlagsetFlagCstr(PbFlagset* fs, const char* name, int64_t length) {
    return pbFlagsetFlag(fs, Ref(pbStringCreateFromCstr(name, length)));
}

int64_t pbFlagsetFlagWcstr(PbFlagset* fs, const wchar_t* name, int64_t length) {
    return pbFlagsetFlag(fs, Ref(pbStringCreateFromWcstr(name, length)));
}

int pbFlagsetHasFlagCstr(PbFlagset* fs, const char* name, int64_t length) {
    return pbFlagsetHasFlag(fs, Ref(pbStringCreateFromCstr(name, length)));
}

int pbFlagsetHasFlagWcstr(PbFlagset* fs, const wchar_t* name, int64_t length) {
    return pbFlagsetHasFlag(fs, Ref(pbStringCreateFromWcstr(name, length)));
}

void pbFlagsetSetFlagCstr(Ref<PbFlagset>* fs, const char* name, int64_t length, int64_t value) {
    // The temporary Ref lives until the call is over; after that the table's own references keep
    // the string.
    pbFlagsetSetFlag(fs, Ref(pbStringCreateFromCstr(name, length)), value);
}

void pbFlagsetSetFlagWcstr(Ref<PbFlagset>* fs, const wchar_t* name, int64_t length, int64_t value) {
    pbFlagsetSetFlag(fs, Ref(pbStringCreateFromWcstr(name, length)), value);
}

void pbFlagsetDelFlagCstr(Ref<PbFlagset>* fs, const char* name, int64_t length) {
    pbFlagsetDelFlag(fs, Ref(pbStringCreateFromCstr(name, length)));
}

// The name must be UPPER_CASE even if the table lacks it, since pbFlagsetDelFlag checks the form
// before it looks the name up.
void pbFlagsetDelFlagWcstr(Ref<PbFlagset>* fs, const wchar_t* name, int64_t length) {
    pbFlagsetDelFlag(fs, Ref(pbStringCreateFromWcstr(name, length)));
}
