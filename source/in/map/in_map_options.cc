#include "in/map/in_map_options.h"
#include "cs/object/cs_object_record.h"
#include "pb/base/store/pb_store.h"

struct InMapOptions : pb::Object<InMapOptions, in___sort_IN_MAP_OPTIONS> {
    Ref<PbObj> backendStack;
    Ref<PbString> backendStackName;
};

PB_DEFINE_TYPE(InMapOptions, inMapOptions, in, IN_MAP_OPTIONS);

New<InMapOptions> inMapOptionsCreate() { return pb::make<InMapOptions>(); }

New<InMapOptions> inMapOptionsCreateFrom(InMapOptions* source) {
    PB_CHECK( source );
    return pb::make<InMapOptions>(*source);
}

New<PbStore> inMapOptionsStore(InMapOptions* opt) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "backendStackName", opt->backendStackName);
    return store;
}

New<InMapOptions> inMapOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InMapOptions> opt = inMapOptionsCreate();
    pb::take(store, "backendStackName", opt->backendStackName, csObjectRecordNameOk);
    return opt;
}

PB_OPTIONAL(inMapOptions, opt, BackendStack, backendStack, backendStack, backendStack);
PB_OPTIONAL(inMapOptions, opt, BackendStackName, backendStackName, name, csObjectRecordNameOk( name ));
