#include "pb/tag/pb_tag_definition_set.h"
#include "pb/tag/pb_tag_entries.h"

struct PbTagDefinitionSet : pb::Object<PbTagDefinitionSet, pb___sort_PB_TAG_DEFINITION_SET> {
    Ref<PbDict> definitions = pbDictCreate();
    auto operator<=>(const PbTagDefinitionSet&) const = default;
};

PB_DEFINE_TYPE(PbTagDefinitionSet, pbTagDefinitionSet, pb, PB_TAG_DEFINITION_SET);
PB_TAG_ENTRIES(pbTagDefinitionSet, ds, Definition, definitions, pbTagDefinition, def);

New<PbTagDefinitionSet> pbTagDefinitionSetCreate() { return pb::make<PbTagDefinitionSet>(); }

New<PbTagDefinitionSet> pbTagDefinitionSetCreateFrom(PbTagDefinitionSet* source) {
    PB_CHECK( source );
    return pb::make<PbTagDefinitionSet>(*source);
}

New<PbStore> pbTagDefinitionSetStore(PbTagDefinitionSet* ds) {
    Ref<PbStore> store = pbStoreCreate();
    storeEntries(ds, &store);
    return store;
}

New<PbTagDefinitionSet> pbTagDefinitionSetRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbTagDefinitionSet> ds = pbTagDefinitionSetCreate();
    restoreEntries(&ds, store);
    return ds;
}
