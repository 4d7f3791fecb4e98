// Where an X.509 stack takes its identity and its trust from. FromString gives -1 for an unknown name, and ToString of
// an invalid mode ends the process.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    CRY_X509_STACK_IDENTITY_MODE_FIXED,     // the identity in the options, if there is one
    CRY_X509_STACK_IDENTITY_MODE_GENERATE,  // a self-signed one, made anew every 14 days
    CRY_X509_STACK_IDENTITY_MODE_VAULT,     // the item of the vault that the options name
};

enum : int64_t {
    CRY_X509_STACK_TRUST_MODE_FIXED,         // the trusted certificates in the options
    CRY_X509_STACK_TRUST_MODE_SYSTEM,        // those, and the operating system's
    CRY_X509_STACK_TRUST_MODE_SYNCHRONIZED,  // those, and the synchronized ones in the options
};

constexpr bool CRY_X509_STACK_IDENTITY_MODE_OK(int64_t mode) {
    return mode >= 0 && mode <= CRY_X509_STACK_IDENTITY_MODE_VAULT;
}

constexpr bool CRY_X509_STACK_TRUST_MODE_OK(int64_t mode) {
    return mode >= 0 && mode <= CRY_X509_STACK_TRUST_MODE_SYNCHRONIZED;
}

extern "C" {
void cry___X509StackIdentityModeStartup();
void cry___X509StackIdentityModeShutdown();
int64_t cryX509StackIdentityModeFromString(PbString* pbs);
New<PbString> cryX509StackIdentityModeToString(int64_t mode);

void cry___X509StackTrustModeStartup();
void cry___X509StackTrustModeShutdown();
int64_t cryX509StackTrustModeFromString(PbString* pbs);
New<PbString> cryX509StackTrustModeToString(int64_t mode);
}
