// The names in this file are those of their time. They must not follow the present enumerations.
#include "ins/update/ins_csupdate.h"
#include <span>
#include "cs/cs.h"
#include "in/in.h"
#include "ins/base/ins_module.h"
#include "ins/stack/ins_stack.h"
#include "pb/pb.h"

// The names of an enumeration or a flag set, without their prefix.
using Names = std::span<const char* const>;

static constexpr const char* defaultsNames[] = {"STANDARD", "DTLS_SRTP"};
static constexpr const char* securityLevelNames[] = {"SYSTEM", "0", "80", "112", "128", "192", "256"};
static constexpr const char* sanTypeNames[] = {"DNS_NAME", "IP_ADDRESS"};
// The position of a name gives its bit: DISABLE_TLS_V1 is 1, INCLUDE_INSECURE_CIPHER_SUITES is 1
// << 7, or 128. These bits serve only to carry flags from one prefix to another and are not
// stored, but parsing and generating must use the same table.
static constexpr const char* flagNames[] = {
    "DISABLE_TLS_V1",  "DISABLE_TLS_V1_1",  "DISABLE_TLS_V1_2", "DISABLE_TLS_V1_3",
    "DISABLE_DTLS_V1", "DISABLE_DTLS_V1_2", "DISABLE_DH_ECDH",  "INCLUDE_INSECURE_CIPHER_SUITES",
};
static constexpr const char* certificateFlagNames[] = {
    "DONT_DEMAND_CLIENT",
    "DONT_VALIDATE_CLIENT",
    "DONT_VALIDATE_SERVER",
    "DISABLE_SUBJECT_CHECKS",
    "LENIENT_IP_ADDRESS_SUBJECT_CHECKS",
    "DISABLE_WILDCARD_PROCESSING",
    "GENERATE_AD_HOC",
};

// Makes a flag set that knows each name under the given prefix. Two sets made from one table with
// different prefixes agree on the bits, which is what renameFlags relies on.
static New<PbFlagset> flagsetOf(const std::string& prefix, Names names) {
    Ref<PbFlagset> flagset = pbFlagsetCreate();
    for (size_t i = 0; i < names.size(); ++i)
        pbFlagsetSetFlagCstr(&flagset, (prefix + names[i]).c_str(), -1, int64_t(1) << i);
    return flagset;
}

// False also when the store has no such key, so renameEnumerant does not add a value that was not
// there.
static bool hasValue(PbStore* store, const char* key, const std::string& expected) {
    Ref<PbString> value = pbStoreValueCstr(store, key, -1);
    return value && pbStringEqualsCstr(value, expected.c_str(), -1);
}

// An unknown value stays as it is.
static void renameEnumerant(Ref<PbStore>* store, const char* key, Names names, const std::string& oldPrefix,
                            const std::string& newPrefix) {
    // The whole value is compared, with its prefix: IN_TLS_DEFAULTS_DTLS_SRTP becomes
    // INS_STACK_DEFAULTS_DTLS_SRTP, and then matches no further name.
    for (const char* name : names)
        if (hasValue(*store, key, oldPrefix + name)) pb::put(store, key, Ref(pb::string(newPrefix + name)));
}

// Unknown flags are dropped.
static void renameFlags(Ref<PbStore>* store, const char* key, Names names, const char* oldPrefix,
                        const char* newPrefix) {
    Ref<PbString> value = pbStoreValueCstr(*store, key, -1);
    if (!value) return;
    // The old names are parsed to bits and the bits written with the new names. Flags that already
    // have the new prefix count as unknown here, so a second run would lose them; the version
    // check of the update prevents that.
    int64_t flags = pbFlagsetParse(Ref(flagsetOf(oldPrefix, names)), value);
    pb::put(store, key, Ref(pbFlagsetGenerate(Ref(flagsetOf(newPrefix, names)), flags)));
}

static bool isBefore(Ref<CsUpdate>* update, PbModule* module, int64_t major) {
    PB_CHECK( update );
    PB_CHECK( *update );
    Ref<PbModuleVersion> version = csUpdateModuleVersion(*update, module);
    // A module without a recorded version counts as older than any. Only the major number decides:
    // with 15 asked for, 14 is before and 15 is not.
    return !version || pbModuleVersionMajor(version) < major;
}

static void setVersion(Ref<CsUpdate>* update, PbModule* module, int64_t major) {
    csUpdateSetModuleVersion(update, module, Ref(pbModuleVersionCreate(major, 0, 0, 0)));
}

// 2022-04-01.

