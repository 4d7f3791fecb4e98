/*
 * Holds the options from which a stack is made, and moves them to and from a PbStore. Most fields
 * are settings that pair a value with a default, and the chosen set of defaults decides two of
 * those defaults. Storing and restoring share one list of fields, while the set of defaults and
 * the debug switch are handled apart from it. Restoring applies the set of defaults before it
 * reads the listed fields.
 */
#include "ins/options/ins_stack_options.h"
#include "cs/object/cs_object_record.h"
#include "pb/base/store/pb_store_fields.h"

struct InsStackOptions : pb::Object<InsStackOptions, ins___sort_INS_STACK_OPTIONS> {
    int64_t defaults = INS_STACK_DEFAULTS_STANDARD;
    Ref<CryX509Stack> cryX509Stack;
    Ref<PbString> cryX509StackName;
    pb::Setting<int64_t> fallbackMode{INS_STACK_CRY_X509_STACK_FALLBACK_MODE_BLANK};
    // Leaves TLS 1.2, TLS 1.3 and both DTLS versions enabled.
    pb::Setting<int64_t> flags{INS_STACK_FLAG_DISABLE_TLS_V1 | INS_STACK_FLAG_DISABLE_TLS_V1_1};
    pb::Setting<int64_t> certificateFlags{0};
    pb::Setting<bool> disablePurposeVerification{true};
    // In milliseconds, so ten seconds.
    pb::Setting<int64_t> handshakeTimeout{10000};
    pb::Setting<int64_t> dtlsMaxDatagram{1400};
    pb::Setting<int64_t> dtlsRenegotiateInterval{-1};
    bool dtlsDebug = false;
    pb::Setting<int64_t> securityLevel{INS_STACK_OPENSSL_SECURITY_LEVEL_SYSTEM};
    Ref<PbString> cipherList;

    // Goes through the fields that a store can carry, each with its key and, where needed, a check
    // or a pair of converters to and from text. A field added here is both written and read. The
    // cryX509Stack object is left out, so options restored from a store have at most the name of a
    // stack.
    void eachField(auto with) {
        with("cryX509StackName", cryX509StackName, csObjectRecordNameOk);
        with("cryX509StackFallbackMode", fallbackMode, insStackCryX509StackFallbackModeToString,
             insStackCryX509StackFallbackModeFromString);
        with("flags", flags, insStackFlagsToString, insStackFlagsFromString);
        with("certificateFlags", certificateFlags, insStackCertificateFlagsToString,
             insStackCertificateFlagsFromString);
        with("disablePurposeVerification", disablePurposeVerification);
        with("handshakeTimeout", handshakeTimeout, [](int64_t msec) { return msec > 0; });
        with("dtlsMaxDatagram", dtlsMaxDatagram, [](int64_t size) { return size > 0; });
        // Here -1, the initial default, is valid beside the positive intervals, but 0 is not.
        with("dtlsRenegotiateInterval", dtlsRenegotiateInterval, [](int64_t msec) { return msec > 0 || msec == -1; });
        with("opensslSecurityLevel", securityLevel, insStackOpensslSecurityLevelToString,
             insStackOpensslSecurityLevelFromString);
        with("opensslCipherList", cipherList);
    }
};

PB_DEFINE_TYPE(InsStackOptions, insStackOptions, ins, INS_STACK_OPTIONS);

New<InsStackOptions> insStackOptionsCreate() { return pb::make<InsStackOptions>(); }

New<InsStackOptions> insStackOptionsCreateFrom(InsStackOptions* source) {
    PB_CHECK( source );
    // Copies the references, not what they refer to: both options then share one CryX509Stack.
    return pb::make<InsStackOptions>(*source);
}

New<PbStore> insStackOptionsStore(InsStackOptions* options, int includeDefaults) {
    PB_CHECK( options );
    Ref<PbStore> store = pb::storeFields(options, includeDefaults);
    // Written even without includeDefaults when it isn't STANDARD, since the fields left out as
    // defaults depend on it. Without this key, bare DTLS_SRTP options would come back with the
    // BLANK fallback mode and with validation on.
    if (includeDefaults || options->defaults != INS_STACK_DEFAULTS_STANDARD)
        pb::put(&store, "defaults", options->defaults, insStackDefaultsToString);
    if (includeDefaults || options->dtlsDebug) pb::put(&store, "dtlsDebug", options->dtlsDebug);
    return store;
}

