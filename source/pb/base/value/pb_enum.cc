/*
 * Keeps names and numbers in two maps, one for each direction, so that both parsing and generating
 * a text are map lookups. Every change goes through pbEnumSetEnumerant or pbEnumDelEnumerant,
 * which update both maps together; the Cstr and Wcstr variants make a string and call the PbString
 * function. The result -1 can mean "no value" because negative values are refused on entry.
 */
#include "pb/base/value/pb_enum.h"
#include <map>
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"

// The maps can differ in size: after A = 1 and then B = 1, names has both, while values has only 1
// with B.
struct PbEnum : pb::Object<PbEnum, pb___sort_PB_ENUM> {
    std::map<Ref<PbString>, int64_t> names;
    std::map<int64_t, Ref<PbString>> values;  // the name that each value generates
};

PB_DEFINE_TYPE(PbEnum, pbEnum, pb, PB_ENUM);

New<PbEnum> pbEnumCreate() { return pb::make<PbEnum>(); }

New<PbEnum> pbEnumCreateFrom(PbEnum* source) {
    PB_CHECK( source );
    return pb::make<PbEnum>(*source);
}

int64_t pbEnumEnumerant(PbEnum* en, PbString* name) {
    PB_CHECK( en );
    PB_CHECK( name );
    auto found = en->names.find(name);
    return found == en->names.end() ? -1 : found->second;
}

int pbEnumHasEnumerant(PbEnum* en, PbString* name) { return pbEnumEnumerant(en, name) != -1; }

void pbEnumSetEnumerant(Ref<PbEnum>* en, PbString* name, int64_t value) {
    PB_CHECK( value >= 0 );
    // If A moves from 1 to 2, the value 1 would go on generating A without this. The call also
    // checks en and the form of the name.
    pbEnumDelEnumerant(en, name);
    // Taken only now, since the deletion may itself have replaced *en by a copy.
    PbEnum& table = PB_EDIT( en );
    table.names[name] = value;
    table.values[value] = name;
}

void pbEnumDelEnumerant(Ref<PbEnum>* en, PbString* name) {
    PB_CHECK( en );
    PB_CHECK( name );
    PB_CHECK( pbNameUpperCaseOk( name, PB_TRUE ) );
    int64_t value = pbEnumEnumerant(*en, name);
    // Leaves before PB_EDIT, so that an unknown name causes no copy of a shared table.
    if (value == -1) return;
    PbEnum& table = PB_EDIT( en );
    table.names.erase(name);
    table.values.erase(value);
}

New<PbVector> pbEnumEnumerantsVector(PbEnum* en) {
    PB_CHECK( en );
    Ref<PbVector> vec = pbVectorCreate();
    for (auto& [name, value] : en->names) pbVectorAppendString(&vec, name);
    return vec;
}

New<PbString> pbEnumGenerate(PbEnum* en, int64_t value) {
    PB_CHECK( en );
    auto found = en->values.find(value);
    return found == en->values.end() ? Ref<PbString>() : found->second;
}

int64_t pbEnumParse(PbEnum* en, PbString* pbs) {
    PB_CHECK( en );
    PB_CHECK( pbs );
    Ref<PbString> text = pbs;
    pbStringTrim(&text);
    int64_t value = pbEnumEnumerant(en, text);
    if (value != -1) return value;
    // A number counts only if its value has a name: with just 4 and 6 in the table, "6" gives 6
    // and "5" gives -1.
    return pb::isInt(text, -1, &value) && en->values.contains(value) ? value : -1;
}

int64_t pbEnumEnumerantCstr(PbEnum* en, const char* name, int64_t length) {
    return pbEnumEnumerant(en, Ref(pbStringCreateFromCstr(name, length)));
}

int64_t pbEnumEnumerantWcstr(PbEnum* en, const wchar_t* name, int64_t length) {
    return pbEnumEnumerant(en, Ref(pbStringCreateFromWcstr(name, length)));
}

int pbEnumHasEnumerantCstr(PbEnum* en, const char* name, int64_t length) {
    return pbEnumHasEnumerant(en, Ref(pbStringCreateFromCstr(name, length)));
}

int pbEnumHasEnumerantWcstr(PbEnum* en, const wchar_t* name, int64_t length) {
    return pbEnumHasEnumerant(en, Ref(pbStringCreateFromWcstr(name, length)));
}

void pbEnumSetEnumerantCstr(Ref<PbEnum>* en, const char* name, int64_t length, int64_t value) {
    // The temporary Ref lives until the call is over; after that the table's own references keep
    // the string.
    pbEnumSetEnumerant(en, Ref(pbStringCreateFromCstr(name, length)), value);
}

void pbEnumSetEnumerantWcstr(Ref<PbEnum>* en, const wchar_t* name, int64_t length, int64_t value) {
    pbEnumSetEnumerant(en, Ref(pbStringCreateFromWcstr(name, length)), value);
}

void pbEnumDelEnumerantCstr(Ref<PbEnum>* en, const char* name, int64_t length) {
    pbEnumDelEnumerant(en, Ref(pbStringCreateFromCstr(name, length)));
}

void pbEnumDelEnumerantWcstr(Ref<PbEnum>* en, const wchar_t* name, int64_t length) {
    pbEnumDelEnumerant(en, Ref(pbStringCreateFromWcstr(name, length)));
}
