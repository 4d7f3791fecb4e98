// The variants and versions of UUIDs, and the forms of their text. FromString gives -1 for an unknown enumerant, and
// ToString of an invalid one ends the process.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    CRY_UUID_VARIANT_RESERVED_FOR_NCS,
    CRY_UUID_VARIANT_STANDARD,
    CRY_UUID_VARIANT_RESERVED_FOR_MICROSOFT,
    CRY_UUID_VARIANT_RESERVED_FOR_FUTURE,
};

// Each is one less than the number in a UUID's version field.
enum : int64_t {
    CRY_UUID_VERSION_TIME_BASED,
    CRY_UUID_VERSION_RESERVED_FOR_DCE,
    CRY_UUID_VERSION_NAME_BASED_MD5,
    CRY_UUID_VERSION_RANDOM_NUMBER_BASED,
    CRY_UUID_VERSION_NAME_BASED_SHA1,
};

constexpr int64_t CRY_UUID_STRING_FLAG_UPPERCASE = 1;
constexpr int64_t CRY_UUID_STRING_FLAG_LOW_LINE = 2;       // "_" in place of "-"
constexpr int64_t CRY_UUID_STRING_FLAG_CURLY_BRACKET = 4;  // the three enclosures, from the inside out
constexpr int64_t CRY_UUID_STRING_FLAG_APOSTROPHE = 8;
constexpr int64_t CRY_UUID_STRING_FLAG_QUOTATION_MARK = 16;

constexpr bool CRY_UUID_VARIANT_OK(int64_t variant) {
    return variant >= 0 && variant <= CRY_UUID_VARIANT_RESERVED_FOR_FUTURE;
}

constexpr bool CRY_UUID_VERSION_OK(int64_t version) {
    return version >= 0 && version <= CRY_UUID_VERSION_NAME_BASED_SHA1;
}

extern "C" {
void cry___UuidVariantStartup();
void cry___UuidVariantShutdown();
int64_t cryUuidVariantFromString(PbString* pbs);
New<PbString> cryUuidVariantToString(int64_t variant);

void cry___UuidVersionStartup();
void cry___UuidVersionShutdown();
int64_t cryUuidVersionFromString(PbString* pbs);
New<PbString> cryUuidVersionToString(int64_t version);

void cry___UuidStringFlagsStartup();
void cry___UuidStringFlagsShutdown();
int64_t cryUuidStringFlagsNormalize(int64_t flags);
int64_t cryUuidStringFlagsFromString(PbString* pbs);
New<PbString> cryUuidStringFlagsToString(int64_t flags);
}
