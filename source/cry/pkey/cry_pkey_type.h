// The kinds of keys that this module can generate and sign with. Keys of other kinds can still be read and stored.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t { CRY_PKEY_TYPE_RSA, CRY_PKEY_TYPE_EC };

constexpr bool CRY_PKEY_TYPE_OK(int64_t type) { return type >= 0 && type <= CRY_PKEY_TYPE_EC; }

extern "C" {
void cry___PkeyTypeStartup();
void cry___PkeyTypeShutdown();

// The From functions give -1 for what they don't know. An invalid type ends the process.
int64_t cryPkeyTypeFromString(PbString* pbs);
New<PbString> cryPkeyTypeToString(int64_t type);
int64_t cry___PkeyTypeFromOpensslNid(int nid);
int cry___PkeyTypeToOpensslNid(int64_t type);
}
