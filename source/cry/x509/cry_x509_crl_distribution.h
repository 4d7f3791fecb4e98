// A place where a certificate says that its revocation list is published. It never changes, so any thread may read it.
// A null argument ends the process, unless it is called optional.
#pragma once
#include "cry/x509/cry_x509_certificate.h"

extern "C" {
PB_TYPE(CryX509CrlDistribution, cryX509CrlDistribution, cry, CRY_X509_CRL_DISTRIBUTION);
New<CryX509CrlDistribution> cryX509CrlDistributionCreate(PbVector* uris, PbVector* optionalIssuers);
New<CryX509CrlDistribution> cryX509CrlDistributionCreateFrom(CryX509CrlDistribution* source);

// Vectors of strings. An issuer reads "/O=Example Org/CN=Example CA"; their vector is null when there are none.
New<PbVector> cryX509CrlDistributionUris(CryX509CrlDistribution* point);
New<PbVector> cryX509CrlDistributionIssuers(CryX509CrlDistribution* point);
int cryX509CrlDistributionHasIssuers(CryX509CrlDistribution* point);

// There is no stored form: the store is empty, and none restores.
New<PbStore> cryX509CrlDistributionStore(CryX509CrlDistribution* point);
New<CryX509CrlDistribution> cryX509CrlDistributionTryRestore(PbStore* store);

// The points of a certificate that have a URI, or null when none has.
New<PbVector> cryX509CertificateRevocationListDistribution(CryX509Certificate* cert);
}
