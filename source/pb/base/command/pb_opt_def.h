// The options that a command line may have: short ones (-c) and long ones (--name). The caller gives each an id from 0
// on, and several spellings may share one. Flags belong to the id. pb_opt_seq.h reads a command line with it.
//
// A value: any thread may read it, and a setter first copies one that is shared. A null definition, a negative id, an
// empty long option and a short one that is no code point end the process.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_OPT_FLAG_ARGUMENT = 1,   // takes an argument
    PB_OPT_FLAG_IGNORE = 2,     // is accepted, but not reported
    PB_OPT_FLAG_ONCE = 4,       // may stand only once
    PB_OPT_FLAG_NO_ABBREV = 8,  // must be written out
};

extern "C" {
New<PbString> pbOptFlagsToString(int64_t flags);  // such as "ARGUMENT|ONCE"

PB_TYPE(PbOptDef, pbOptDef, pb, PB_OPT_DEF);
New<PbOptDef> pbOptDefCreate();
New<PbOptDef> pbOptDefCreateFrom(PbOptDef* def);

// Options are given without their dashes. Returns the id, or -1 when the option is not defined.
int64_t pbOptDefShortOpt(PbOptDef* def, uint32_t opt);
void pbOptDefSetShortOpt(Ref<PbOptDef>* def, uint32_t opt, int64_t id);

// Returns the id, or -1 when the option is not defined. With allowAbbreviation the beginning of one name is enough, and
// the beginning of several gives -2. abbreviated may be null; it tells whether a beginning was matched.
int64_t pbOptDefLongOpt(PbOptDef* def, PbString* opt, int allowAbbreviation, int* abbreviated);
void pbOptDefSetLongOpt(Ref<PbOptDef>* def, PbString* opt, int64_t id);
void pbOptDefSetLongOptCstr(Ref<PbOptDef>* def, const char* opt, int64_t length, int64_t id);
void pbOptDefSetLongOptWcstr(Ref<PbOptDef>* def, const wchar_t* opt, int64_t length, int64_t id);

// PB_OPT_FLAG_* bits; 0 unless they were set.
int64_t pbOptDefFlags(PbOptDef* def, int64_t id);
void pbOptDefSetFlags(Ref<PbOptDef>* def, int64_t id, int64_t flags);

// The id that is reported for an argument that belongs to no option. Until it is set it is -7, and such arguments are
// errors.
int64_t pbOptDefArgOnly(PbOptDef* def);
void pbOptDefSetArgOnly(Ref<PbOptDef>* def, int64_t argOnly);

// Whether elements that are no strings are put off until all strings have been read. Off by default.
int pbOptDefReorder(PbOptDef* def);
void pbOptDefSetReorder(Ref<PbOptDef>* def, int reorder);

// Whether all elements are turned into strings before they are read. Off by default.
int pbOptDefStringize(PbOptDef* def);
void pbOptDefSetStringize(Ref<PbOptDef>* def, int stringize);
}
