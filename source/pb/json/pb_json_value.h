// A JSON value, with what it consists of: objects hold their members in the order of the names, and numbers keep their
// text. A value is never changed while anyone else holds it. null, false and true are shared objects.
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

// These make it a value of another type. All but the first four keep its location.
void pbJsonValueSetNull(PbJsonValue** val);
void pbJsonValueSetFalse(PbJsonValue** val);
void pbJsonValueSetTrue(PbJsonValue** val);
void pbJsonValueSetBool(PbJsonValue** val, int b);
void pbJsonValueSetNumber(PbJsonValue** val, PbString* jsonNumber);
void pbJsonValueSetInt(PbJsonValue** val, int64_t i);
void pbJsonValueSetReal(PbJsonValue** val, double r);  // its text has six digits after the point
void pbJsonValueSetString(PbJsonValue** val, PbString* jsonString);
void pbJsonValueSetObject(PbJsonValue** val);
void pbJsonValueSetArray(PbJsonValue** val);

int pbJsonValueBool(PbJsonValue* val);
New<PbString> pbJsonValueNumber(PbJsonValue* val);
int pbJsonValueIsInt(PbJsonValue* val);  // a number may be read as both, or, like 1e3, as neither
int pbJsonValueIsReal(PbJsonValue* val);
int64_t pbJsonValueInt(PbJsonValue* val);
double pbJsonValueReal(PbJsonValue* val);
New<PbString> pbJsonValueString(PbJsonValue* val);

int64_t pbJsonValueObjectMembersLength(PbJsonValue* val);
New<PbString> pbJsonValueObjectMemberNameAt(PbJsonValue* val, int64_t idx);
New<PbJsonValue> pbJsonValueObjectMemberValueAt(PbJsonValue* val, int64_t idx);
New<PbJsonValue> pbJsonValueObjectMember(PbJsonValue* val, PbString* memberName);
int pbJsonValueObjectHasMember(PbJsonValue* val, PbString* memberName);
void pbJsonValueObjectSetMember(PbJsonValue** val, PbString* memberName, PbJsonValue* memberValue);
void pbJsonValueObjectSetMemberValueAt(PbJsonValue** val, int64_t idx, PbJsonValue* memberValue);
void pbJsonValueObjectDelMember(PbJsonValue** val, PbString* memberName);
New<PbDict> pbJsonValueObjectMembersDict(PbJsonValue* val);
void pbJsonValueObjectSetMembersDict(PbJsonValue** val, PbDict* dict);

int64_t pbJsonValueArrayLength(PbJsonValue* val);
New<PbJsonValue> pbJsonValueArrayAt(PbJsonValue* val, int64_t idx);
void pbJsonValueArraySetAt(PbJsonValue** val, int64_t idx, PbJsonValue* value);  // -1 prepends, the length appends
void pbJsonValueArrayDelAt(PbJsonValue** val, int64_t idx);
void pbJsonValueArrayPrepend(PbJsonValue** val, PbJsonValue* value);
void pbJsonValueArrayAppend(PbJsonValue** val, PbJsonValue* value);
void pbJsonValueArrayInsert(PbJsonValue** val, int64_t idx, PbJsonValue* value);
New<PbVector> pbJsonValueArrayVector(PbJsonValue* val);
void pbJsonValueArraySetVector(PbJsonValue** val, PbVector* vec);

New<PbLocation> pbJsonValueLocation(PbJsonValue* val);
int pbJsonValueHasLocation(PbJsonValue* val);
void pbJsonValueSetLocation(PbJsonValue** val, PbLocation* loc);
void pbJsonValueDelLocation(PbJsonValue** val);
}
