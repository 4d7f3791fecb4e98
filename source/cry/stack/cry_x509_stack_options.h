// The configuration of an X.509 stack. By default it has no identity and trusts nobody. It is a value: any thread may
// read it, and setters copy shared options first. A setting that was set to its default value differs from one that was
// never set. A null argument and an invalid mode end the process.
#pragma once
#include "cry/identity/cry_x509_identity.h"
#include "cry/stack/cry_x509_policy_flags.h"
#include "cry/stack/cry_x509_stack_modes.h"
#include "pb/base/value/pb_identifier.h"

extern "C" {
PB_TYPE(CryX509StackOptions, cryX509StackOptions, cry, CRY_X509_STACK_OPTIONS);
New<CryX509StackOptions> cryX509StackOptionsCreate();
New<CryX509StackOptions> cryX509StackOptionsCreateFrom(CryX509StackOptions* source);
New<PbStore> cryX509StackOptionsStore(CryX509StackOptions* opt, int includeDefaults, int includePrivateKey);
New<CryX509StackOptions> cryX509StackOptionsRestore(PbStore* store);

int64_t cryX509StackOptionsIdentityMode(CryX509StackOptions* opt);
int cryX509StackOptionsIdentityModeDefault(CryX509StackOptions* opt);
void cryX509StackOptionsSetIdentityMode(Ref<CryX509StackOptions>* opt, int64_t mode);
void cryX509StackOptionsSetIdentityModeDefault(Ref<CryX509StackOptions>* opt);

// For the identity mode FIXED. Null when absent.
New<CryX509Identity> cryX509StackOptionsIdentity(CryX509StackOptions* opt);
int cryX509StackOptionsHasIdentity(CryX509StackOptions* opt);
void cryX509StackOptionsSetIdentity(Ref<CryX509StackOptions>* opt, CryX509Identity* identity);
void cryX509StackOptionsDelIdentity(Ref<CryX509StackOptions>* opt);

// For the identity mode VAULT. Null when absent.
New<PbIdentifier> cryX509StackOptionsIdentityVaultIdentifier(CryX509StackOptions* opt);
int cryX509StackOptionsHasIdentityVaultIdentifier(CryX509StackOptions* opt);
void cryX509StackOptionsSetIdentityVaultIdentifier(Ref<CryX509StackOptions>* opt, PbIdentifier* identifier);
void cryX509StackOptionsDelIdentityVaultIdentifier(Ref<CryX509StackOptions>* opt);

int64_t cryX509StackOptionsTrustMode(CryX509StackOptions* opt);
int cryX509StackOptionsTrustModeDefault(CryX509StackOptions* opt);
void cryX509StackOptionsSetTrustMode(Ref<CryX509StackOptions>* opt, int64_t mode);
void cryX509StackOptionsSetTrustModeDefault(Ref<CryX509StackOptions>* opt);

// Trusted in every mode.
New<CryX509Certificates> cryX509StackOptionsTrustedCertificates(CryX509StackOptions* opt);
void cryX509StackOptionsSetTrustedCertificates(Ref<CryX509StackOptions>* opt, CryX509Certificates* certs);

// For the trust mode SYNCHRONIZED.
New<CryX509Certificates> cryX509StackOptionsSynchronizedTrustedCertificates(CryX509StackOptions* opt);
void cryX509StackOptionsSetSynchronizedTrustedCertificates(Ref<CryX509StackOptions>* opt, CryX509Certificates* certs);

// Unless the set is empty, the certificate of every peer must match one of these. A restored set that has no member but
// an entry that can't be read is not empty: it lets nobody in.
New<CryX509Sans> cryX509StackOptionsTrustedSans(CryX509StackOptions* opt);
void cryX509StackOptionsSetTrustedSans(Ref<CryX509StackOptions>* opt, CryX509Sans* sans);

// They count for every peer, together with those of its policy.
int64_t cryX509StackOptionsPolicyFlags(CryX509StackOptions* opt);
int cryX509StackOptionsPolicyFlagsDefault(CryX509StackOptions* opt);
void cryX509StackOptionsSetPolicyFlags(Ref<CryX509StackOptions>* opt, int64_t flags);
void cryX509StackOptionsSetPolicyFlagsDefault(Ref<CryX509StackOptions>* opt);
}
