// Several tools in one program: the first argument chooses one by its name or an abbreviation of it.
#pragma once
#include "pb/object/pb_object.h"

struct PbMessageSink;
struct PbVector;

extern "C" {
using PbToolSwitchFunc = int (*)(PbVector* argv, PbMessageSink* out, void* userData);

PB_TYPE(PbToolSwitch, pbToolSwitch, pb, PB_TOOL_SWITCH);
New<PbToolSwitch> pbToolSwitchCreate();
New<PbToolSwitch> pbToolSwitchCreateFrom(PbToolSwitch* ts);
void pbToolSwitchSetTool(PbToolSwitch** ts, PbString* name, PbToolSwitchFunc optionalFunc);
void pbToolSwitchSetToolCstr(PbToolSwitch** ts, const char* name, int64_t length, PbToolSwitchFunc optionalFunc);
void pbToolSwitchSetToolWcstr(PbToolSwitch** ts, const wchar_t* name, int64_t length, PbToolSwitchFunc optionalFunc);
void pbToolSwitchDelTool(PbToolSwitch** ts, PbString* name);
void pbToolSwitchDelToolCstr(PbToolSwitch** ts, const char* name, int64_t length);
void pbToolSwitchDelToolWcstr(PbToolSwitch** ts, const wchar_t* name, int64_t length);
int pbToolSwitchHasTool(PbToolSwitch* ts, PbString* name);
int pbToolSwitchHasToolCstr(PbToolSwitch* ts, const char* name, int64_t length);
int pbToolSwitchHasToolWcstr(PbToolSwitch* ts, const wchar_t* name, int64_t length);
New<PbVector> pbToolSwitchToolsVector(PbToolSwitch* ts);
int pbToolSwitchRunTool(PbToolSwitch* ts, PbVector* argv, PbMessageSink* out, void* userData);
}
