// A set of subject alternative names, in their order. Names that differ only in case are two members, though they
// match. It is a value: any thread may read it, and changing functions copy a shared set first. A null argument and an
// index outside the set end the process.
//
// A stored entry that can't be read, such as a mistyped name, is no member, but the set keeps it and stores it again.
#pragma once
#include <openssl/x509v3.h>
#include "cry/field/cry_x509_san.h"
#include "pb/base/value/pb_vector.h"

extern "C" {
PB_TYPE(CryX509Sans, cryX509Sans, cry, CRY_X509_SANS);
New<CryX509Sans> cryX509SansCreate();
New<CryX509Sans> cryX509SansCreateFrom(CryX509Sans* source);
// Takes the addresses and the DNS names, these in Unicode and, where they stay the same name, case-folded. Invalid ones
// and other kinds are left out, and so is a name that is not ASCII, holds a NUL or has more than 255 bytes.
New<CryX509Sans> cry___X509SansCreateFromOpensslSubjectAltNames(const GENERAL_NAMES* names);
New<PbStore> cryX509SansStore(CryX509Sans* sans);
New<CryX509Sans> cryX509SansRestore(PbStore* store);

int64_t cryX509SansLength(CryX509Sans* sans);
New<CryX509San> cryX509SansAt(CryX509Sans* sans, int64_t index);
int cryX509SansHas(CryX509Sans* sans, CryX509San* san);
New<PbVector> cryX509SansVector(CryX509Sans* sans);

void cryX509SansSet(Ref<CryX509Sans>* sans, CryX509San* san);
void cryX509SansInclude(Ref<CryX509Sans>* sans, CryX509Sans* source);
void cryX509SansSetVector(Ref<CryX509Sans>* sans, PbVector* vec);  // in place of all members
void cryX509SansDel(Ref<CryX509Sans>* sans, CryX509San* san);
void cryX509SansClear(Ref<CryX509Sans>* sans);

// Whether cryX509SanEqualsWildcard holds for any member of the one and any of the other.
int cryX509SansHasMatch(CryX509Sans* sansA, CryX509Sans* sansB, int wildcard);
}

namespace cry {
// The names of a certificate. Null when the extension is missing, stands there twice or does not decode.
Ref<CryX509Sans> sansOf(const X509* x509);

// Whether the set has neither a member nor an entry that can't be read.
bool isEmpty(CryX509Sans* sans);
}  // namespace cry
