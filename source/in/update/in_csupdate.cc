/*
 * Brings stored configurations up to date in six dated steps, each made of a rewrite, an update
 * function and a pair that starts and stops it. An update function first asks isBefore whether the
 * recorded major version is too old, then changes the objects of one sort, one named object or the
 * whole configuration, and last records its own version through setVersion. A configuration
 * recorded as 9.0 thus passes the steps for 3, 8 and 9 unchanged and is rewritten by those for 11,
 * 12 and 13. The steps share no state but the update that they are handed.
 */
#include "in/update/in_csupdate.h"
#include "cs/update/cs_update.h"
#include "cs/update/cs_update_backend.h"
#include "in/address/in_network.h"
#include "in/in_module.h"
#include "in/update/in_csupdate_interfaces.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_flagset.h"
#include "pb/object/pb_module_version.h"

// Whether the stored configuration is older than a version of this module.
static bool isBefore(Ref<CsUpdate>* update, int64_t major) {
    PB_CHECK( update );
    PB_CHECK( *update );
    Ref<PbModuleVersion> version = csUpdateModuleVersion(*update, inModule());
    // A configuration without a recorded version counts as older than any. Only the major number
    // is compared, so for the step to 8 a recorded 7 is before, and an 8 with any minor number is
    // not.
    return !version || pbModuleVersionMajor(version) < major;
}

static void setVersion(Ref<CsUpdate>* update, int64_t major) {
    csUpdateSetModuleVersion(update, inModule(), Ref(pbModuleVersionCreate(major, 0, 0, 0)));
}

// Rewrites the configuration of each object of a sort.
static void rewriteAll(Ref<CsUpdate>* update, const char* sortName, void (*rewrite)(Ref<PbStore>* config)) {
    // The loop walks the list fetched here, while the changed objects go into the update.
    Ref<CsUpdateObjects> objects = csUpdateObjectsBySortName(*update, Ref(pb::string(sortName)));
    for (int64_t i = 0; i < csUpdateObjectsLength(objects); ++i) {
        Ref<CsUpdateObject> object = csUpdateObjectsObjectAt(objects, i);
        Ref<PbStore> config = csUpdateObjectConfig(object);
        rewrite(&config);
        // The rewrite may leave a different store in config, so config has to go back into the
        // object, and the object into the update under its name.
        csUpdateObjectSetConfig(&object, config);
        csUpdateSetObject(update, Ref(csUpdateObjectsNameAt(objects, i)), object);
    }
}

static void moveReverseLookupSwitch(Ref<PbStore>* config) {
    bool isDisabled;
    // Without the old switch, nothing is changed and no empty "dnsOptions" are added.
    if (!pb::read(*config, "disableReverseDnsLookup", isDisabled)) return;
    // DNS options that exist already are kept and gain one member. Both switches disable, so the
    // value moves without being inverted: a true "disableReverseDnsLookup" becomes a true
    // "disableQueryDomainNames".
    Ref<PbStore> dnsOptions = pb::orEmpty(pbStoreStoreCstr(*config, "dnsOptions", -1));
    pb::put(&dnsOptions, "disableQueryDomainNames", isDisabled);
    pb::put(config, "dnsOptions", dnsOptions);
    pbStoreDelCstr(config, "disableReverseDnsLookup", -1);
}

void in___Csupdate20130104Func(PbObj*, Ref<CsUpdate>* update) {
    // Returning here also leaves the recorded version alone, so a newer one is never lowered to 3.
    if (!isBefore(update, 3)) return;
    rewriteAll(update, "IN_STACK", moveReverseLookupSwitch);
    setVersion(update, 3);
}

static void bindAccessToolToLoopback(Ref<CsUpdate>* update) {
    Ref<PbString> name = pb::string("ipcAccessToolInitializeInStack");
    Ref<CsUpdateObject> object = csUpdateObject(*update, name);
    if (!object) return;
    Ref<PbStore> oldConfig = csUpdateObjectConfig(object);
    // Only a configuration with "interface" as its sole member is replaced. One that also has,
    // say, "flags" has length 2 and stays as it is.
    if (pbStoreLength(oldConfig) != 1 || !pbStoreHasValueCstr(oldConfig, "interface", -1)) return;
    // Starting from an empty store drops "interface" without deleting it.
    Ref<PbStore> config = pbStoreCreate();
    pb::put(&config, "flags", Ref(pb::string("IN_FLAG_LOOPBACK_ONLY")));
    csUpdateObjectSetConfig(&object, config);
    csUpdateSetObject(update, name, object);
}

void in___Csupdate20171013Func(PbObj*, Ref<CsUpdate>* update) {
    if (!isBefore(update, 8)) return;
    bindAccessToolToLoopback(update);
    // The version is recorded even when there was no such object or its configuration was left
    // alone.
    setVersion(update, 8);
}

