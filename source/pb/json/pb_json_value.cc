/*
 * Implements JSON values as records with a type, a text, a parsed number and a list of members.
 * Null, false and true are shared objects made at startup, so no value may be created before that;
 * other values start as a fresh object on which the matching setter runs. Changes go through an
 * edit that puts a copy into the caller's reference if others hold the value. Members may be plain
 * scalars, and reading one makes a value of it on demand.
 */
#include "pb/json/pb_json_value.h"
#include "pb/base/store/pb_store_members.h"
#include "pb/base/text/pb_format.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_enum.h"
#include "pb/base/value/pb_vector.h"
#include "pb/json/pb_json_members.h"
#include "pb/json/pb_json_syntax.h"
#include "pb/sys/pb_real.h"

using pb::JsonMember;
using pb::JsonScalar;

// The order of the types carries meaning: code elsewhere tests for "up to TRUE" and "from OBJECT
// on", and the first three serve as indexes of the shared values.
PB_DEFINE_ENUM(pb, JsonType, tp, PB_JSON_TYPE_OK( tp ), PB_NAME(PB_JSON_TYPE_NULL), PB_NAME(PB_JSON_TYPE_FALSE),
               PB_NAME(PB_JSON_TYPE_TRUE), PB_NAME(PB_JSON_TYPE_NUMBER), PB_NAME(PB_JSON_TYPE_STRING),
               PB_NAME(PB_JSON_TYPE_OBJECT), PB_NAME(PB_JSON_TYPE_ARRAY));

PB_DEFINE_TYPE(PbJsonValue, pbJsonValue, pb, PB_JSON_VALUE);

// The number is parsed from the new text, so the assignment must come first. The integer is tried
// before the real because pb::jsonNumber sets both flags for an integer and the two share their
// memory. "7" fills valueInt, "2.5" fills valueReal, and "1e3" leaves 0 and is known by its text
// only.
void PbJsonValue::become(JsonScalar scalar) {
    JsonScalar::operator=(std::move(scalar));
    members.clear();
    valueInt = 0;
    if (valueIsInt) pb::readInt(text, &valueInt, 10);
    else if (valueIsReal) pb::readReal(text, &valueReal, 10);
}

// The shared values null, false and true, indexed by their types.
static PbJsonValue* const* sharedValues;

// The order in the array must follow the type numbers. The array is static, so a second startup
// finds the same three objects again.
void pb___JsonValueStartup() {
    auto share = [](int64_t type) { return pb::makeImmortal(pb::make<PbJsonValue>(JsonScalar(type))); };
    static PbJsonValue* const immortal[] = {share(PB_JSON_TYPE_NULL), share(PB_JSON_TYPE_FALSE),
                                            share(PB_JSON_TYPE_TRUE)};
    sharedValues = immortal;
}

// Only the pointer is cleared; the immortal objects remain.
void pb___JsonValueShutdown() { sharedValues = nullptr; }

// A number with an exponent is neither an integer nor a real. Nor is an integer that is too large for int64_t, because
// a double would round it.
JsonScalar pb::jsonNumber(std::string_view number) {
    JsonScalar scalar(PB_JSON_TYPE_NUMBER, Text(number));
    if (number.find_first_of("eE") != number.npos) return scalar;
    bool hasPoint = number.find('.') != number.npos;
    int64_t i;
    // The parsed number is thrown away, as only its fit into int64_t matters here. "12" sets both
    // flags and "1.5" only valueIsReal, while 9223372036854775808 is one too large and sets
    // neither.
    scalar.valueIsInt = !hasPoint && readInt(number, &i, 10);
    scalar.valueIsReal = hasPoint || scalar.valueIsInt;
    return scalar;
}

// The member itself is not changed, so asking twice for a plain number or string gives two
// separate objects.
New<PbJsonValue> pb::valueOf(const JsonMember& member) {
    if (member.nested) return member.nested;
    const JsonScalar& scalar = member.value;
    // A null, false or true with a location needs an object of its own, because the shared one has
    // no place to carry it.
    if (scalar.type <= PB_JSON_TYPE_TRUE && !scalar.place.location) return New(sharedValues[scalar.type]);
    return make<PbJsonValue>(scalar);
}

// Making values.
New<PbJsonValue> pbJsonValueCreateNull() { return New(sharedValues[PB_JSON_TYPE_NULL]); }