void ins___Csupdate20220401Func(PbObj*, Ref<CsUpdate>* update) {
    if (!isBefore(update, inModule(), 15)) return;
    Ref<CsUpdateObjects> stacks = csUpdateObjectsBySortName(*update, Ref(pb::string("IN_TLS_STACK")));
    for (int64_t i = 0; i < csUpdateObjectsLength(stacks); ++i) {
        Ref<CsUpdateObject> stack = csUpdateObjectsObjectAt(stacks, i);
        Ref<PbStore> config = csUpdateObjectConfig(stack);
        renameEnumerant(&config, "defaults", defaultsNames, "IN_TLS_DEFAULTS_", "INS_STACK_DEFAULTS_");
        renameFlags(&config, "flags", flagNames, "IN_TLS_FLAG_", "INS_STACK_FLAG_");
        renameFlags(&config, "certificateFlags", certificateFlagNames, "IN_TLS_CERTIFICATE_FLAG_",
                    "INS_STACK_CERTIFICATE_FLAG_");
        renameEnumerant(&config, "opensslSecurityLevel", securityLevelNames, "IN_TLS_OPENSSL_SECURITY_LEVEL_",
                        "INS_STACK_OPENSSL_SECURITY_LEVEL_");
        csUpdateObjectSetConfig(&stack, config);
        csUpdateObjectSetSortName(&stack, Ref(pb::string("INS_STACK")));
        // The object goes back under its old name, though its sort is now another, so whatever
        // refers to it by name still finds it.
        csUpdateSetObject(update, Ref(csUpdateObjectsNameAt(stacks, i)), stack);
    }
    // Set even when there was no stack to change. Otherwise the update would run again, over flags
    // it has renamed.
    setVersion(update, inModule(), 15);
}

// 2022-09-15.

// Returns the stack's certificate flags without GENERATE_AD_HOC, or null when that is not among them.
static New<PbString> flagsWithoutAdHoc(PbStore* config) {
    Ref<PbString> value = pbStoreValueCstr(config, "certificateFlags", -1);
    if (!value) return nullptr;
    Ref<PbFlagset> flagset = flagsetOf("INS_STACK_CERTIFICATE_FLAG_", certificateFlagNames);
    int64_t flags = pbFlagsetParse(flagset, value);
    int64_t adHoc = pbFlagsetFlagCstr(flagset, "INS_STACK_CERTIFICATE_FLAG_GENERATE_AD_HOC", -1);
    // With DONT_DEMAND_CLIENT and GENERATE_AD_HOC the flags are 1 + 64 = 65, and 1 is left.
    // Callers use null as the answer that ad hoc was not asked for.
    return flags & adHoc ? pbFlagsetGenerate(flagset, flags & ~adHoc) : nullptr;
}

// Either one is enough. Extra certificates alone don't make an identity.
static bool hasOwnIdentity(PbStore* config) {
    return pbStoreHasStoreCstr(config, "privateKey", -1) || pbStoreHasStoreCstr(config, "certificate", -1);
}

static void turnAdHocIntoFallbackMode(Ref<PbStore>* config) {
    Ref<PbString> otherFlags = flagsWithoutAdHoc(*config);
    // A fallback mode that is already set wins, and then the flags stay as they are too.
    if (!otherFlags || pbStoreHasValueCstr(*config, "cryX509StackFallbackMode", -1)) return;
    pb::put(config, "certificateFlags", otherFlags);
    pb::put(config, "cryX509StackFallbackMode", Ref(pb::string("INS_STACK_CRY_X509_STACK_FALLBACK_MODE_DTLS_SRTP")));
}

// The earlier update has left the types of the names as module in wrote them. A name of an unknown type would be
// dropped, and without names every peer is trusted.
static New<PbStore> withNewSanTypes(Ref<PbStore> sans) {
    for (int64_t i = 0; i < pbStoreLength(sans); ++i) {
        Ref<PbStore> san = pbStoreStoreAt(sans, i);
        // An entry that is not a store is left in its place.
        if (!san) continue;
        // Both prefixes may occur. As whole values are compared, the order of the two does not
        // matter: DNS_NAME under either one becomes CRY_X509_SAN_TYPE_DNS_NAME.
        for (const char* oldPrefix : {"INS_TLS_SUBJECT_ALT_NAME_TYPE_", "IN_TLS_SUBJECT_ALT_NAME_TYPE_"})
            renameEnumerant(&san, "type", sanTypeNames, oldPrefix, "CRY_X509_SAN_TYPE_");
        pbStoreSetStoreAt(&sans, i, san);
    }
    return sans;
}

