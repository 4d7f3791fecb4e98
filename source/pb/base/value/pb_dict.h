// A map from objects to objects, which holds a reference to each key and value. As with every value (see pb_object.h),
// any thread may read it, and a function that changes it first replaces the caller's reference by a copy if others hold
// it too.
//
// Keys are compared with pbObjCompare, so an equal key made anew finds the entry, and keys of different sorts may be
// mixed. The entries lie in one array, in the order of their keys: a lookup is a binary search, each entry has an
// index, and setting or deleting a key moves all entries after it.
//
// A null dictionary, key or value, and an index that no entry has, end the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbIdentifier;
struct PbVector;

extern "C" {
PB_TYPE(PbDict, pbDict, pb, PB_DICT);
New<PbDict> pbDictCreate();  // the empty dictionary that everybody shares
New<PbDict> pbDictCreateFrom(PbDict* src);

// Pairs the elements of two vectors. Of equal keys the first wins. Vectors of different lengths end the process.
New<PbDict> pbDictCreateWithKeysAndValues(PbVector* keysVector, PbVector* valuesVector);

// Access by index, in the order of the keys.
int64_t pbDictLength(PbDict* dict);
New<PbObj> pbDictKeyAt(PbDict* dict, int64_t idx);
New<PbObj> pbDictValueAt(PbDict* dict, int64_t idx);
New<PbVector> pbDictKeysVector(PbDict* dict);
New<PbVector> pbDictValuesVector(PbDict* dict);
void pbDictSetValueAt(Ref<PbDict>* dict, int64_t idx, PbObj* value);
void pbDictDelAt(Ref<PbDict>* dict, int64_t idx);

// These return the value of a key, or null if the key is absent. Here and below, Null, Bool, Int and Real stand for a
// boxed key (pb_boxed.h). Cstr and Wcstr stand for a string key, given as UTF-8 or wide text with its length or -1.
New<PbObj> pbDictObjKey(PbDict* dict, PbObj* key);
New<PbObj> pbDictNullKey(PbDict* dict);
New<PbObj> pbDictBoolKey(PbDict* dict, int key);
New<PbObj> pbDictIntKey(PbDict* dict, int64_t key);
New<PbObj> pbDictRealKey(PbDict* dict, double key);
New<PbObj> pbDictSortKey(PbDict* dict, PbSort* key);
New<PbObj> pbDictIdentifierKey(PbDict* dict, PbIdentifier* key);
New<PbObj> pbDictStringKey(PbDict* dict, PbString* key);
New<PbObj> pbDictStringKeyCstr(PbDict* dict, const char* key, int64_t length);
New<PbObj> pbDictStringKeyWcstr(PbDict* dict, const wchar_t* key, int64_t length);

int pbDictHasObjKey(PbDict* dict, PbObj* key);
int pbDictHasNullKey(PbDict* dict);
int pbDictHasBoolKey(PbDict* dict, int key);
int pbDictHasIntKey(PbDict* dict, int64_t key);
int pbDictHasRealKey(PbDict* dict, double key);
int pbDictHasSortKey(PbDict* dict, PbSort* key);
int pbDictHasIdentifierKey(PbDict* dict, PbIdentifier* key);
int pbDictHasStringKey(PbDict* dict, PbString* key);
int pbDictHasStringKeyCstr(PbDict* dict, const char* key, int64_t length);
int pbDictHasStringKeyWcstr(PbDict* dict, const wchar_t* key, int64_t length);

// These return -1 if the key is absent.
int64_t pbDictIndexOfObjKey(PbDict* dict, PbObj* key);
int64_t pbDictIndexOfNullKey(PbDict* dict);
int64_t pbDictIndexOfBoolKey(PbDict* dict, int key);
int64_t pbDictIndexOfIntKey(PbDict* dict, int64_t key);
int64_t pbDictIndexOfRealKey(PbDict* dict, double key);
int64_t pbDictIndexOfSortKey(PbDict* dict, PbSort* key);
int64_t pbDictIndexOfIdentifierKey(PbDict* dict, PbIdentifier* key);
int64_t pbDictIndexOfStringKey(PbDict* dict, PbString* key);
int64_t pbDictIndexOfStringKeyCstr(PbDict* dict, const char* key, int64_t length);
int64_t pbDictIndexOfStringKeyWcstr(PbDict* dict, const wchar_t* key, int64_t length);

// These add an entry, or replace both key and value of the one with an equal key.
void pbDictSetObjKey(Ref<PbDict>* dict, PbObj* key, PbObj* value);
void pbDictSetNullKey(Ref<PbDict>* dict, PbObj* value);
void pbDictSetBoolKey(Ref<PbDict>* dict, int key, PbObj* value);
void pbDictSetIntKey(Ref<PbDict>* dict, int64_t key, PbObj* value);
void pbDictSetRealKey(Ref<PbDict>* dict, double key, PbObj* value);
void pbDictSetSortKey(Ref<PbDict>* dict, PbSort* key, PbObj* value);
void pbDictSetIdentifierKey(Ref<PbDict>* dict, PbIdentifier* key, PbObj* value);
void pbDictSetStringKey(Ref<PbDict>* dict, PbString* key, PbObj* value);
void pbDictSetStringKeyCstr(Ref<PbDict>* dict, const char* key, int64_t length, PbObj* value);
void pbDictSetStringKeyWcstr(Ref<PbDict>* dict, const wchar_t* key, int64_t length, PbObj* value);

// These do nothing if the key is absent.
void pbDictDelObjKey(Ref<PbDict>* dict, PbObj* key);
void pbDictDelNullKey(Ref<PbDict>* dict);
void pbDictDelBoolKey(Ref<PbDict>* dict, int key);
void pbDictDelIntKey(Ref<PbDict>* dict, int64_t key);
void pbDictDelRealKey(Ref<PbDict>* dict, double key);
void pbDictDelSortKey(Ref<PbDict>* dict, PbSort* key);
void pbDictDelIdentifierKey(Ref<PbDict>* dict, PbIdentifier* key);
void pbDictDelStringKey(Ref<PbDict>* dict, PbString* key);
void pbDictDelStringKeyCstr(Ref<PbDict>* dict, const char* key, int64_t length);
void pbDictDelStringKeyWcstr(Ref<PbDict>* dict, const wchar_t* key, int64_t length);

// Removes every entry whose value is this very object or, with compare, equal to it.
void pbDictDelValue(Ref<PbDict>* dict, PbObj* value, int compare);

// Both remove all entries. pb___DictClear keeps the memory for new ones, if nobody else holds the dictionary.
void pbDictClear(Ref<PbDict>* dict);
void pb___DictClear(Ref<PbDict>* dict);

// Adds the entries of src. Where both have a key, dest keeps its value unless replace is set.
void pbDictInclude(Ref<PbDict>* dest, PbDict* src, int replace);

// Removes the keys that src has.
void pbDictExclude(Ref<PbDict>* dest, PbDict* src);

// Keeps only the keys that src has too. With take, they get the values that they have in src.
void pbDictIntersect(Ref<PbDict>* dest, PbDict* src, int take);

// Whether the two have no key in common.
int pbDictDisjoint(PbDict* dictA, PbDict* dictB);

void pb___DictStartup();
void pb___DictShutdown();
}
