// A JSON value, with all the values nested in it. An object keeps its members in the order of their names, and a number
// keeps its text. As with every value (see pb_object.h), any thread may read it, and a function that changes it first
// replaces the caller's reference by a copy if others hold it too. JSON values have no order of their own:
// pbJsonValueEquals asks whether two are the same object.
//
// These end the process: a null argument, an index that no member has, and a function that is meant for another JSON
// type than the value has. So ask for the type of a decoded value first.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_JSON_TYPE_NULL,
    PB_JSON_TYPE_FALSE,
    PB_JSON_TYPE_TRUE,
    PB_JSON_TYPE_NUMBER,
    PB_JSON_TYPE_STRING,
    PB_JSON_TYPE_OBJECT,
    PB_JSON_TYPE_ARRAY
};

constexpr bool PB_JSON_TYPE_OK(int64_t tp) { return tp >= 0 && tp <= PB_JSON_TYPE_ARRAY; }

struct PbDict;
struct PbLocation;
struct PbVector;

extern "C" {
int64_t pbJsonTypeFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbJsonTypeToString(int64_t tp);
void pb___JsonTypeStartup();
void pb___JsonTypeShutdown();

PB_TYPE(PbJsonValue, pbJsonValue, pb, PB_JSON_VALUE);
void pb___JsonValueStartup();
void pb___JsonValueShutdown();

// Everybody shares null, false and true. A text that fails pbJsonValidateNumber and a real that is not finite end the
// process, here and in the setters. Objects and arrays are created empty.
New<PbJsonValue> pbJsonValueCreateNull();
New<PbJsonValue> pbJsonValueCreateFalse();
New<PbJsonValue> pbJsonValueCreateTrue();
New<PbJsonValue> pbJsonValueCreateBool(int b);
New<PbJsonValue> pbJsonValueCreateNumber(PbString* jsonNumber);
New<PbJsonValue> pbJsonValueCreateInt(int64_t i);
New<PbJsonValue> pbJsonValueCreateReal(double r);
New<PbJsonValue> pbJsonValueCreateString(PbString* jsonString);
New<PbJsonValue> pbJsonValueCreateObject();
New<PbJsonValue> pbJsonValueCreateArray();
New<PbJsonValue> pbJsonValueCreateFrom(PbJsonValue* source);

int64_t pbJsonValueType(PbJsonValue* val);
int pbJsonValueIsNull(PbJsonValue* val);
int pbJsonValueIsFalse(PbJsonValue* val);
int pbJsonValueIsTrue(PbJsonValue* val);
int pbJsonValueIsBool(PbJsonValue* val);
int pbJsonValueIsNumber(PbJsonValue* val);
int pbJsonValueIsString(PbJsonValue* val);
int pbJsonValueIsObject(PbJsonValue* val);
int pbJsonValueIsArray(PbJsonValue* val);

// These replace the content of a value of any type. The first four drop its location, and the others keep it.
void pbJsonValueSetNull(Ref<PbJsonValue>* val);
void pbJsonValueSetFalse(Ref<PbJsonValue>* val);
void pbJsonValueSetTrue(Ref<PbJsonValue>* val);
void pbJsonValueSetBool(Ref<PbJsonValue>* val, int b);
void pbJsonValueSetNumber(Ref<PbJsonValue>* val, PbString* jsonNumber);
void pbJsonValueSetInt(Ref<PbJsonValue>* val, int64_t i);
void pbJsonValueSetReal(Ref<PbJsonValue>* val, double r);  // its text has six digits after the point
void pbJsonValueSetString(Ref<PbJsonValue>* val, PbString* jsonString);
void pbJsonValueSetObject(Ref<PbJsonValue>* val);
void pbJsonValueSetArray(Ref<PbJsonValue>* val);

int pbJsonValueBool(PbJsonValue* val);
New<PbString> pbJsonValueNumber(PbJsonValue* val);  // the text of the number
New<PbString> pbJsonValueString(PbJsonValue* val);

// IsInt and IsReal may be asked of any value; Int and Real end the process unless the answer is true. A number made
// from text is both if it is an integer, only a real if it has a point, and neither if it has an exponent or is an
// integer too large for int64_t. One made from an int64_t or a double is only that.
int pbJsonValueIsInt(PbJsonValue* val);
int pbJsonValueIsReal(PbJsonValue* val);
int64_t pbJsonValueInt(PbJsonValue* val);
double pbJsonValueReal(PbJsonValue* val);

// For objects. Member returns null for an absent name, and deleting one is no error. SetMember adds or replaces.
int64_t pbJsonValueObjectMembersLength(PbJsonValue* val);
New<PbString> pbJsonValueObjectMemberNameAt(PbJsonValue* val, int64_t idx);
New<PbJsonValue> pbJsonValueObjectMemberValueAt(PbJsonValue* val, int64_t idx);
New<PbJsonValue> pbJsonValueObjectMember(PbJsonValue* val, PbString* memberName);
int pbJsonValueObjectHasMember(PbJsonValue* val, PbString* memberName);
void pbJsonValueObjectSetMember(Ref<PbJsonValue>* val, PbString* memberName, PbJsonValue* memberValue);
void pbJsonValueObjectSetMemberValueAt(Ref<PbJsonValue>* val, int64_t idx, PbJsonValue* memberValue);
void pbJsonValueObjectDelMember(Ref<PbJsonValue>* val, PbString* memberName);

// All members, as a dictionary from strings to JSON values. Any other sort in it ends the process.
New<PbDict> pbJsonValueObjectMembersDict(PbJsonValue* val);
void pbJsonValueObjectSetMembersDict(Ref<PbJsonValue>* val, PbDict* dict);

// For arrays. Insert puts the value before idx, which may be anything from 0 to the length.
int64_t pbJsonValueArrayLength(PbJsonValue* val);
New<PbJsonValue> pbJsonValueArrayAt(PbJsonValue* val, int64_t idx);
void pbJsonValueArraySetAt(Ref<PbJsonValue>* val, int64_t idx, PbJsonValue* value);  // -1 prepends, the length appends
void pbJsonValueArrayDelAt(Ref<PbJsonValue>* val, int64_t idx);
void pbJsonValueArrayPrepend(Ref<PbJsonValue>* val, PbJsonValue* value);
void pbJsonValueArrayAppend(Ref<PbJsonValue>* val, PbJsonValue* value);
void pbJsonValueArrayInsert(Ref<PbJsonValue>* val, int64_t idx, PbJsonValue* value);

// All members, as a vector of JSON values. Any other sort in it ends the process.
New<PbVector> pbJsonValueArrayVector(PbJsonValue* val);
void pbJsonValueArraySetVector(Ref<PbJsonValue>* val, PbVector* vec);

// Where the value stood in the text that it was decoded from; null if that is unknown.
New<PbLocation> pbJsonValueLocation(PbJsonValue* val);
int pbJsonValueHasLocation(PbJsonValue* val);
void pbJsonValueSetLocation(Ref<PbJsonValue>* val, PbLocation* loc);
void pbJsonValueDelLocation(Ref<PbJsonValue>* val);
}
