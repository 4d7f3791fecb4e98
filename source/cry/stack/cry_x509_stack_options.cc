#include "cry/stack/cry_x509_stack_options.h"
#include "pb/base/store/pb_store.h"

struct CryX509StackOptions : pb::Object<CryX509StackOptions, cry___sort_CRY_X509_STACK_OPTIONS> {
    pb::Setting<int64_t> identityMode{CRY_X509_STACK_IDENTITY_MODE_FIXED};
    Ref<CryX509Identity> identity;
    Ref<PbIdentifier> vaultIdentifier;
    pb::Setting<int64_t> trustMode{CRY_X509_STACK_TRUST_MODE_FIXED};
    Ref<CryX509Certificates> synchronizedCertificates = cryX509CertificatesCreate();
    Ref<CryX509Certificates> trustedCertificates = cryX509CertificatesCreate();
    Ref<CryX509Sans> trustedSans = cryX509SansCreate();
    pb::Setting<int64_t> policyFlags{0};

    auto operator<=>(const CryX509StackOptions&) const = default;
};

PB_DEFINE_TYPE(CryX509StackOptions, cryX509StackOptions, cry, CRY_X509_STACK_OPTIONS);

New<CryX509StackOptions> cryX509StackOptionsCreate() { return pb::make<CryX509StackOptions>(); }

New<CryX509StackOptions> cryX509StackOptionsCreateFrom(CryX509StackOptions* source) {
    PB_CHECK( source );
    return pb::make<CryX509StackOptions>(*source);
}

static void putUnlessEmpty(Ref<PbStore>* store, const char* key, CryX509Certificates* certs) {
    if (cryX509CertificatesCertificatesLength(certs) > 0) pb::put(store, key, Ref(cryX509CertificatesStore(certs)));
}

New<PbStore> cryX509StackOptionsStore(CryX509StackOptions* opt, int includeDefaults, int includePrivateKey) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "identityMode", opt->identityMode, includeDefaults, cryX509StackIdentityModeToString);
    if (opt->identity) pb::put(&store, "identity", Ref(cryX509IdentityStore(opt->identity, includePrivateKey)));
    pb::put(&store, "identityVaultIdentifier", opt->vaultIdentifier, pbIdentifierString);
    pb::put(&store, "trustMode", opt->trustMode, includeDefaults, cryX509StackTrustModeToString);
    putUnlessEmpty(&store, "synchronizedTrustedCertificates", opt->synchronizedCertificates);
    putUnlessEmpty(&store, "trustedCertificates", opt->trustedCertificates);
    if (!cry::isEmpty(opt->trustedSans)) pb::put(&store, "trustedSans", opt->trustedSans, cryX509SansStore);
    pb::put(&store, "policyFlags", opt->policyFlags, includeDefaults, cryX509PolicyFlagsToString);
    return store;
}

// Null when no names are stored. A text in place of the list counts as an entry, which can't be read: without it, peers
// of any name would be let in.
static New<PbStore> storedTrustedSans(PbStore* store) {
    Ref<PbString> text = pbStoreValueCstr(store, "trustedSans", -1);
    if (!text || pbStringLength(text) == 0) return pbStoreStoreCstr(store, "trustedSans", -1);
    pb___StoreReadingResultCstr(store, "trustedSans", -1, PB_FALSE);
    Ref<PbStore> list = pbStoreCreateArray();
    pbStoreAppendValue(&list, text);
    return list;
}

New<CryX509StackOptions> cryX509StackOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CryX509StackOptions> opt = cryX509StackOptionsCreate();
    pb::restore(store, "identityMode", opt->identityMode, cryX509StackIdentityModeFromString);
    pb::restore(store, "identity", opt->identity, cryX509IdentityRestore);
    pb::restore(store, "identityVaultIdentifier", opt->vaultIdentifier, pbIdentifierTryCreateFromString);
    pb::restore(store, "trustMode", opt->trustMode, cryX509StackTrustModeFromString);
    pb::restore(store, "synchronizedTrustedCertificates", opt->synchronizedCertificates, cryX509CertificatesRestore);
    pb::restore(store, "trustedCertificates", opt->trustedCertificates, cryX509CertificatesRestore);
    if (Ref<PbStore> sans = storedTrustedSans(store)) opt->trustedSans = cryX509SansRestore(sans);
    pb::restore(store, "policyFlags", opt->policyFlags, cryX509PolicyFlagsFromString);
    return opt;
}

PB_SETTING(cryX509StackOptions, opt, IdentityMode, identityMode, mode, CRY_X509_STACK_IDENTITY_MODE_OK( mode ));
PB_OPTIONAL(cryX509StackOptions, opt, Identity, identity, identity, identity);
PB_OPTIONAL(cryX509StackOptions, opt, IdentityVaultIdentifier, vaultIdentifier, identifier, identifier);
PB_SETTING(cryX509StackOptions, opt, TrustMode, trustMode, mode, CRY_X509_STACK_TRUST_MODE_OK( mode ));
PB_FIELD(cryX509StackOptions, opt, SynchronizedTrustedCertificates, synchronizedCertificates, certs, certs);
PB_FIELD(cryX509StackOptions, opt, TrustedCertificates, trustedCertificates, certs, certs);
PB_FIELD(cryX509StackOptions, opt, TrustedSans, trustedSans, sans, sans);
PB_GET(cryX509StackOptions, opt, PolicyFlags, policyFlags);
PB_DEFAULT(cryX509StackOptions, opt, PolicyFlags, policyFlags);

void cryX509StackOptionsSetPolicyFlags(Ref<CryX509StackOptions>* opt, int64_t flags) {
    PB_EDIT( opt ).policyFlags = cryX509PolicyFlagsNormalize(flags);
}
