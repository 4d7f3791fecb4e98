#include "in/filter/in_filter_options.h"
#include "cs/object/cs_object_record.h"

struct InFilterOptions : pb::Object<InFilterOptions, in___sort_IN_FILTER_OPTIONS> {
    Ref<PbVector> entries = pbVectorCreate();
    Ref<InStack> stack;
    Ref<PbString> stackName;
    pb::Setting<bool> stackAddressPermitted{true};
    pb::Setting<int64_t> rebuildInterval{600000};
};

PB_DEFINE_TYPE(InFilterOptions, inFilterOptions, in, IN_FILTER_OPTIONS);

New<InFilterOptions> inFilterOptionsCreate() { return pb::make<InFilterOptions>(); }

New<InFilterOptions> inFilterOptionsCreateFrom(InFilterOptions* source) {
    PB_CHECK( source );
    return pb::make<InFilterOptions>(*source);
}

New<PbStore> inFilterOptionsStore(InFilterOptions* opt, int includeDefaults) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "entries", Ref(pb::storeEach(opt->entries, inFilterEntryStore)));
    pb::put(&store, "stackName", opt->stackName);
    pb::put(&store, "stackAddressPermitted", opt->stackAddressPermitted, includeDefaults);
    pb::put(&store, "rebuildInterval", opt->rebuildInterval, includeDefaults);
    return store;
}

New<InFilterOptions> inFilterOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InFilterOptions> opt = inFilterOptionsCreate();
    opt->entries = pb::restoreEach(store, "entries", inFilterEntryTryRestore);
    pb::take(store, "stackName", opt->stackName, csObjectRecordNameOk);
    pb::take(store, "stackAddressPermitted", opt->stackAddressPermitted);
    pb::take(store, "rebuildInterval", opt->rebuildInterval, [](int64_t interval) { return interval > 0; });
    return opt;
}

PB_FIELD(inFilterOptions, opt, EntriesVector, entries, vec, pbVectorContainsOnly( vec, inFilterEntrySort() ));
PB_OPTIONAL(inFilterOptions, opt, Stack, stack, stack, stack);
PB_OPTIONAL(inFilterOptions, opt, StackName, stackName, stackName, csObjectRecordNameOk( stackName ));
PB_SETTING(inFilterOptions, opt, StackAddressPermitted, stackAddressPermitted, permitted);
PB_SETTING(inFilterOptions, opt, RebuildInterval, rebuildInterval, interval, interval > 0);

int64_t inFilterOptionsEntriesLength(InFilterOptions* opt) {
    PB_CHECK( opt );
    return pbVectorLength(opt->entries);
}

New<InFilterEntry> inFilterOptionsEntryAt(InFilterOptions* opt, int64_t idx) {
    PB_CHECK( opt );
    return pb::from<InFilterEntry>(pbVectorObjAt(opt->entries, idx));
}

void inFilterOptionsClearEntries(Ref<InFilterOptions>* opt) { pbVectorClear(&PB_EDIT( opt ).entries); }

void inFilterOptionsDelEntryAt(Ref<InFilterOptions>* opt, int64_t idx) { pbVectorDelAt(&PB_EDIT( opt ).entries, idx); }

void inFilterOptionsSetEntryAt(Ref<InFilterOptions>* opt, int64_t idx, InFilterEntry* entry) {
    PB_CHECK( entry );
    pbVectorSetObjAt(&PB_EDIT( opt ).entries, idx, inFilterEntryObj(entry));
}

void inFilterOptionsAppendEntry(Ref<InFilterOptions>* opt, InFilterEntry* entry) {
    PB_CHECK( entry );
    pbVectorAppendObj(&PB_EDIT( opt ).entries, inFilterEntryObj(entry));
}

void inFilterOptionsPrependEntry(Ref<InFilterOptions>* opt, InFilterEntry* entry) {
    PB_CHECK( entry );
    pbVectorPrependObj(&PB_EDIT( opt ).entries, inFilterEntryObj(entry));
}

void inFilterOptionsInsertEntry(Ref<InFilterOptions>* opt, int64_t idx, InFilterEntry* entry) {
    PB_CHECK( entry );
    pbVectorInsertObj(&PB_EDIT( opt ).entries, idx, inFilterEntryObj(entry));
}
