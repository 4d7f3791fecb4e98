// A map from objects to objects, ordered by the keys: a lookup is a binary search, and entries have an index. Keys are
// compared by value, so an equal key made anew finds the entry.
#pragma once
#include "pb/object/pb_object.h"

struct PbIdentifier;
struct PbVector;

extern "C" {
PB_TYPE(PbDict, pbDict, pb, PB_DICT);
New<PbDict> pbDictCreate();
New<PbDict> pbDictCreateFrom(PbDict* src);
// Of equal keys the first wins.
New<PbDict> pbDictCreateWithKeysAndValues(PbVector* keysVector, PbVector* valuesVector);

int64_t pbDictLength(PbDict* dict);
New<PbObj> pbDictKeyAt(PbDict* dict, int64_t idx);
New<PbObj> pbDictValueAt(PbDict* dict, int64_t idx);
New<PbVector> pbDictKeysVector(PbDict* dict);
New<PbVector> pbDictValuesVector(PbDict* dict);
void pbDictSetValueAt(PbDict** dict, int64_t idx, PbObj* value);
void pbDictDelAt(PbDict** dict, int64_t idx);

// By key: the value, or null when the key is absent, and its index, or -1.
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
void pbDictSetObjKey(PbDict** dict, PbObj* key, PbObj* value);
void pbDictSetNullKey(PbDict** dict, PbObj* value);
void pbDictSetBoolKey(PbDict** dict, int key, PbObj* value);
void pbDictSetIntKey(PbDict** dict, int64_t key, PbObj* value);
void pbDictSetRealKey(PbDict** dict, double key, PbObj* value);
void pbDictSetSortKey(PbDict** dict, PbSort* key, PbObj* value);
void pbDictSetIdentifierKey(PbDict** dict, PbIdentifier* key, PbObj* value);
void pbDictSetStringKey(PbDict** dict, PbString* key, PbObj* value);
void pbDictSetStringKeyCstr(PbDict** dict, const char* key, int64_t length, PbObj* value);
void pbDictSetStringKeyWcstr(PbDict** dict, const wchar_t* key, int64_t length, PbObj* value);
void pbDictDelObjKey(PbDict** dict, PbObj* key);
void pbDictDelNullKey(PbDict** dict);
void pbDictDelBoolKey(PbDict** dict, int key);
void pbDictDelIntKey(PbDict** dict, int64_t key);
void pbDictDelRealKey(PbDict** dict, double key);
void pbDictDelSortKey(PbDict** dict, PbSort* key);
void pbDictDelIdentifierKey(PbDict** dict, PbIdentifier* key);
void pbDictDelStringKey(PbDict** dict, PbString* key);
void pbDictDelStringKeyCstr(PbDict** dict, const char* key, int64_t length);
void pbDictDelStringKeyWcstr(PbDict** dict, const wchar_t* key, int64_t length);

void pbDictDelValue(PbDict** dict, PbObj* value, int compare);  // every such value; compare: equal ones too
void pbDictClear(PbDict** dict);
void pb___DictClear(PbDict** dict);  // keeps the memory for new entries

void pbDictInclude(PbDict** dest, PbDict* src, int replace);  // replace: src wins where both have a key
void pbDictExclude(PbDict** dest, PbDict* src);               // drops the keys of src
void pbDictIntersect(PbDict** dest, PbDict* src, int take);   // keeps the keys of src; take: with its values
int pbDictDisjoint(PbDict* dictA, PbDict* dictB);

void pb___DictStartup();
void pb___DictShutdown();
}
