/*
 * Keeps the names of a set of numbers in five dictionaries: three lead from a number to its texts,
 * two from a name back to the number. startup() builds them from constant rows, and shutdown()
 * drops them. Queries only read in between.
 */
#include "pb/unicode/pb_unicode_names.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_boxed.h"
#include "pb/base/value/pb_dict.h"

namespace pb::unicode {
void NameTable::startup(std::span<const ValueName> rows) {
    for (PbDict** dict : {&symNames, &names, &descriptions, &values, &valuesCaseFold}) *dict = pbDictCreate().obj;
    for (const ValueName& row : rows) {
        pbDictSetIntKey(pb::refOf(symNames), row.value, pbStringObj(Ref(pb::string(row.symName))));
        if (row.description)
            pbDictSetIntKey(pb::refOf(descriptions), row.value, pbStringObj(Ref(pb::string(row.description))));
        // A row without a name adds nothing to the last three dictionaries, so valueOf() can't
        // find its number.
        if (!row.name) continue;
        Ref<PbString> name = pb::string(row.name);
        // Folding gets its own reference, because the unfolded name is still needed as a key
        // below.
        Ref<PbString> nameCaseFold = name;
        Ref<PbBoxedInt> value = pbBoxedIntCreate(row.value);
        pbStringToCaseFold(&nameCaseFold);
        pbDictSetIntKey(pb::refOf(names), row.value, pbStringObj(name));
        pbDictSetStringKey(pb::refOf(values), name, pbBoxedIntObj(value));
        pbDictSetStringKey(pb::refOf(valuesCaseFold), nameCaseFold, pbBoxedIntObj(value));
    }
}

void NameTable::shutdown() {
    for (PbDict** dict : {&symNames, &names, &descriptions, &values, &valuesCaseFold}) pb::drop(*dict);
}

static New<PbString> textOf(PbDict* dict, int64_t value) {
    Ref<PbObj> found = pbDictIntKey(dict, value);
    // With no entry for the number the result is null, which pbUnicodeCccvDescription tests for.
    return Ref(pbStringFrom(found));
}

New<PbString> NameTable::symName(int64_t value) const { return textOf(symNames, value); }

New<PbString> NameTable::name(int64_t value) const { return textOf(names, value); }

New<PbString> NameTable::description(int64_t value) const { return textOf(descriptions, value); }

static int64_t find(PbDict* dict, PbString* name) {
    Ref<PbObj> found = pbDictStringKey(dict, name);
    // -1 can mean "not found" as long as no row has a negative value.
    return found ? pbBoxedIntValue(pbBoxedIntFrom(found)) : -1;
}

int64_t NameTable::valueOf(PbString* name) const { return find(values, name); }

int64_t NameTable::valueOfCaseFold(PbString* name) const {
    // The caller's string keeps its case; only this local reference is folded, to match the folded
    // keys.
    Ref<PbString> nameCaseFold = name;
    pbStringToCaseFold(&nameCaseFold);
    return find(valuesCaseFold, nameCaseFold);
}
}  // namespace pb::unicode
