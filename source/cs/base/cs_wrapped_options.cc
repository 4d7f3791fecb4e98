#include "cs/base/cs_wrapped_options.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_name.h"

struct CsWrappedOptions : pb::Object<CsWrappedOptions, cs___sort_CS_WRAPPED_OPTIONS> {
    Ref<PbString> sortName;
    int64_t mode = CS_WRAPPED_MODE_FALLBACK;
    Ref<PbStore> config = pbStoreCreate();
};

PB_DEFINE_TYPE(CsWrappedOptions, csWrappedOptions, cs, CS_WRAPPED_OPTIONS);

New<CsWrappedOptions> csWrappedOptionsCreate() { return pb::make<CsWrappedOptions>(); }

New<CsWrappedOptions> csWrappedOptionsCreateFrom(CsWrappedOptions* source) {
    PB_CHECK( source );
    return pb::make<CsWrappedOptions>(*source);
}

New<PbStore> csWrappedOptionsStore(CsWrappedOptions* opt) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "sort", opt->sortName);
    pb::put(&store, "mode", opt->mode, csWrappedModeToString);
    pb::put(&store, "config", opt->config);
    return store;
}

New<CsWrappedOptions> csWrappedOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CsWrappedOptions> opt = csWrappedOptionsCreate();
    pb::take(store, "sort", opt->sortName, [](PbString* name) { return pbNameUpperCaseOk(name, PB_TRUE); });
    pb::restore(store, "mode", opt->mode, csWrappedModeFromString);
    pb::restore(store, "config", opt->config, pbStoreRetain);
    return opt;
}

PB_OPTIONAL(csWrappedOptions, opt, SortName, sortName, sortName, pbNameUpperCaseOk( sortName, PB_TRUE ));
PB_FIELD(csWrappedOptions, opt, Mode, mode, mode, CS_WRAPPED_MODE_OK( mode ));
PB_FIELD(csWrappedOptions, opt, Config, config, config, config);
