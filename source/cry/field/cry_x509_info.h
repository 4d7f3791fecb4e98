// The fields of a certificate, decoded. Each may be absent: an object is then null, and flags are 0. It is a value: any
// thread may read it, and setters copy a shared one first. A null argument ends the process.
#pragma once
#include "cry/field/cry_x509_basic_constraints.h"
#include "cry/field/cry_x509_decode.h"
#include "cry/field/cry_x509_extended_key_usage.h"
#include "cry/field/cry_x509_key_usage.h"
#include "cry/field/cry_x509_netscape_cert_type.h"
#include "cry/field/cry_x509_sans.h"

extern "C" {
PB_TYPE(CryX509Info, cryX509Info, cry, CRY_X509_INFO);
New<CryX509Info> cryX509InfoCreate();
New<CryX509Info> cryX509InfoCreateFrom(CryX509Info* source);
// A field that does not decode is absent. So is a serial number of more than 1024 bytes, where RFC 5280 allows 20: the
// time to write it in decimal grows with the square of its length, and a peer chooses it.
New<CryX509Info> cry___X509InfoCreateFromOpensslX509(const X509* x509);
New<PbStore> cryX509InfoStore(CryX509Info* info);
New<CryX509Info> cryX509InfoRestore(PbStore* store);

int cryX509ValidateX509Name(PbString* name);  // whether it may be a subject or an issuer: every text may

New<PbString> cryX509InfoSubject(CryX509Info* info);
int cryX509InfoHasSubject(CryX509Info* info);
void cryX509InfoSetSubject(Ref<CryX509Info>* info, PbString* subject);
void cryX509InfoDelSubject(Ref<CryX509Info>* info);

New<PbString> cryX509InfoIssuer(CryX509Info* info);
int cryX509InfoHasIssuer(CryX509Info* info);
void cryX509InfoSetIssuer(Ref<CryX509Info>* info, PbString* issuer);
void cryX509InfoDelIssuer(Ref<CryX509Info>* info);

New<BnInt> cryX509InfoSerialNumber(CryX509Info* info);
int cryX509InfoHasSerialNumber(CryX509Info* info);
void cryX509InfoSetSerialNumber(Ref<CryX509Info>* info, BnInt* serialNumber);
void cryX509InfoDelSerialNumber(Ref<CryX509Info>* info);

New<PbTime> cryX509InfoValidFrom(CryX509Info* info);
int cryX509InfoHasValidFrom(CryX509Info* info);
void cryX509InfoSetValidFrom(Ref<CryX509Info>* info, PbTime* validFrom);
void cryX509InfoDelValidFrom(Ref<CryX509Info>* info);

New<PbTime> cryX509InfoValidUntil(CryX509Info* info);
int cryX509InfoHasValidUntil(CryX509Info* info);
void cryX509InfoSetValidUntil(Ref<CryX509Info>* info, PbTime* validUntil);
void cryX509InfoDelValidUntil(Ref<CryX509Info>* info);

New<CryX509BasicConstraints> cryX509InfoBasicConstraints(CryX509Info* info);
int cryX509InfoHasBasicConstraints(CryX509Info* info);
void cryX509InfoSetBasicConstraints(Ref<CryX509Info>* info, CryX509BasicConstraints* constraints);
void cryX509InfoDelBasicConstraints(Ref<CryX509Info>* info);

int64_t cryX509InfoKeyUsage(CryX509Info* info);
int cryX509InfoHasKeyUsage(CryX509Info* info);
void cryX509InfoSetKeyUsage(Ref<CryX509Info>* info, int64_t flags);
void cryX509InfoDelKeyUsage(Ref<CryX509Info>* info);

int64_t cryX509InfoExtendedKeyUsage(CryX509Info* info);
int cryX509InfoHasExtendedKeyUsage(CryX509Info* info);
void cryX509InfoSetExtendedKeyUsage(Ref<CryX509Info>* info, int64_t flags);
void cryX509InfoDelExtendedKeyUsage(Ref<CryX509Info>* info);

int64_t cryX509InfoNetscapeCertType(CryX509Info* info);
int cryX509InfoHasNetscapeCertType(CryX509Info* info);
void cryX509InfoSetNetscapeCertType(Ref<CryX509Info>* info, int64_t flags);
void cryX509InfoDelNetscapeCertType(Ref<CryX509Info>* info);

New<CryX509Sans> cryX509InfoSans(CryX509Info* info);
int cryX509InfoHasSans(CryX509Info* info);
void cryX509InfoSetSans(Ref<CryX509Info>* info, CryX509Sans* sans);
void cryX509InfoDelSans(Ref<CryX509Info>* info);
}
