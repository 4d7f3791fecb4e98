// A set of environment variables. Case does not matter in names: PATH, Path and path are the same variable. They are
// kept in the order of their case-folded names. Changing it does not touch the real environment; pbRuntimeEnvironment()
// gives that as it was at start-up.
//
// A value: any thread may read it, and a function that takes Ref<PbEnvironment>* first copies one that is shared. A
// null argument or an index out of range ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;
struct PbVector;

extern "C" {
PB_TYPE(PbEnvironment, pbEnvironment, pb, PB_ENVIRONMENT);
New<PbEnvironment> pbEnvironmentCreate();
New<PbEnvironment> pbEnvironmentCreateFrom(PbEnvironment* source);

int64_t pbEnvironmentVariablesLength(PbEnvironment* env);
New<PbString> pbEnvironmentVariableNameAt(PbEnvironment* env, int64_t idx);  // spelled as it was last set
New<PbString> pbEnvironmentVariableValueAt(PbEnvironment* env, int64_t idx);
New<PbString> pbEnvironmentVariable(PbEnvironment* env, PbString* name);  // null if there is none
New<PbString> pbEnvironmentVariableCstr(PbEnvironment* env, const char* name, int64_t length);
New<PbString> pbEnvironmentVariableWcstr(PbEnvironment* env, const wchar_t* name, int64_t length);
int pbEnvironmentHasVariable(PbEnvironment* env, PbString* name);
int pbEnvironmentHasVariableCstr(PbEnvironment* env, const char* name, int64_t length);
int pbEnvironmentHasVariableWcstr(PbEnvironment* env, const wchar_t* name, int64_t length);

// Set adds the variable or replaces it. Del of a name that is not there does nothing.
void pbEnvironmentSetVariable(Ref<PbEnvironment>* env, PbString* name, PbString* value);
void pbEnvironmentSetVariableCstr(Ref<PbEnvironment>* env, const char* name, int64_t length, PbString* value);
void pbEnvironmentSetVariableWcstr(Ref<PbEnvironment>* env, const wchar_t* name, int64_t length, PbString* value);
void pbEnvironmentSetVariableValueAt(Ref<PbEnvironment>* env, int64_t idx, PbString* value);
void pbEnvironmentDelVariable(Ref<PbEnvironment>* env, PbString* name);
void pbEnvironmentDelVariableCstr(Ref<PbEnvironment>* env, const char* name, int64_t length);
void pbEnvironmentDelVariableWcstr(Ref<PbEnvironment>* env, const wchar_t* name, int64_t length);
void pbEnvironmentDelVariableAt(Ref<PbEnvironment>* env, int64_t idx);
void pbEnvironmentClearVariables(Ref<PbEnvironment>* env);

// Sets all variables of the source, in place of any with the same names.
void pbEnvironmentInclude(Ref<PbEnvironment>* env, PbEnvironment* source);

// Sets the variable to its value in the source, or deletes it if the source lacks it.
void pbEnvironmentCopyVariable(Ref<PbEnvironment>* env, PbEnvironment* source, PbString* name);
void pbEnvironmentCopyVariableCstr(Ref<PbEnvironment>* env, PbEnvironment* source, const char* name, int64_t length);
void pbEnvironmentCopyVariableWcstr(Ref<PbEnvironment>* env, PbEnvironment* source, const wchar_t* name,
                                    int64_t length);

// The store is a list of stores with "name" and "value". Restore skips entries that lack either.
New<PbStore> pbEnvironmentStore(PbEnvironment* env);
New<PbEnvironment> pbEnvironmentRestore(PbStore* store);

// Each string is "name=value". ConvertFrom splits at the first "=", trims the name and skips strings without "="; of
// two with the same name the later one counts. An element that is no string ends the process.
New<PbVector> pbEnvironmentConvertToStringVector(PbEnvironment* env);
New<PbEnvironment> pbEnvironmentConvertFromStringVector(PbVector* vec);
}