New<PbJsonValue> pbJsonValueCreateFalse() { return New(sharedValues[PB_JSON_TYPE_FALSE]); }

New<PbJsonValue> pbJsonValueCreateTrue() { return New(sharedValues[PB_JSON_TYPE_TRUE]); }

// Any b other than 0 means true.
New<PbJsonValue> pbJsonValueCreateBool(int b) { return b ? pbJsonValueCreateTrue() : pbJsonValueCreateFalse(); }

// Starts with a new null value. Nobody else holds it, so the setter can change it without a copy,
// and the checks of the setter apply to creation as well.
static New<PbJsonValue> createWith(auto set, auto... content) {
    Ref<PbJsonValue> val = pb::make<PbJsonValue>();
    set(&val, content...);
    return val;
}

New<PbJsonValue> pbJsonValueCreateNumber(PbString* jsonNumber) { return createWith(pbJsonValueSetNumber, jsonNumber); }

New<PbJsonValue> pbJsonValueCreateInt(int64_t i) { return createWith(pbJsonValueSetInt, i); }

New<PbJsonValue> pbJsonValueCreateReal(double r) { return createWith(pbJsonValueSetReal, r); }

New<PbJsonValue> pbJsonValueCreateString(PbString* jsonString) { return createWith(pbJsonValueSetString, jsonString); }

New<PbJsonValue> pbJsonValueCreateObject() { return createWith(pbJsonValueSetObject); }

New<PbJsonValue> pbJsonValueCreateArray() { return createWith(pbJsonValueSetArray); }

// Makes a new object in every case, even from a shared null, false or true.
New<PbJsonValue> pbJsonValueCreateFrom(PbJsonValue* source) {
    PB_CHECK( source );
    return pb::make<PbJsonValue>(*source);
}

// Exchanges the reference instead of editing the record, so a value that others hold needs no
// copy. The old value is released at the end, when the caller's reference already points to the
// new one.
static void setShared(Ref<PbJsonValue>* val, New<PbJsonValue> shared) {
    Ref<PbJsonValue> value = shared;
    PB_CHECK( val );
    PB_CHECK( *val );
    std::swap(value, *val);
}

void pbJsonValueSetNull(Ref<PbJsonValue>* val) { setShared(val, pbJsonValueCreateNull()); }

void pbJsonValueSetFalse(Ref<PbJsonValue>* val) { setShared(val, pbJsonValueCreateFalse()); }

void pbJsonValueSetTrue(Ref<PbJsonValue>* val) { setShared(val, pbJsonValueCreateTrue()); }

void pbJsonValueSetBool(Ref<PbJsonValue>* val, int b) { setShared(val, pbJsonValueCreateBool(b)); }

// Keeps the location of the old value. It must be moved into the scalar first, since become
// replaces the place along with everything else.
static void set(Ref<PbJsonValue>* val, JsonScalar scalar) {
    PbJsonValue& edited = PB_EDIT( val );
    scalar.place = std::move(edited.place);
    edited.become(std::move(scalar));
}

void pbJsonValueSetNumber(Ref<PbJsonValue>* val, PbString* jsonNumber) {
    PB_CHECK( pbJsonValidateNumber( jsonNumber ) );
    set(val, pb::jsonNumber(pb::text(jsonNumber)));
}

void pbJsonValueSetInt(Ref<PbJsonValue>* val, int64_t i) {
    JsonScalar number(PB_JSON_TYPE_NUMBER, pb::Text(std::to_string(i)));
    number.valueIsInt = true;
    set(val, std::move(number));
}

// JSON has no notation for NaN or infinity, so both are refused. Setting the scalar first parses
// the shortened text into valueReal, and the last line then puts the exact number in its place.
// That direct write is allowed because the edit has left this reference as the only holder.
void pbJsonValueSetReal(Ref<PbJsonValue>* val, double r) {
    PB_CHECK( !pbRealIsNan( r ) );
    PB_CHECK( pbRealIsFinite( r ) );
    JsonScalar number(PB_JSON_TYPE_NUMBER, pb::Text(Ref(pbFormatEncodeReal(r, 10, 1, -1, 0))));
    number.valueIsReal = true;
    set(val, std::move(number));
    (*val)->valueReal = r;  // the text has fewer digits
}

