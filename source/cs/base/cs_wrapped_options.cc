/*
 * Holds the options value of a wrapper and moves it to and from a store. eachField ties a store
 * key to a member and to its check or conversions, for storing and restoring alike. The accessors
 * at the end repeat the checks for values that callers set.
 */
#include "cs/base/cs_wrapped_options.h"
#include "pb/base/store/pb_store_fields.h"
#include "pb/base/text/pb_name.h"

struct CsWrappedOptions : pb::Object<CsWrappedOptions, cs___sort_CS_WRAPPED_OPTIONS> {
    Ref<PbString> sortName;
    int64_t mode = CS_WRAPPED_MODE_FALLBACK;
    Ref<PbStore> config = pbStoreCreate();

    void eachField(auto with) {
        with("sort", sortName, [](PbString* name) { return pbNameUpperCaseOk(name, PB_TRUE); });
        // An unknown name becomes -1, which is no valid mode, so a restored value keeps the
        // fallback mode.
        with("mode", mode, csWrappedModeToString, csWrappedModeFromString);
        with("config", config, pbStoreRetain, pbStoreRetain);
    }
};

PB_DEFINE_TYPE(CsWrappedOptions, csWrappedOptions, cs, CS_WRAPPED_OPTIONS);

New<CsWrappedOptions> csWrappedOptionsCreate() { return pb::make<CsWrappedOptions>(); }

New<CsWrappedOptions> csWrappedOptionsCreateFrom(CsWrappedOptions* source) {
    PB_CHECK( source );
    // The copy refers to the same name and configuration until a setter replaces them.
    return pb::make<CsWrappedOptions>(*source);
}

New<PbStore> csWrappedOptionsStore(CsWrappedOptions* opt) {
    PB_CHECK( opt );
    return pb::storeFields(opt);
}

New<CsWrappedOptions> csWrappedOptionsRestore(PbStore* store) { return pb::restoreFields<CsWrappedOptions>(store); }

PB_OPTIONAL(csWrappedOptions, opt, SortName, sortName, sortName, pbNameUpperCaseOk( sortName, PB_TRUE ));
PB_FIELD(csWrappedOptions, opt, Mode, mode, mode, CS_WRAPPED_MODE_OK( mode ));
PB_FIELD(csWrappedOptions, opt, Config, config, config, config);
