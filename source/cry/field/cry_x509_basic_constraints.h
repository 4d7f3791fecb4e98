// Whether a certificate is an authority's, and how many more may follow below it. It is a value: any thread may read
// it, and setters copy a shared one first. A null argument ends the process.
#pragma once
#include <openssl/x509v3.h>
#include "pb/base/store/pb_store.h"

extern "C" {
PB_TYPE(CryX509BasicConstraints, cryX509BasicConstraints, cry, CRY_X509_BASIC_CONSTRAINTS);
New<CryX509BasicConstraints> cryX509BasicConstraintsCreate();
New<CryX509BasicConstraints> cryX509BasicConstraintsCreateFrom(CryX509BasicConstraints* source);
New<CryX509BasicConstraints> cry___X509BasicConstraintsCreateFromOpensslBasicConstraints(
    const BASIC_CONSTRAINTS* extension);
New<PbStore> cryX509BasicConstraintsStore(CryX509BasicConstraints* constraints);
New<CryX509BasicConstraints> cryX509BasicConstraintsRestore(PbStore* store);

int cryX509BasicConstraintsCA(CryX509BasicConstraints* constraints);
void cryX509BasicConstraintsSetCA(Ref<CryX509BasicConstraints>* constraints, int ca);

// The most intermediate certificates below this one; -1 when there is no limit. Setting a negative one ends the
// process.
int64_t cryX509BasicConstraintsPathlen(CryX509BasicConstraints* constraints);
int cryX509BasicConstraintsHasPathlen(CryX509BasicConstraints* constraints);
void cryX509BasicConstraintsSetPathlen(Ref<CryX509BasicConstraints>* constraints, int64_t pathlen);
void cryX509BasicConstraintsDelPathlen(Ref<CryX509BasicConstraints>* constraints);
}