// The text is kept without quotes and escapes, which the encoder adds.
void pbJsonValueSetString(Ref<PbJsonValue>* val, PbString* jsonString) {
    PB_CHECK( pbJsonValidateString( jsonString ) );
    set(val, JsonScalar(PB_JSON_TYPE_STRING, pb::Text(jsonString)));
}

// Also empties a value that is an object already, since become drops the members. The same holds
// for arrays below.
void pbJsonValueSetObject(Ref<PbJsonValue>* val) { set(val, JsonScalar(PB_JSON_TYPE_OBJECT)); }

void pbJsonValueSetArray(Ref<PbJsonValue>* val) { set(val, JsonScalar(PB_JSON_TYPE_ARRAY)); }

// Reading them.
int64_t pbJsonValueType(PbJsonValue* val) {
    PB_CHECK( val );
    return val->type;
}

// This test and those that follow leave the check for a null pointer to pbJsonValueType.
int pbJsonValueIsNull(PbJsonValue* val) { return pbJsonValueType(val) == PB_JSON_TYPE_NULL; }

int pbJsonValueIsFalse(PbJsonValue* val) { return pbJsonValueType(val) == PB_JSON_TYPE_FALSE; }

int pbJsonValueIsTrue(PbJsonValue* val) { return pbJsonValueType(val) == PB_JSON_TYPE_TRUE; }

int pbJsonValueIsBool(PbJsonValue* val) { return pbJsonValueIsFalse(val) || pbJsonValueIsTrue(val); }

int pbJsonValueIsNumber(PbJsonValue* val) { return pbJsonValueType(val) == PB_JSON_TYPE_NUMBER; }

int pbJsonValueIsString(PbJsonValue* val) { return pbJsonValueType(val) == PB_JSON_TYPE_STRING; }

int pbJsonValueIsObject(PbJsonValue* val) { return pbJsonValueType(val) == PB_JSON_TYPE_OBJECT; }

int pbJsonValueIsArray(PbJsonValue* val) { return pbJsonValueType(val) == PB_JSON_TYPE_ARRAY; }

int pbJsonValueBool(PbJsonValue* val) {
    PB_CHECK( val );
    PB_CHECK( val->type == PB_JSON_TYPE_FALSE || val->type == PB_JSON_TYPE_TRUE );
    return val->type == PB_JSON_TYPE_TRUE;
}

// Returns the text and not a number, so it works for each JSON number, including those with an
// exponent or too many digits for int64_t.
New<PbString> pbJsonValueNumber(PbJsonValue* val) {
    PB_CHECK( val );
    PB_CHECK( val->type == PB_JSON_TYPE_NUMBER );
    return pb::string(val->text);
}

// May be asked of any type; a value that is no number has both flags false. The same goes for
// pbJsonValueIsReal.
int pbJsonValueIsInt(PbJsonValue* val) {
    PB_CHECK( val );
    return val->valueIsInt;
}

int pbJsonValueIsReal(PbJsonValue* val) {
    PB_CHECK( val );
    return val->valueIsReal;
}

// Ends the process for a number without the integer flag, so callers ask pbJsonValueIsInt first.
int64_t pbJsonValueInt(PbJsonValue* val) {
    PB_CHECK( val );
    PB_CHECK( val->valueIsInt );
    return val->valueInt;
}

double pbJsonValueReal(PbJsonValue* val) {
    PB_CHECK( val );
    PB_CHECK( val->valueIsReal );
    // With the integer flag set, the union holds valueInt, and reading valueReal would give a
    // meaningless number. Beyond 2^53 the conversion may round.
    return val->valueIsInt ? double(val->valueInt) : val->valueReal;
}

New<PbString> pbJsonValueString(PbJsonValue* val) {
    PB_CHECK( val );
    PB_CHECK( val->type == PB_JSON_TYPE_STRING );
    return pb::string(val->text);
}

// Objects. A new member is made before the edit: if it is the object itself, the change must go to a copy.
static void checkObject(PbJsonValue* val) {
    PB_CHECK( val );
    PB_CHECK( val->type == PB_JSON_TYPE_OBJECT );
}

// All checks come before the edit, so no copy is made of a value of the wrong type. The result is
// held by the caller's reference alone and may be changed freely.
static PbJsonValue& editObject(Ref<PbJsonValue>* val) {
    PB_CHECK( val );
    PB_CHECK( *val );
    PB_CHECK( (*val)->type == PB_JSON_TYPE_OBJECT );
    return pb::edit(val);
}

