// Which options a command line may have: short ones (-c) and long ones (--name), each with an id and flags.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_OPT_FLAG_ARGUMENT = 1,   // takes an argument
    PB_OPT_FLAG_IGNORE = 2,     // is passed over
    PB_OPT_FLAG_ONCE = 4,       // may stand only once
    PB_OPT_FLAG_NO_ABBREV = 8,  // must be written out
};

extern "C" {
New<PbString> pbOptFlagsToString(int64_t flags);

PB_TYPE(PbOptDef, pbOptDef, pb, PB_OPT_DEF);
New<PbOptDef> pbOptDefCreate();
New<PbOptDef> pbOptDefCreateFrom(PbOptDef* def);
int64_t pbOptDefShortOpt(PbOptDef* def, uint32_t opt);  // its id, or -1
void pbOptDefSetShortOpt(PbOptDef** def, uint32_t opt, int64_t id);
// The id of a long option, -1 when there is none, -2 when it abbreviates several.
int64_t pbOptDefLongOpt(PbOptDef* def, PbString* opt, int allowAbbreviation, int* abbreviated);
void pbOptDefSetLongOpt(PbOptDef** def, PbString* opt, int64_t id);
void pbOptDefSetLongOptCstr(PbOptDef** def, const char* opt, int64_t length, int64_t id);
void pbOptDefSetLongOptWcstr(PbOptDef** def, const wchar_t* opt, int64_t length, int64_t id);
int64_t pbOptDefFlags(PbOptDef* def, int64_t id);
void pbOptDefSetFlags(PbOptDef** def, int64_t id, int64_t flags);
int64_t pbOptDefArgOnly(PbOptDef* def);  // the id of arguments that are no options; -7: they are an error
void pbOptDefSetArgOnly(PbOptDef** def, int64_t argOnly);
int pbOptDefReorder(PbOptDef* def);  // options may follow arguments that are no texts
void pbOptDefSetReorder(PbOptDef** def, int reorder);
int pbOptDefStringize(PbOptDef* def);  // arguments are turned into their texts first
void pbOptDefSetStringize(PbOptDef** def, int stringize);
}
