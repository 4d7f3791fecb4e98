// The names of an enumeration's values.
#pragma once
#include <initializer_list>
#include "pb/object/pb_object.h"

struct PbVector;

extern "C" {
PB_TYPE(PbEnum, pbEnum, pb, PB_ENUM);
New<PbEnum> pbEnumCreate();
New<PbEnum> pbEnumCreateFrom(PbEnum* source);

int64_t pbEnumEnumerant(PbEnum* en, PbString* name);  // -1 for an unknown name
int64_t pbEnumEnumerantCstr(PbEnum* en, const char* name, int64_t length);
int64_t pbEnumEnumerantWcstr(PbEnum* en, const wchar_t* name, int64_t length);
int pbEnumHasEnumerant(PbEnum* en, PbString* name);
int pbEnumHasEnumerantCstr(PbEnum* en, const char* name, int64_t length);
int pbEnumHasEnumerantWcstr(PbEnum* en, const wchar_t* name, int64_t length);
void pbEnumSetEnumerant(PbEnum** en, PbString* name, int64_t value);  // a value generates the name set last
void pbEnumSetEnumerantCstr(PbEnum** en, const char* name, int64_t length, int64_t value);
void pbEnumSetEnumerantWcstr(PbEnum** en, const wchar_t* name, int64_t length, int64_t value);
void pbEnumDelEnumerant(PbEnum** en, PbString* name);
void pbEnumDelEnumerantCstr(PbEnum** en, const char* name, int64_t length);
void pbEnumDelEnumerantWcstr(PbEnum** en, const wchar_t* name, int64_t length);
New<PbVector> pbEnumEnumerantsVector(PbEnum* en);

New<PbString> pbEnumGenerate(PbEnum* en, int64_t value);  // null for a value without a name
int64_t pbEnumParse(PbEnum* en, PbString* pbs);  // of a name, or of the number of a named value; -1 for any other
}

namespace pb {
struct Name {
    const char* name;
    int64_t value;
};

inline PbEnum* enumOf(std::initializer_list<Name> names) {
    PbEnum* en = pbEnumCreate().obj;
    for (const Name& n : names) pbEnumSetEnumerantCstr(&en, n.name, -1, n.value);
    return en;
}
}  // namespace pb

#define PB_NAME(constant) \
    pb::Name { #constant, constant }

// Defines the functions of an enumeration, which its header declares: module___TypeStartup and -Shutdown for its table
// of names, moduleTypeFromString (-1 for an unknown name) and moduleTypeToString, whose argument must be valid:
//     PB_DEFINE_ENUM(in, AddressVersion, version, IN_ADDRESS_VERSION_OK( version ),
//                    PB_NAME(IN_ADDRESS_VERSION_4), PB_NAME(IN_ADDRESS_VERSION_6));
#define PB_DEFINE_ENUM(module, Type, argument, condition, ...)                                 \
    static PbEnum* module##___##Type##Enum;                                                    \
    void module##___##Type##Startup() { module##___##Type##Enum = pb::enumOf({__VA_ARGS__}); } \
    void module##___##Type##Shutdown() { pb::drop(module##___##Type##Enum); }                  \
    int64_t module##Type##FromString(PbString* pbs) {                                          \
        PB_CHECK( pbs );                                                                       \
        return pbEnumParse(module##___##Type##Enum, pbs);                                      \
    }                                                                                          \
    New<PbString> module##Type##ToString(int64_t argument) {                                   \
        PB_CHECK( condition );                                                                 \
        return pbEnumGenerate(module##___##Type##Enum, argument);                              \
    }                                                                                          \
    static_assert(true)
