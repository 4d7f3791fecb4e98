// The names of the bits of a word.
#pragma once
#include <initializer_list>
#include <string_view>
#include "pb/base/value/pb_enum.h"

extern "C" {
PB_TYPE(PbFlagset, pbFlagset, pb, PB_FLAGSET);
New<PbFlagset> pbFlagsetCreate();
New<PbFlagset> pbFlagsetCreateFrom(PbFlagset* source);

int64_t pbFlagsetFlag(PbFlagset* fs, PbString* name);  // 0 for an unknown name
int64_t pbFlagsetFlagCstr(PbFlagset* fs, const char* name, int64_t length);
int64_t pbFlagsetFlagWcstr(PbFlagset* fs, const wchar_t* name, int64_t length);
int pbFlagsetHasFlag(PbFlagset* fs, PbString* name);
int pbFlagsetHasFlagCstr(PbFlagset* fs, const char* name, int64_t length);
int pbFlagsetHasFlagWcstr(PbFlagset* fs, const wchar_t* name, int64_t length);
void pbFlagsetSetFlag(PbFlagset** fs, PbString* name, int64_t value);  // the value is a single bit
void pbFlagsetSetFlagCstr(PbFlagset** fs, const char* name, int64_t length, int64_t value);
void pbFlagsetSetFlagWcstr(PbFlagset** fs, const wchar_t* name, int64_t length, int64_t value);
void pbFlagsetDelFlag(PbFlagset** fs, PbString* name);
void pbFlagsetDelFlagCstr(PbFlagset** fs, const char* name, int64_t length);
void pbFlagsetDelFlagWcstr(PbFlagset** fs, const wchar_t* name, int64_t length);
New<PbVector> pbFlagsetFlagsVector(PbFlagset* fs);

New<PbString> pbFlagsetGenerate(PbFlagset* fs, int64_t flags);  // joined by "|"; each set bit must have a name
int64_t pbFlagsetParse(PbFlagset* fs, PbString* pbs);           // what it does not know adds nothing
}

namespace pb {
constexpr bool areDifferent(std::initializer_list<Name> names) {
    for (const Name& n : names)
        for (const Name* other = &n + 1; other < names.end(); ++other)
            if (std::string_view(n.name) == other->name) return false;
    return true;
}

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
    static_assert(pb::areDifferent({__VA_ARGS__}));                                                  \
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
