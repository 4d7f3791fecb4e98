/*
 * Keeps tag definitions in a dictionary keyed by tag, and converts the whole set to a store and
 * back. Restoring and replacing from a vector both add one definition at a time through
 * pbTagDefinitionSetSetDefinition, which takes the key from the definition itself. The store
 * therefore needs only the values of the dictionary, and the keys are rebuilt from them.
 */
#include "pb/tag/pb_tag_definition_set.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_dict.h"
#include "pb/tag/pb_tag.h"

struct PbTagDefinitionSet : pb::Object<PbTagDefinitionSet, pb___sort_PB_TAG_DEFINITION_SET> {
    Ref<PbDict> definitions = pbDictCreate();  // from tags to definitions
    auto operator<=>(const PbTagDefinitionSet&) const = default;
};

PB_DEFINE_TYPE(PbTagDefinitionSet, pbTagDefinitionSet, pb, PB_TAG_DEFINITION_SET);

New<PbTagDefinitionSet> pbTagDefinitionSetCreate() { return pb::make<PbTagDefinitionSet>(); }

New<PbTagDefinitionSet> pbTagDefinitionSetCreateFrom(PbTagDefinitionSet* source) {
    PB_CHECK( source );
    return pb::make<PbTagDefinitionSet>(*source);
}

New<PbStore> pbTagDefinitionSetStore(PbTagDefinitionSet* ds) {
    PB_CHECK( ds );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "definitions", Ref(pb::storeEach(pbDictValuesVector(ds->definitions), pbTagDefinitionStore)));
    return store;
}

New<PbTagDefinitionSet> pbTagDefinitionSetRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbTagDefinitionSet> ds = pbTagDefinitionSetCreate();
    // If two entries have the same tag, the later one wins: the tags a, b, a give two definitions.
    for (PbTagDefinition* def : pb::restoreEach(store, "definitions", pbTagDefinitionTryRestore))
        pbTagDefinitionSetSetDefinition(&ds, def);
    return ds;
}

int64_t pbTagDefinitionSetDefinitionsLength(PbTagDefinitionSet* ds) {
    PB_CHECK( ds );
    return pbDictLength(ds->definitions);
}

New<PbTagDefinition> pbTagDefinitionSetDefinitionAt(PbTagDefinitionSet* ds, int64_t idx) {
    PB_CHECK( ds );
    return pb::from<PbTagDefinition>(pbDictValueAt(ds->definitions, idx));
}

New<PbVector> pbTagDefinitionSetDefinitionsVector(PbTagDefinitionSet* ds) {
    PB_CHECK( ds );
    return pbDictValuesVector(ds->definitions);
}

New<PbTagDefinition> pbTagDefinitionSetDefinition(PbTagDefinitionSet* ds, PbString* tag) {
    PB_CHECK( ds );
    PB_CHECK( pbTagOk( tag ) );
    return pb::from<PbTagDefinition>(pbDictStringKey(ds->definitions, tag));
}

int pbTagDefinitionSetHasDefinition(PbTagDefinitionSet* ds, PbString* tag) {
    // Ref takes over the reference that the getter returns and releases it at the end of the
    // statement.
    return Ref(pbTagDefinitionSetDefinition(ds, tag)) != nullptr;
}

void pbTagDefinitionSetSetDefinition(Ref<PbTagDefinitionSet>* ds, PbTagDefinition* def) {
    PB_CHECK( def );
    // A caller who later changes the tag through its own reference gets a copy, as the dictionary
    // holds def too, so key and definition stay in step.
    pbDictSetStringKey(&PB_EDIT( ds ).definitions, Ref(pbTagDefinitionTag(def)), pbTagDefinitionObj(def));
}

void pbTagDefinitionSetDelDefinition(Ref<PbTagDefinitionSet>* ds, PbString* tag) {
    PB_CHECK( pbTagOk( tag ) );
    pbDictDelStringKey(&PB_EDIT( ds ).definitions, tag);
}

void pbTagDefinitionSetDelDefinitionAt(Ref<PbTagDefinitionSet>* ds, int64_t idx) {
    pbDictDelAt(&PB_EDIT( ds ).definitions, idx);
}

void pbTagDefinitionSetClearDefinitions(Ref<PbTagDefinitionSet>* ds) { pbDictClear(&PB_EDIT( ds ).definitions); }

void pbTagDefinitionSetSetDefinitionsVector(Ref<PbTagDefinitionSet>* ds, PbVector* vec) {
    // The whole vector is checked before the old definitions go. Of two elements with the same tag
    // the later one stays.
    PB_CHECK( pbVectorContainsOnly( vec, pbTagDefinitionSort() ) );
    pbTagDefinitionSetClearDefinitions(ds);
    for (PbTagDefinition* def : pb::elements<PbTagDefinition>(vec)) pbTagDefinitionSetSetDefinition(ds, def);
}