// Valid are 0 up to one less than the number of members, so an empty container has no valid index.
static void checkIndex(PbJsonValue* val, int64_t idx) {
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx < int64_t(val->members.size()) );
}

// Gives write access to the record, so whoever changes the member must have obtained the value
// from editObject or editArray.
static JsonMember& memberAt(PbJsonValue* val, int64_t idx) {
    checkIndex(val, idx);
    return val->members[size_t(idx)];
}

// The new member comes without a name, so it takes over the one at this position before it
// replaces the old member. Otherwise the assignment would wipe out the name.
static void setMemberAt(PbJsonValue& val, int64_t idx, JsonMember member) {
    JsonMember& old = memberAt(&val, idx);
    member.address = std::move(old.address);
    old = std::move(member);
}

// Gives null if there is no such member. The pointer leads into the list of the value and holds
// only as long as that list is not changed.
static const JsonMember* memberOf(PbJsonValue* val, PbString* memberName) {
    checkObject(val);
    PB_CHECK( pbJsonValidateString( memberName ) );
    return val->members.find(pb::text(memberName));
}

int64_t pbJsonValueObjectMembersLength(PbJsonValue* val) {
    checkObject(val);
    return int64_t(val->members.size());
}

New<PbString> pbJsonValueObjectMemberNameAt(PbJsonValue* val, int64_t idx) {
    checkObject(val);
    return pb::string(memberAt(val, idx).address);
}

New<PbJsonValue> pbJsonValueObjectMemberValueAt(PbJsonValue* val, int64_t idx) {
    checkObject(val);
    return pb::valueOf(memberAt(val, idx));
}

// A null pointer means that the name is absent; a member whose value is JSON null gives a value of
// type NULL.
New<PbJsonValue> pbJsonValueObjectMember(PbJsonValue* val, PbString* memberName) {
    const JsonMember* member = memberOf(val, memberName);
    return member ? pb::valueOf(*member) : nullptr;
}

int pbJsonValueObjectHasMember(PbJsonValue* val, PbString* memberName) { return memberOf(val, memberName) != nullptr; }

void pbJsonValueObjectSetMember(Ref<PbJsonValue>* val, PbString* memberName, PbJsonValue* memberValue) {
    PB_CHECK( pbJsonValidateString( memberName ) );
    PB_CHECK( memberValue );
    JsonMember member(memberValue);
    editObject(val).members.set(pb::text(memberName), std::move(member));
}

// The index is checked after the edit, in memberAt, and a wrong one ends the process.
void pbJsonValueObjectSetMemberValueAt(Ref<PbJsonValue>* val, int64_t idx, PbJsonValue* memberValue) {
    PB_CHECK( memberValue );
    JsonMember member(memberValue);
    setMemberAt(editObject(val), idx, std::move(member));
}

void pbJsonValueObjectDelMember(Ref<PbJsonValue>* val, PbString* memberName) {
    PB_CHECK( pbJsonValidateString( memberName ) );
    // The conversion to string_view selects removal by name; the list can also remove by index, as
    // pbJsonValueArrayDelAt does.
    editObject(val).members.remove(std::string_view(pb::text(memberName)));
}

// The dictionary is a snapshot: later changes to it do not reach the object. Each plain scalar is
// turned into a value for it.
New<PbDict> pbJsonValueObjectMembersDict(PbJsonValue* val) {
    checkObject(val);
    Ref<PbDict> dict = pbDictCreate();
    for (const JsonMember& member : val->members)
        pbDictSetStringKey(&dict, Ref(pb::string(member.address)), Ref(pb::valueOf(member)));
    return dict;
}

// If the dictionary contains the object itself, it holds a reference too, so the edit yields a
// copy and clearing the members leaves the contained value intact.
void pbJsonValueObjectSetMembersDict(Ref<PbJsonValue>* val, PbDict* dict) {
    PbJsonValue& object = editObject(val);
    PB_CHECK( dict );
    object.members.clear();
    for (int64_t i = 0; i < pbDictLength(dict); ++i) {
        Ref<PbObj> name = pbDictKeyAt(dict, i);
        Ref<PbObj> value = pbDictValueAt(dict, i);
        object.members.set(pb::text(pbStringFrom(name)), JsonMember(pbJsonValueFrom(value)));
    }
}

