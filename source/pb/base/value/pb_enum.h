// The table of names of an enumeration, which turns its values into text and back. Names are UPPER_CASE (pb_name.h),
// and values are not negative. As with every value (see pb_object.h), any thread may read it, and a function that
// changes it first replaces the caller's reference by a copy if others hold it too. A null table or name ends the
// process.
//
// Most code needs only PB_DEFINE_ENUM, at the end of this file.
#pragma once
#include <initializer_list>
#include "pb/object/pb_object.h"

struct PbVector;

extern "C" {
PB_TYPE(PbEnum, pbEnum, pb, PB_ENUM);
New<PbEnum> pbEnumCreate();
New<PbEnum> pbEnumCreateFrom(PbEnum* source);

// These return the value of a name, or -1 if the name is unknown.
int64_t pbEnumEnumerant(PbEnum* en, PbString* name);
int64_t pbEnumEnumerantCstr(PbEnum* en, const char* name, int64_t length);
int64_t pbEnumEnumerantWcstr(PbEnum* en, const wchar_t* name, int64_t length);
int pbEnumHasEnumerant(PbEnum* en, PbString* name);
int pbEnumHasEnumerantCstr(PbEnum* en, const char* name, int64_t length);
int pbEnumHasEnumerantWcstr(PbEnum* en, const wchar_t* name, int64_t length);

// Several names may have one value, which then generates the name that was set last. Deleting any of them leaves the
// value without a name to generate. A name that is not UPPER_CASE and a negative value end the process.
void pbEnumSetEnumerant(Ref<PbEnum>* en, PbString* name, int64_t value);
void pbEnumSetEnumerantCstr(Ref<PbEnum>* en, const char* name, int64_t length, int64_t value);
void pbEnumSetEnumerantWcstr(Ref<PbEnum>* en, const wchar_t* name, int64_t length, int64_t value);
void pbEnumDelEnumerant(Ref<PbEnum>* en, PbString* name);
void pbEnumDelEnumerantCstr(Ref<PbEnum>* en, const char* name, int64_t length);
void pbEnumDelEnumerantWcstr(Ref<PbEnum>* en, const wchar_t* name, int64_t length);

// All names, sorted.
New<PbVector> pbEnumEnumerantsVector(PbEnum* en);

// Returns null for a value without a name.
New<PbString> pbEnumGenerate(PbEnum* en, int64_t value);

// Reads a name, or the number of a value that has a name, and ignores white space around it. Returns -1 for any other
// text.
int64_t pbEnumParse(PbEnum* en, PbString* pbs);
}

namespace pb {
struct Name {
    const char* name;
    int64_t value;
};

// Makes a table for a module's global. The caller owns the reference.
inline PbEnum* enumOf(std::initializer_list<Name> names) {
    PbEnum* en = pbEnumCreate().obj;
    for (const Name& n : names) pbEnumSetEnumerantCstr(refOf(en), n.name, -1, n.value);
    return en;
}
}  // namespace pb

#define PB_NAME(constant) \
    pb::Name { #constant, constant }

// Defines the four functions of an enumeration, which its header declares:
//     PB_DEFINE_ENUM(in, AddressVersion, version, IN_ADDRESS_VERSION_OK( version ),
//                    PB_NAME(IN_ADDRESS_VERSION_4), PB_NAME(IN_ADDRESS_VERSION_6));
// gives
//     in___AddressVersionStartup, in___AddressVersionShutdown   make and drop the table of names
//     inAddressVersionFromString                                as pbEnumParse: -1 for an unknown text
//     inAddressVersionToString                                  ends the process unless the condition holds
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
