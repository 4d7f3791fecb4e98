// One value of a store as an object: its text, hints at the type that it was made from, and where it was read. Any text
// may be read as any type; the hints only tell encoders how to write it. As with every value (see pb_object.h), any
// thread may read it, and a function that changes it first replaces the caller's reference by a copy if others hold it
// too. A null argument ends the process.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t PB___STORE_VALUE_HINT_NULL = 1;
constexpr int64_t PB___STORE_VALUE_HINT_BOOL = 2;
constexpr int64_t PB___STORE_VALUE_HINT_INT = 4;
constexpr int64_t PB___STORE_VALUE_HINT_REAL = 8;

struct PbLocation;

extern "C" {
PB_TYPE(PbStoreValue, pb___StoreValue, pb, PB___STORE_VALUE);
void pb___StoreValueHintsStartup();
void pb___StoreValueHintsShutdown();
void pb___StoreValueStartup();
void pb___StoreValueShutdown();

// Normalize drops unknown bits. The text of hints is their names, joined by "|".
int64_t pb___StoreValueHintsNormalize(int64_t hints);
int64_t pb___StoreValueHintsFromString(PbString* pbs);
New<PbString> pb___StoreValueHintsToString(int64_t hints);

// Create makes a value without hints. The text of Null is empty, and that of a Real has six digits after the point.
New<PbStoreValue> pb___StoreValueCreate(PbString* pbs);
New<PbStoreValue> pb___StoreValueCreateWithHints(PbString* pbs, int64_t hints);
New<PbStoreValue> pb___StoreValueCreateNull();
New<PbStoreValue> pb___StoreValueCreateBool(int b);
New<PbStoreValue> pb___StoreValueCreateInt(int64_t i);
New<PbStoreValue> pb___StoreValueCreateReal(double r);
New<PbStoreValue> pb___StoreValueCreateFrom(PbStoreValue* source);

int64_t pb___StoreValueHints(PbStoreValue* value);
New<PbString> pb___StoreValueValue(PbStoreValue* value);  // the text
int pb___StoreValueValueNull(PbStoreValue* value);        // whether it has the hint NULL

// These return whether the whole text can be read as that type. If not, they store 0, -1 and 0.0 respectively.
int pb___StoreValueValueBool(PbStoreValue* value, int* b);
int pb___StoreValueValueInt(PbStoreValue* value, int64_t* i);
int pb___StoreValueValueReal(PbStoreValue* value, double* r);

New<PbLocation> pb___StoreValueLocation(PbStoreValue* value);  // null if it has none
int pb___StoreValueHasLocation(PbStoreValue* value);
void pb___StoreValueSetLocation(Ref<PbStoreValue>* value, PbLocation* location);
void pb___StoreValueDelLocation(Ref<PbStoreValue>* value);
}
