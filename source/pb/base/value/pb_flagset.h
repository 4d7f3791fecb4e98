// The table of names of the bits in a word of flags, which turns flags into text ("A|B") and back. Names are UPPER_CASE
// (pb_name.h). As with every value (see pb_object.h), any thread may read it, and a function that changes it first
// replaces the caller's reference by a copy if others hold it too. A null table or name ends the process.
//
// Most code needs only PB_DEFINE_FLAGS, at the end of this file.
#pragma once
#include <initializer_list>
#include <string_view>
#include "pb/base/value/pb_enum.h"

extern "C" {
PB_TYPE(PbFlagset, pbFlagset, pb, PB_FLAGSET);
New<PbFlagset> pbFlagsetCreate();
New<PbFlagset> pbFlagsetCreateFrom(PbFlagset* source);

// These return the flag of a name, or 0 if the name is unknown.
int64_t pbFlagsetFlag(PbFlagset* fs, PbString* name);
int64_t pbFlagsetFlagCstr(PbFlagset* fs, const char* name, int64_t length);
int64_t pbFlagsetFlagWcstr(PbFlagset* fs, const wchar_t* name, int64_t length);
int pbFlagsetHasFlag(PbFlagset* fs, PbString* name);
int pbFlagsetHasFlagCstr(PbFlagset* fs, const char* name, int64_t length);
int pbFlagsetHasFlagWcstr(PbFlagset* fs, const wchar_t* name, int64_t length);

// Several names may have one flag, which then generates the name that was set last. A name that is not UPPER_CASE, and
// a value that has not exactly one bit set, end the process.
void pbFlagsetSetFlag(Ref<PbFlagset>* fs, PbString* name, int64_t value);
void pbFlagsetSetFlagCstr(Ref<PbFlagset>* fs, const char* name, int64_t length, int64_t value);
void pbFlagsetSetFlagWcstr(Ref<PbFlagset>* fs, const wchar_t* name, int64_t length, int64_t value);
void pbFlagsetDelFlag(Ref<PbFlagset>* fs, PbString* name);
void pbFlagsetDelFlagCstr(Ref<PbFlagset>* fs, const char* name, int64_t length);
void pbFlagsetDelFlagWcstr(Ref<PbFlagset>* fs, const wchar_t* name, int64_t length);

// All names, sorted.
New<PbVector> pbFlagsetFlagsVector(PbFlagset* fs);

// Joins the names of the set bits with "|", the lowest bit first. A set bit without a name ends the process.
New<PbString> pbFlagsetGenerate(PbFlagset* fs, int64_t flags);

// Reads names and numbers that are joined with "|". It ignores white space around them, unknown names, and bits that
// have no name, so it never fails.
int64_t pbFlagsetParse(PbFlagset* fs, PbString* pbs);
}

namespace pb {
constexpr bool areDifferent(std::initializer_list<Name> names) {
    for (const Name& n : names)
        for (const Name* other = &n + 1; other < names.end(); ++other)
            if (std::string_view(n.name) == other->name) return false;
    return true;
}

// Makes a table for a module's global. The caller owns the reference.
inline PbFlagset* flagsetOf(std::initializer_list<Name> names) {
    PbFlagset* fs = pbFlagsetCreate().obj;
    for (const Name& n : names) pbFlagsetSetFlagCstr(refOf(fs), n.name, -1, n.value);
    return fs;
}
}  // namespace pb

// Defines four functions of a flag set, which its header declares:
//     PB_DEFINE_FLAGS(in, Flags, PB_NAME(IN_FLAG_LOOPBACK_ONLY), PB_NAME(IN_FLAG_GLOBAL_ONLY));
// gives in___FlagsStartup and in___FlagsShutdown, which make and drop the table of names, and inFlagsFromString and
// inFlagsToString. These two pass the flags through inFlagsNormalize, which is written by hand and must drop all bits
// that have no name.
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