static void renamePrivateKey(Ref<PbStore>* config) {
    Ref<PbStore> key = pbStoreStoreCstr(*config, "rsaPrivateKey", -1);
    // When there is a "privateKey" already, it wins, and the old key stays beside it.
    if (!key || pbStoreHasStoreCstr(*config, "privateKey", -1)) return;
    pb::put(config, "privateKey", key);
    pbStoreDelCstr(config, "rsaPrivateKey", -1);
}

void in___Csupdate20180703Func(PbObj*, Ref<CsUpdate>* update) {
    if (!isBefore(update, 9)) return;
    rewriteAll(update, "IN_TLS_STACK", renamePrivateKey);
    setVersion(update, 9);
}

static void addEntryFlags(Ref<PbStore>* config) {
    Ref<PbStore> entries = pbStoreStoreCstr(*config, "entries", -1);
    if (!entries) return;
    Ref<PbString> flags = pb::string("IN_FILTER_ENTRY_FLAG_ADDRESS|IN_FILTER_ENTRY_FLAG_DNS_QUERY_ADDRESSES");
    for (int64_t i = 0; i < pbStoreLength(entries); ++i) {
        Ref<PbStore> entry = pbStoreStoreAt(entries, i);
        // Entries that are no stores are skipped, and flags that an entry already has are kept.
        if (!entry || pbStoreHasValueCstr(entry, "flags", -1)) continue;
        pb::put(&entry, "flags", flags);
        // The entry goes back to its own index, so the entries keep their order.
        pbStoreSetStoreAt(&entries, i, entry);
    }
    pb::put(config, "entries", entries);
}

void in___Csupdate20190306Func(PbObj*, Ref<CsUpdate>* update) {
    if (!isBefore(update, 11)) return;
    rewriteAll(update, "IN_FILTER", addEntryFlags);
    setVersion(update, 11);
}

namespace {
// A flag of TLS stacks before the split, and what it becomes.
struct TlsFlag {
    const char* oldName;
    int64_t oldBit;
    const char* newName;
    int64_t newBit;
};

// These flags keep their names. Only the last changes its bit, from 1024 to 64, which the
// certificate flags used before.
constexpr TlsFlag protocolFlags[] = {
    {"IN_TLS_FLAG_DISABLE_TLS_V1", 1, "IN_TLS_FLAG_DISABLE_TLS_V1", 1},
    {"IN_TLS_FLAG_DISABLE_TLS_V1_1", 2, "IN_TLS_FLAG_DISABLE_TLS_V1_1", 2},
    {"IN_TLS_FLAG_DISABLE_TLS_V1_2", 4, "IN_TLS_FLAG_DISABLE_TLS_V1_2", 4},
    {"IN_TLS_FLAG_DISABLE_TLS_V1_3", 8, "IN_TLS_FLAG_DISABLE_TLS_V1_3", 8},
    {"IN_TLS_FLAG_DISABLE_DTLS_V1", 16, "IN_TLS_FLAG_DISABLE_DTLS_V1", 16},
    {"IN_TLS_FLAG_DISABLE_DTLS_V1_2", 32, "IN_TLS_FLAG_DISABLE_DTLS_V1_2", 32},
    {"IN_TLS_FLAG_INCLUDE_INSECURE_CIPHER_SUITES", 1024, "IN_TLS_FLAG_INCLUDE_INSECURE_CIPHER_SUITES", 64},
};
// No old flag is in both tables, so each one ends up in just one of the two new texts.
constexpr TlsFlag certificateFlags[] = {
    {"IN_TLS_FLAG_DONT_DEMAND_CLIENT_CERTIFICATE", 64, "IN_TLS_CERTIFICATE_FLAG_DONT_DEMAND_CLIENT", 1},
    {"IN_TLS_FLAG_DONT_VALIDATE_CLIENT_CERTIFICATE", 128, "IN_TLS_CERTIFICATE_FLAG_DONT_VALIDATE_CLIENT", 2},
    {"IN_TLS_FLAG_DONT_VALIDATE_SERVER_CERTIFICATE", 256, "IN_TLS_CERTIFICATE_FLAG_DONT_VALIDATE_SERVER", 4},
    {"IN_TLS_FLAG_DONT_VALIDATE_HOSTNAME", 512, "IN_TLS_CERTIFICATE_FLAG_DISABLE_SUBJECT_CHECKS", 8},
    {"IN_TLS_FLAG_GENERATE_AD_HOC_CERTIFICATE", 2048, "IN_TLS_CERTIFICATE_FLAG_GENERATE_AD_HOC", 32},
};
}  // namespace