New<InsStackOptions> insStackOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InsStackOptions> options = insStackOptionsCreate();
    int64_t defaults = INS_STACK_DEFAULTS_STANDARD;
    pb::restore(store, "defaults", defaults, insStackDefaultsFromString);
    // Must come before restoreFields, so that fields missing from the store get the defaults of
    // the right set. A store that holds only DTLS_SRTP as its defaults yields certificate flags
    // 0xC, not 0.
    insStackOptionsSetDefaults(&options, defaults);
    pb::take(store, "dtlsDebug", options->dtlsDebug);
    return pb::restoreFields(store, options);
}

PB_GET(insStackOptions, options, Defaults, defaults);

// Changes the defaults of two settings and leaves the other settings alone. An invalid set ends
// the process.
void insStackOptionsSetDefaults(Ref<InsStackOptions>* options, int64_t dflt) {
    InsStackOptions& edited = PB_EDIT( options );
    PB_CHECK( INS_STACK_DEFAULTS_OK( dflt ) );
    edited.defaults = dflt;
    if (dflt == INS_STACK_DEFAULTS_DTLS_SRTP) {
        edited.fallbackMode.setDefault(INS_STACK_CRY_X509_STACK_FALLBACK_MODE_DTLS_SRTP);
        edited.certificateFlags.setDefault(INS_STACK_CERTIFICATE_FLAG_DONT_VALIDATE_CLIENT |
                                           INS_STACK_CERTIFICATE_FLAG_DONT_VALIDATE_SERVER);
    } else {
        // Needed when options go back from DTLS_SRTP to STANDARD, which would otherwise keep the
        // generated identity and the disabled validation as defaults.
        edited.fallbackMode.setDefault(INS_STACK_CRY_X509_STACK_FALLBACK_MODE_BLANK);
        edited.certificateFlags.setDefault(0);
    }
}

PB_GET(insStackOptions, options, Flags, flags);
PB_DEFAULT(insStackOptions, options, Flags, flags);

void insStackOptionsSetFlags(Ref<InsStackOptions>* options, int64_t flags) {
    // Normalized on the way in, so that the getter returns the normal form, which may differ from
    // what the caller passed.
    PB_EDIT( options ).flags = insStackFlagsNormalize(flags);
}

PB_GET(insStackOptions, options, CertificateFlags, certificateFlags);
PB_DEFAULT(insStackOptions, options, CertificateFlags, certificateFlags);

void insStackOptionsSetCertificateFlags(Ref<InsStackOptions>* options, int64_t flags) {
    // A caller that sets 0x3 reads back 0x1, for instance.
    PB_EDIT( options ).certificateFlags = insStackCertificateFlagsNormalize(flags);
}

PB_OPTIONAL(insStackOptions, options, CryX509Stack, cryX509Stack, stack, stack);
// The name must pass the same check here as in eachField.
PB_OPTIONAL(insStackOptions, options, CryX509StackName, cryX509StackName, stackName, csObjectRecordNameOk( stackName ));
PB_SETTING(insStackOptions, options, CryX509StackFallbackMode, fallbackMode, fallbackMode,
           INS_STACK_CRY_X509_STACK_FALLBACK_MODE_OK( fallbackMode ));
PB_SETTING(insStackOptions, options, DisablePurposeVerification, disablePurposeVerification, disable);
// This bound and those of the next two settings repeat the checks in eachField. Change both places
// together, or a value that a setter accepts could fail to come back from a store.
PB_SETTING(insStackOptions, options, HandshakeTimeout, handshakeTimeout, handshakeTimeout, handshakeTimeout > 0);
PB_SETTING(insStackOptions, options, DtlsMaxDatagram, dtlsMaxDatagram, maxDatagram, maxDatagram > 0);
PB_LIMIT(insStackOptions, options, DtlsRenegotiateInterval, dtlsRenegotiateInterval, renegotiateInterval,
         renegotiateInterval > 0);
PB_FIELD(insStackOptions, options, DtlsDebug, dtlsDebug, debug);
PB_SETTING(insStackOptions, options, OpensslSecurityLevel, securityLevel, securityLevel,
           INS_STACK_OPENSSL_SECURITY_LEVEL_OK( securityLevel ));
PB_OPTIONAL(insStackOptions, options, OpensslCipherList, cipherList, cipherList, cipherList);
