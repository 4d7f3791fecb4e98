#include "ins/options/ins_stack_options.h"
#include "cs/object/cs_object_record.h"
#include "pb/base/store/pb_store.h"

struct InsStackOptions : pb::Object<InsStackOptions, ins___sort_INS_STACK_OPTIONS> {
    int64_t defaults = INS_STACK_DEFAULTS_STANDARD;
    Ref<CryX509Stack> cryX509Stack;
    Ref<PbString> cryX509StackName;
    pb::Setting<int64_t> fallbackMode{INS_STACK_CRY_X509_STACK_FALLBACK_MODE_BLANK};
    pb::Setting<int64_t> flags{INS_STACK_FLAG_DISABLE_TLS_V1 | INS_STACK_FLAG_DISABLE_TLS_V1_1};
    pb::Setting<int64_t> certificateFlags{0};
    pb::Setting<bool> disablePurposeVerification{true};
    pb::Setting<int64_t> handshakeTimeout{10000};
    pb::Setting<int64_t> dtlsMaxDatagram{1400};
    pb::Setting<int64_t> dtlsRenegotiateInterval{-1};
    bool dtlsDebug = false;
    pb::Setting<int64_t> securityLevel{INS_STACK_OPENSSL_SECURITY_LEVEL_SYSTEM};
    Ref<PbString> cipherList;
};

PB_DEFINE_TYPE(InsStackOptions, insStackOptions, ins, INS_STACK_OPTIONS);

New<InsStackOptions> insStackOptionsCreate() { return pb::make<InsStackOptions>(); }

New<InsStackOptions> insStackOptionsCreateFrom(InsStackOptions* source) {
    PB_CHECK( source );
    return pb::make<InsStackOptions>(*source);
}

New<PbStore> insStackOptionsStore(InsStackOptions* options, int includeDefaults) {
    PB_CHECK( options );
    Ref<PbStore> store = pbStoreCreate();
    if (includeDefaults || options->defaults != INS_STACK_DEFAULTS_STANDARD)
        pb::put(&store, "defaults", options->defaults, insStackDefaultsToString);
    pb::put(&store, "cryX509StackName", options->cryX509StackName);
    pb::put(&store, "cryX509StackFallbackMode", options->fallbackMode, includeDefaults,
            insStackCryX509StackFallbackModeToString);
    pb::put(&store, "flags", options->flags, includeDefaults, insStackFlagsToString);
    pb::put(&store, "certificateFlags", options->certificateFlags, includeDefaults, insStackCertificateFlagsToString);
    pb::put(&store, "disablePurposeVerification", options->disablePurposeVerification, includeDefaults);
    pb::put(&store, "handshakeTimeout", options->handshakeTimeout, includeDefaults);
    pb::put(&store, "dtlsMaxDatagram", options->dtlsMaxDatagram, includeDefaults);
    pb::put(&store, "dtlsRenegotiateInterval", options->dtlsRenegotiateInterval, includeDefaults);
    if (includeDefaults || options->dtlsDebug) pb::put(&store, "dtlsDebug", options->dtlsDebug);
    pb::put(&store, "opensslSecurityLevel", options->securityLevel, includeDefaults,
            insStackOpensslSecurityLevelToString);
    pb::put(&store, "opensslCipherList", options->cipherList);
    return store;
}