// The new names of those old flags that the table has.
static New<PbString> translate(PbString* oldText, std::span<const TlsFlag> table) {
    // Two sets are needed because a bit means different things before and after: in the
    // certificate table, old bit 64 becomes new bit 1.
    Ref<PbFlagset> oldSet = pbFlagsetCreate(), newSet = pbFlagsetCreate();
    for (const TlsFlag& flag : table) {
        pbFlagsetSetFlagCstr(&oldSet, flag.oldName, -1, flag.oldBit);
        pbFlagsetSetFlagCstr(&newSet, flag.newName, -1, flag.newBit);
    }
    // With the protocol table, a text naming IN_TLS_FLAG_DISABLE_TLS_V1 and
    // IN_TLS_FLAG_INCLUDE_INSECURE_CIPHER_SUITES gives 1 + 1024 = 1025, which the loop turns into
    // 1 + 64 = 65.
    int64_t oldBits = pbFlagsetParse(oldSet, oldText), newBits = 0;
    for (const TlsFlag& flag : table)
        if (oldBits & flag.oldBit) newBits |= flag.newBit;
    return pbFlagsetGenerate(newSet, newBits);
}

static void splitTlsFlags(Ref<PbStore>* config) {
    Ref<PbString> oldText = pbStoreValueCstr(*config, "flags", -1);
    // Existing "certificateFlags" show that the split has been made; translating again would
    // overwrite them.
    if (!oldText || pbStoreHasValueCstr(*config, "certificateFlags", -1)) return;
    // Both translations start from oldText, read before "flags" is overwritten. The new "flags" no
    // longer name the certificate flags.
    pb::put(config, "flags", Ref(translate(oldText, protocolFlags)));
    pb::put(config, "certificateFlags", Ref(translate(oldText, certificateFlags)));
}

void in___Csupdate20200204Func(PbObj*, Ref<CsUpdate>* update) {
    if (!isBefore(update, 12)) return;
    rewriteAll(update, "IN_TLS_STACK", splitTlsFlags);
    setVersion(update, 12);
}

static void makeNetworkOfMatchingBits(Ref<PbStore>* config) {
    Ref<PbString> address = pbStoreValueCstr(*config, "address", -1);
    Ref<PbString> bits = pbStoreValueCstr(*config, "addressMatchingBits", -1);
    if (!address || !bits || pbStoreHasValueCstr(*config, "network", -1)) return;
    Ref<PbString> text = address;
    pbStringAppendChar(&text, '/');
    pbStringAppend(&text, bits);
    Ref<InNetwork> network = inNetworkTryCreateFromString(text);
    // If the two do not form a network, both old members stay, so nothing is lost.
    if (!network) return;
    pb::put(config, "network", Ref(inNetworkToString(network)));
    pbStoreDelCstr(config, "address", -1);
    pbStoreDelCstr(config, "addressMatchingBits", -1);
}

void in___Csupdate20200219Func(PbObj*, Ref<CsUpdate>* update) {
    if (!isBefore(update, 13)) return;
    rewriteAll(update, "IN_STACK", makeNetworkOfMatchingBits);
    // The interfaces belong to the module's information and not to an object, so this part works
    // on the whole configuration. It is fetched only after the stacks have been rewritten.
    Ref<PbStore> configuration = csUpdateCurrent(*update);
    in::giveStatesToInterfaces(&configuration);
    csUpdateSetCurrent(update, configuration);
    setVersion(update, 13);
}

// The date sets the place in the order, and that order matters: were the step to 13 run first, the
// version it records would make all the others return at once. The reference taken out by .obj is
// owned by the caller until the matching shutdown drops it.
static CsUpdateBackend* start(const char* date, CsUpdateBackendUpdateFunc update) {
    return csUpdateBackendCreateCstr(date, -1, update, nullptr).obj;
}

// Each holds its backend from startup to shutdown.
static CsUpdateBackend* update20130104;
static CsUpdateBackend* update20171013;
static CsUpdateBackend* update20180703;
static CsUpdateBackend* update20190306;
static CsUpdateBackend* update20200204;
static CsUpdateBackend* update20200219;

void in___Csupdate20130104Startup() { update20130104 = start("2013-01-04", in___Csupdate20130104Func); }

void in___Csupdate20171013Startup() { update20171013 = start("2017-10-13", in___Csupdate20171013Func); }

void in___Csupdate20180703Startup() { update20180703 = start("2018-07-03", in___Csupdate20180703Func); }

void in___Csupdate20190306Startup() { update20190306 = start("2019-03-06", in___Csupdate20190306Func); }

void in___Csupdate20200204Startup() { update20200204 = start("2020-02-04", in___Csupdate20200204Func); }

void in___Csupdate20200219Startup() { update20200219 = start("2020-02-19", in___Csupdate20200219Func); }

void in___Csupdate20130104Shutdown() { pb::drop(update20130104); }

void in___Csupdate20171013Shutdown() { pb::drop(update20171013); }

void in___Csupdate20180703Shutdown() { pb::drop(update20180703); }

void in___Csupdate20190306Shutdown() { pb::drop(update20190306); }

void in___Csupdate20200204Shutdown() { pb::drop(update20200204); }

void in___Csupdate20200219Shutdown() { pb::drop(update20200219); }
