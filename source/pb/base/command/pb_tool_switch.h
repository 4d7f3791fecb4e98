// A table of named tools, for a program whose first argument chooses what it does.
//
// A value: any thread may read it, and a function that takes Ref<PbToolSwitch>* first copies one that is shared. A null
// argument ends the process, except for optionalFunc and userData.
#pragma once
#include "pb/object/pb_object.h"

struct PbMessageSink;
struct PbVector;

extern "C" {
// A tool gets the arguments that follow its name, and returns whether it has succeeded.
using PbToolSwitchFunc = int (*)(PbVector* argv, PbMessageSink* out, void* userData);

PB_TYPE(PbToolSwitch, pbToolSwitch, pb, PB_TOOL_SWITCH);
New<PbToolSwitch> pbToolSwitchCreate();
New<PbToolSwitch> pbToolSwitchCreateFrom(PbToolSwitch* ts);

// Adds a tool, or replaces the one with that name. A tool without a function does nothing and succeeds.
void pbToolSwitchSetTool(Ref<PbToolSwitch>* ts, PbString* name, PbToolSwitchFunc optionalFunc);
void pbToolSwitchSetToolCstr(Ref<PbToolSwitch>* ts, const char* name, int64_t length, PbToolSwitchFunc optionalFunc);
void pbToolSwitchSetToolWcstr(Ref<PbToolSwitch>* ts, const wchar_t* name, int64_t length,
                              PbToolSwitchFunc optionalFunc);
void pbToolSwitchDelTool(Ref<PbToolSwitch>* ts, PbString* name);
void pbToolSwitchDelToolCstr(Ref<PbToolSwitch>* ts, const char* name, int64_t length);
void pbToolSwitchDelToolWcstr(Ref<PbToolSwitch>* ts, const wchar_t* name, int64_t length);
int pbToolSwitchHasTool(PbToolSwitch* ts, PbString* name);
int pbToolSwitchHasToolCstr(PbToolSwitch* ts, const char* name, int64_t length);
int pbToolSwitchHasToolWcstr(PbToolSwitch* ts, const wchar_t* name, int64_t length);
New<PbVector> pbToolSwitchToolsVector(PbToolSwitch* ts);  // the names, sorted

// Runs the tool that the first element of argv names, in full or by a beginning that fits no other, and returns its
// result. If there is no such tool, it writes an error and the list of tools to out and returns false.
int pbToolSwitchRunTool(PbToolSwitch* ts, PbVector* argv, PbMessageSink* out, void* userData);
}
