#include "pb/exec/pb_process_system_options.h"
#include "pb/base/store/pb_store.h"

struct PbProcessSystemOptions : pb::Object<PbProcessSystemOptions, pb___sort_PB_PROCESS_SYSTEM_OPTIONS> {
    Ref<PbProcessDomainOptions> tool = pbProcessDomainOptionsCreate();
    Ref<PbProcessDomainOptions> serverLowPriority = pbProcessDomainOptionsCreate();
    Ref<PbProcessDomainOptions> serverHighPriority = pbProcessDomainOptionsCreate();
};

PB_DEFINE_TYPE(PbProcessSystemOptions, pbProcessSystemOptions, pb, PB_PROCESS_SYSTEM_OPTIONS);

New<PbProcessSystemOptions> pbProcessSystemOptionsCreate() { return pb::make<PbProcessSystemOptions>(); }

New<PbProcessSystemOptions> pbProcessSystemOptionsCreateFrom(PbProcessSystemOptions* source) {
    PB_CHECK( source );
    return pb::make<PbProcessSystemOptions>(*source);
}

New<PbStore> pbProcessSystemOptionsStore(PbProcessSystemOptions* opt) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "toolDomainOptions", opt->tool, pbProcessDomainOptionsStore);
    pb::put(&store, "serverLowPriorityDomainOptions", opt->serverLowPriority, pbProcessDomainOptionsStore);
    pb::put(&store, "serverHighPriorityDomainOptions", opt->serverHighPriority, pbProcessDomainOptionsStore);
    return store;
}

New<PbProcessSystemOptions> pbProcessSystemOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbProcessSystemOptions> opt = pbProcessSystemOptionsCreate();
    pb::restore(store, "toolDomainOptions", opt->tool, pbProcessDomainOptionsRestore);
    pb::restore(store, "serverLowPriorityDomainOptions", opt->serverLowPriority, pbProcessDomainOptionsRestore);
    pb::restore(store, "serverHighPriorityDomainOptions", opt->serverHighPriority, pbProcessDomainOptionsRestore);
    return opt;
}

PB_GET(pbProcessSystemOptions, opt, ToolDomainOptions, tool);
PB_GET(pbProcessSystemOptions, opt, ServerLowPriorityDomainOptions, serverLowPriority);
PB_GET(pbProcessSystemOptions, opt, ServerHighPriorityDomainOptions, serverHighPriority);

void pbProcessSystemOptionsToolSetDomainOptions(Ref<PbProcessSystemOptions>* opt,
                                                PbProcessDomainOptions* domainOptions) {
    PB_CHECK( domainOptions );
    PB_EDIT( opt ).tool = domainOptions;
}

void pbProcessSystemOptionsServerSetLowPriorityDomainOptions(Ref<PbProcessSystemOptions>* opt,
                                                             PbProcessDomainOptions* domainOptions) {
    PB_CHECK( domainOptions );
    PB_EDIT( opt ).serverLowPriority = domainOptions;
}

void pbProcessSystemOptionsServerSetHighPriorityDomainOptions(Ref<PbProcessSystemOptions>* opt,
                                                              PbProcessDomainOptions* domainOptions) {
    PB_CHECK( domainOptions );
    PB_EDIT( opt ).serverHighPriority = domainOptions;
}