static New<PbStore> x509ConfigFrom(PbStore* config) {
    Ref<PbStore> identity = pbStoreCreate();
    for (const char* key : {"privateKey", "certificate", "extraCertificates"})
        pb::put(&identity, key, Ref(pbStoreStoreCstr(config, key, -1)));

    Ref<PbStore> x509Config = pbStoreCreate();
    pb::put(&x509Config, "identity", identity);
    // Only the trusted certificates are taken over from the old certificate store. Its other
    // contents go when moveIntoX509Stack deletes the key.
    if (Ref<PbStore> certificateStore = pbStoreStoreCstr(config, "certificateStore", -1))
        pb::put(&x509Config, "trustedCertificates", Ref(pbStoreStoreCstr(certificateStore, "trustedCertificates", -1)));
    if (Ref<PbStore> sans = pbStoreStoreCstr(config, "subjectAltNames", -1))
        pb::put(&x509Config, "trustedSans", Ref(withNewSanTypes(sans)));
    bool isAdHoc = Ref(flagsWithoutAdHoc(config)) != nullptr;
    // A key or certificate of the stack's own takes precedence over the ad hoc flag: an identity
    // is generated only when both are absent.
    if (isAdHoc && !hasOwnIdentity(config))
        pb::put(&x509Config, "identityMode", Ref(pb::string("CRY_X509_STACK_IDENTITY_MODE_GENERATE")));
    return x509Config;
}

static void moveIntoX509Stack(Ref<CsUpdate>* update, Ref<PbStore>* config, PbString* optionalComment) {
    Ref<CsUpdateObject> x509Stack = csUpdateObjectCreate(Ref(pb::string("CRY_X509_STACK")));
    // Must come before the keys are deleted below, because the new configuration is read from
    // them.
    csUpdateObjectSetConfig(&x509Stack, Ref(x509ConfigFrom(*config)));
    csUpdateObjectSetVisible(&x509Stack, PB_FALSE);
    if (optionalComment) csUpdateObjectSetComment(&x509Stack, optionalComment);
    // The name is the only link between the two objects: the X.509 stack is stored under it, and
    // the TLS stack keeps it as cryX509StackName.
    Ref<PbString> name = csObjectRecordNameRandom();
    csUpdateSetObject(update, name, x509Stack);

    pb::put(config, "cryX509StackName", name);
    for (const char* key : {"privateKey", "certificate", "extraCertificates", "certificateStore", "subjectAltNames"})
        if (pbStoreHasStoreCstr(*config, key, -1)) pbStoreDelCstr(config, key, -1);  // what has not moved is a mistake
}

void ins___Csupdate20220915Func(PbObj*, Ref<CsUpdate>* update) {
    if (!isBefore(update, insModule(), 1)) return;
    // Expects the sort and the prefixes that the update of 2022-04-01 has written. The objects
    // added in the loop are of another sort, CRY_X509_STACK.
    Ref<CsUpdateObjects> stacks = csUpdateObjectsBySort(*update, insStackSort());
    for (int64_t i = 0; i < csUpdateObjectsLength(stacks); ++i) {
        Ref<CsUpdateObject> stack = csUpdateObjectsObjectAt(stacks, i);
        Ref<PbStore> config = csUpdateObjectConfig(stack);
        // Such a stack already refers to an X.509 stack, and is left wholly unchanged.
        if (pbStoreHasValueCstr(config, "cryX509StackName", -1)) continue;
        // A DTLS-SRTP stack without a key or certificate gets no X.509 stack of its own: at most
        // its ad hoc flag turns into a fallback mode. Any other, such as one with STANDARD
        // defaults or with a private key, has its certificate settings moved to a new object.
        if (hasValue(config, "defaults", "INS_STACK_DEFAULTS_DTLS_SRTP") && !hasOwnIdentity(config))
            turnAdHocIntoFallbackMode(&config);
        else moveIntoX509Stack(update, &config, Ref(csUpdateObjectComment(stack)));
        csUpdateObjectSetConfig(&stack, config);
        csUpdateSetObject(update, Ref(csUpdateObjectsNameAt(stacks, i)), stack);
    }
    setVersion(update, insModule(), 1);
}

// Plain pointers that own their backend: the startup functions take the reference out of its
// wrapper with obj, so nothing releases it until the matching shutdown drops it.
static CsUpdateBackend* update20220401;
static CsUpdateBackend* update20220915;

void ins___Csupdate20220401Startup() {
    update20220401 = csUpdateBackendCreateCstr("2022-04-01", -1, ins___Csupdate20220401Func, nullptr).obj;
}

void ins___Csupdate20220401Shutdown() { pb::drop(update20220401); }

void ins___Csupdate20220915Startup() {
    update20220915 = csUpdateBackendCreateCstr("2022-09-15", -1, ins___Csupdate20220915Func, nullptr).obj;
}

void ins___Csupdate20220915Shutdown() { pb::drop(update20220915); }