New<InsStackOptions> insStackOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InsStackOptions> options = insStackOptionsCreate();
    int64_t defaults = INS_STACK_DEFAULTS_STANDARD;
    pb::restore(store, "defaults", defaults, insStackDefaultsFromString);
    insStackOptionsSetDefaults(&options, defaults);

    auto isPositive = [](int64_t value) { return value > 0; };
    auto isPositiveOrNone = [](int64_t value) { return value > 0 || value == -1; };
    pb::take(store, "cryX509StackName", options->cryX509StackName, csObjectRecordNameOk);
    pb::restore(store, "cryX509StackFallbackMode", options->fallbackMode, insStackCryX509StackFallbackModeFromString);
    pb::restore(store, "flags", options->flags, insStackFlagsFromString);
    pb::restore(store, "certificateFlags", options->certificateFlags, insStackCertificateFlagsFromString);
    pb::take(store, "disablePurposeVerification", options->disablePurposeVerification);
    pb::take(store, "handshakeTimeout", options->handshakeTimeout, isPositive);
    pb::take(store, "dtlsMaxDatagram", options->dtlsMaxDatagram, isPositive);
    pb::take(store, "dtlsRenegotiateInterval", options->dtlsRenegotiateInterval, isPositiveOrNone);
    pb::take(store, "dtlsDebug", options->dtlsDebug);
    pb::restore(store, "opensslSecurityLevel", options->securityLevel, insStackOpensslSecurityLevelFromString);
    pb::take(store, "opensslCipherList", options->cipherList);
    return options;
}

PB_GET(insStackOptions, options, Defaults, defaults);

void insStackOptionsSetDefaults(Ref<InsStackOptions>* options, int64_t dflt) {
    InsStackOptions& edited = PB_EDIT( options );
    PB_CHECK( INS_STACK_DEFAULTS_OK( dflt ) );
    edited.defaults = dflt;
    if (dflt == INS_STACK_DEFAULTS_DTLS_SRTP) {
        edited.fallbackMode.setDefault(INS_STACK_CRY_X509_STACK_FALLBACK_MODE_DTLS_SRTP);
        edited.certificateFlags.setDefault(INS_STACK_CERTIFICATE_FLAG_DONT_VALIDATE_CLIENT |
                                           INS_STACK_CERTIFICATE_FLAG_DONT_VALIDATE_SERVER);
    } else {
        edited.fallbackMode.setDefault(INS_STACK_CRY_X509_STACK_FALLBACK_MODE_BLANK);
        edited.certificateFlags.setDefault(0);
    }
}

PB_GET(insStackOptions, options, Flags, flags);
PB_DEFAULT(insStackOptions, options, Flags, flags);

void insStackOptionsSetFlags(Ref<InsStackOptions>* options, int64_t flags) {
    PB_EDIT( options ).flags = insStackFlagsNormalize(flags);
}

PB_GET(insStackOptions, options, CertificateFlags, certificateFlags);
PB_DEFAULT(insStackOptions, options, CertificateFlags, certificateFlags);

void insStackOptionsSetCertificateFlags(Ref<InsStackOptions>* options, int64_t flags) {
    PB_EDIT( options ).certificateFlags = insStackCertificateFlagsNormalize(flags);
}

PB_OPTIONAL(insStackOptions, options, CryX509Stack, cryX509Stack, stack, stack);
PB_OPTIONAL(insStackOptions, options, CryX509StackName, cryX509StackName, stackName, csObjectRecordNameOk( stackName ));
PB_SETTING(insStackOptions, options, CryX509StackFallbackMode, fallbackMode, fallbackMode,
           INS_STACK_CRY_X509_STACK_FALLBACK_MODE_OK( fallbackMode ));
PB_SETTING(insStackOptions, options, DisablePurposeVerification, disablePurposeVerification, disable);
PB_SETTING(insStackOptions, options, HandshakeTimeout, handshakeTimeout, handshakeTimeout, handshakeTimeout > 0);
PB_SETTING(insStackOptions, options, DtlsMaxDatagram, dtlsMaxDatagram, maxDatagram, maxDatagram > 0);
PB_LIMIT(insStackOptions, options, DtlsRenegotiateInterval, dtlsRenegotiateInterval, renegotiateInterval,
         renegotiateInterval > 0);
PB_FIELD(insStackOptions, options, DtlsDebug, dtlsDebug, debug);
PB_SETTING(insStackOptions, options, OpensslSecurityLevel, securityLevel, securityLevel,
           INS_STACK_OPENSSL_SECURITY_LEVEL_OK( securityLevel ));
PB_OPTIONAL(insStackOptions, options, OpensslCipherList, cipherList, cipherList, cipherList);