// Arrays
static void checkArray(PbJsonValue* val) {
    PB_CHECK( val );
    PB_CHECK( val->type == PB_JSON_TYPE_ARRAY );
}

// The counterpart of editObject, with the same order of checks and edit.
static PbJsonValue& editArray(Ref<PbJsonValue>* val) {
    PB_CHECK( val );
    PB_CHECK( *val );
    PB_CHECK( (*val)->type == PB_JSON_TYPE_ARRAY );
    return pb::edit(val);
}

int64_t pbJsonValueArrayLength(PbJsonValue* val) {
    checkArray(val);
    return int64_t(val->members.size());
}

New<PbJsonValue> pbJsonValueArrayAt(PbJsonValue* val, int64_t idx) {
    checkArray(val);
    return pb::valueOf(memberAt(val, idx));
}

// The index may equal the length, which appends: an array of 3 items takes 0 to 3. The item is
// made before the edit, so an array can be inserted into itself in its earlier state.
void pbJsonValueArrayInsert(Ref<PbJsonValue>* val, int64_t idx, PbJsonValue* value) {
    PB_CHECK( value );
    JsonMember item(value);
    PbJsonValue& array = editArray(val);
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx <= int64_t(array.members.size()) );
    array.members.insert(size_t(idx), std::move(item));
}

void pbJsonValueArrayPrepend(Ref<PbJsonValue>* val, PbJsonValue* value) { pbJsonValueArrayInsert(val, 0, value); }

void pbJsonValueArrayAppend(Ref<PbJsonValue>* val, PbJsonValue* value) {
    PB_CHECK( value );
    JsonMember item(value);
    // The list adds an empty slot and returns it, and the item is moved in.
    editArray(val).members.append() = std::move(item);
}

// Replaces an item, but also accepts the positions just outside. With 3 items, -1 inserts at the
// front, 3 appends, 0 to 2 replace, and -2 or 4 end the process in memberAt.
void pbJsonValueArraySetAt(Ref<PbJsonValue>* val, int64_t idx, PbJsonValue* value) {
    PB_CHECK( value );
    JsonMember item(value);
    PbJsonValue& array = editArray(val);
    if (idx == -1) array.members.insert(0, std::move(item));
    else if (idx == int64_t(array.members.size())) array.members.insert(size_t(idx), std::move(item));
    else setMemberAt(array, idx, std::move(item));
}

void pbJsonValueArrayDelAt(Ref<PbJsonValue>* val, int64_t idx) {
    PbJsonValue& array = editArray(val);
    // A possible copy has as many members as the original, so the check gives the same answer
    // after the edit.
    checkIndex(&array, idx);
    array.members.remove(size_t(idx));
}

// Like the dictionary of an object, the vector is a snapshot with a value made for each plain
// scalar.
New<PbVector> pbJsonValueArrayVector(PbJsonValue* val) {
    checkArray(val);
    Ref<PbVector> vec = pbVectorCreate();
    for (const JsonMember& item : val->members) pbVectorAppendObj(&vec, Ref(pb::valueOf(item)));
    return vec;
}

// The check of the element types must come before the loop, which treats each element as a
// PbJsonValue. Members set this way are nested values, even if they are scalars. An array
// contained in the vector is held by it as well, so the edit works on a copy.
void pbJsonValueArraySetVector(Ref<PbJsonValue>* val, PbVector* vec) {
    PbJsonValue& array = editArray(val);
    PB_CHECK( pbVectorContainsOnly( vec, pbJsonValueSort() ) );
    array.members.clear();
    for (PbJsonValue* value : pb::elements<PbJsonValue>(vec)) array.members.append().nested = value;
}

New<PbLocation> pbJsonValueLocation(PbJsonValue* val) {
    PB_CHECK( val );
    return val->place.get();
}

// Tests the pointer in the place only and makes no location object.
int pbJsonValueHasLocation(PbJsonValue* val) {
    PB_CHECK( val );
    return val->place.location != nullptr;
}

// Replaces the whole place, so nothing of an earlier position remains next to the new location.
void pbJsonValueSetLocation(Ref<PbJsonValue>* val, PbLocation* loc) {
    PB_CHECK( loc );
    PB_EDIT( val ).place = {loc, 0, 0};
}

// An empty place is what pbJsonValueHasLocation reports as no location.
void pbJsonValueDelLocation(Ref<PbJsonValue>* val) { PB_EDIT( val ).place = {}; }
