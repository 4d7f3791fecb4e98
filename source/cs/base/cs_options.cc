/*
 * Keeps the system identifier, a comment and two flags as one value, and converts it to and from a
 * store. The identifier is the one part that must be there: creation, restoring and the setter all
 * insist on it. Store and TryRestore use the same four keys and have to change together.
 */
#include "cs/base/cs_options.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_identifier.h"

struct CsOptions : pb::Object<CsOptions, cs___sort_CS_OPTIONS> {
    Ref<PbIdentifier> systemIdentifier;
    Ref<PbString> comment;
    bool includePrivateData = false;
    bool maintenanceMode = false;
};

PB_DEFINE_TYPE(CsOptions, csOptions, cs, CS_OPTIONS);

New<CsOptions> csOptionsCreate(PbIdentifier* systemIdentifier) {
    PB_CHECK( systemIdentifier );
    Ref<CsOptions> opt = pb::make<CsOptions>();
    opt->systemIdentifier = systemIdentifier;
    return opt;
}

New<CsOptions> csOptionsCreateFrom(CsOptions* source) {
    PB_CHECK( source );
    return pb::make<CsOptions>(*source);
}

New<PbStore> csOptionsStore(CsOptions* opt) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    // An identifier is stored as its text, which TryRestore parses back.
    pb::put(&store, "systemIdentifier", opt->systemIdentifier, pbIdentifierString);
    pb::put(&store, "comment", opt->comment);
    pb::put(&store, "includePrivateData", opt->includePrivateData);
    pb::put(&store, "maintenanceMode", opt->maintenanceMode);
    return store;
}

New<CsOptions> csOptionsTryRestore(PbStore* store) {
    PB_CHECK( store );
    // Read into a local first, since options can't be created without an identifier. It stays null
    // both when the key is missing and when its text is no identifier.
    Ref<PbIdentifier> systemIdentifier;
    pb::restore(store, "systemIdentifier", systemIdentifier, pbIdentifierTryCreateFromString);
    if (!systemIdentifier) {
        pb___StoreReadingExplain("it needs a systemIdentifier");
        return nullptr;
    }
    Ref<CsOptions> opt = csOptionsCreate(systemIdentifier);
    // No test follows these, so they can't make restoring fail. They start from the values that
    // Create gives.
    pb::take(store, "comment", opt->comment);
    pb::take(store, "includePrivateData", opt->includePrivateData);
    pb::take(store, "maintenanceMode", opt->maintenanceMode);
    return opt;
}

// The last argument is the condition that the setter checks, so a null identifier ends the
// process. The flags need none.
PB_FIELD(csOptions, opt, SystemIdentifier, systemIdentifier, systemIdentifier, systemIdentifier);
PB_OPTIONAL(csOptions, opt, Comment, comment, comment, comment);
PB_FIELD(csOptions, opt, IncludePrivateData, includePrivateData, includePrivateData);
PB_FIELD(csOptions, opt, MaintenanceMode, maintenanceMode, maintenanceMode);
