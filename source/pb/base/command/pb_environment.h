// Environment variables. PATH, Path and path name the same one; they are in the order of their case-folded names.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;
struct PbVector;

extern "C" {
PB_TYPE(PbEnvironment, pbEnvironment, pb, PB_ENVIRONMENT);
New<PbEnvironment> pbEnvironmentCreate();
New<PbEnvironment> pbEnvironmentCreateFrom(PbEnvironment* source);

int64_t pbEnvironmentVariablesLength(PbEnvironment* env);
New<PbString> pbEnvironmentVariableNameAt(PbEnvironment* env, int64_t idx);  // as it was last set
New<PbString> pbEnvironmentVariableValueAt(PbEnvironment* env, int64_t idx);
New<PbString> pbEnvironmentVariable(PbEnvironment* env, PbString* name);  // null if there is none
New<PbString> pbEnvironmentVariableCstr(PbEnvironment* env, const char* name, int64_t length);
New<PbString> pbEnvironmentVariableWcstr(PbEnvironment* env, const wchar_t* name, int64_t length);
int pbEnvironmentHasVariable(PbEnvironment* env, PbString* name);
int pbEnvironmentHasVariableCstr(PbEnvironment* env, const char* name, int64_t length);
int pbEnvironmentHasVariableWcstr(PbEnvironment* env, const wchar_t* name, int64_t length);

void pbEnvironmentSetVariable(PbEnvironment** env, PbString* name, PbString* value);
void pbEnvironmentSetVariableCstr(PbEnvironment** env, const char* name, int64_t length, PbString* value);
void pbEnvironmentSetVariableWcstr(PbEnvironment** env, const wchar_t* name, int64_t length, PbString* value);
void pbEnvironmentSetVariableValueAt(PbEnvironment** env, int64_t idx, PbString* value);
void pbEnvironmentDelVariable(PbEnvironment** env, PbString* name);
void pbEnvironmentDelVariableCstr(PbEnvironment** env, const char* name, int64_t length);
void pbEnvironmentDelVariableWcstr(PbEnvironment** env, const wchar_t* name, int64_t length);
void pbEnvironmentDelVariableAt(PbEnvironment** env, int64_t idx);
void pbEnvironmentClearVariables(PbEnvironment** env);
void pbEnvironmentInclude(PbEnvironment** env, PbEnvironment* source);  // sets all variables of the source
// Makes the variable the same as the source's: set, or deleted.
void pbEnvironmentCopyVariable(PbEnvironment** env, PbEnvironment* source, PbString* name);
void pbEnvironmentCopyVariableCstr(PbEnvironment** env, PbEnvironment* source, const char* name, int64_t length);
void pbEnvironmentCopyVariableWcstr(PbEnvironment** env, PbEnvironment* source, const wchar_t* name, int64_t length);

New<PbStore> pbEnvironmentStore(PbEnvironment* env);
New<PbEnvironment> pbEnvironmentRestore(PbStore* store);
New<PbVector> pbEnvironmentConvertToStringVector(PbEnvironment* env);  // each as "name=value"
New<PbEnvironment> pbEnvironmentConvertFromStringVector(PbVector* vec);
}
