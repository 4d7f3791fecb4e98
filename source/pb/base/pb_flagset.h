// The names of the bits of a word.
#pragma once
#include <initializer_list>
#include "pb/base/pb_enum.h"

extern "C" {
PB_TYPE(PbFlagset, pbFlagset, pb, PB_FLAGSET);
New<PbFlagset> pbFlagsetCreate();
void pbFlagsetSetFlagCstr(PbFlagset** fs, const char* name, int64_t length, int64_t value);
int64_t pbFlagsetParse(PbFlagset* fs, PbString* pbs);
New<PbString> pbFlagsetGenerate(PbFlagset* fs, int64_t flags);
}

namespace pb {
inline PbFlagset* flagsetOf(std::initializer_list<Name> names) {
    PbFlagset* fs = pbFlagsetCreate().obj;
    for (const Name& n : names) pbFlagsetSetFlagCstr(&fs, n.name, -1, n.value);
    return fs;
}
}  // namespace pb

// Defines the functions of a flag set, which its header declares: module___TypeStartup and -Shutdown for its table of
// names, moduleTypeFromString and moduleTypeToString. moduleTypeNormalize is written out beside it:
//     PB_DEFINE_FLAGS(in, Flags, PB_NAME(IN_FLAG_LOOPBACK_ONLY), PB_NAME(IN_FLAG_GLOBAL_ONLY));
#define PB_DEFINE_FLAGS(module, Type, ...)                                                           \
    static PbFlagset* module##___##Type##Flagset;                                                    \
    void module##___##Type##Startup() { module##___##Type##Flagset = pb::flagsetOf({__VA_ARGS__}); } \
    void module##___##Type##Shutdown() { pb::drop(module##___##Type##Flagset); }                     \
    int64_t module##Type##FromString(PbString* pbs) {                                                \
        PB_CHECK( pbs );                                                                             \
        return module##Type##Normalize(pbFlagsetParse(module##___##Type##Flagset, pbs));             \
    }                                                                                                \
    New<PbString> module##Type##ToString(int64_t flags) {                                            \
        return pbFlagsetGenerate(module##___##Type##Flagset, module##Type##Normalize(flags));        \
    }                                                                                                \
    static_assert(true)
