/*
 * Keeps a tag with its optional comment and colour, and turns it into a store and back. The tag is
 * checked on creation, in its setter and before a restore, so each definition holds a valid one.
 */
#include "pb/tag/pb_tag_definition.h"
#include "pb/base/store/pb_store.h"
#include "pb/tag/pb_tag.h"

struct PbTagDefinition : pb::Object<PbTagDefinition, pb___sort_PB_TAG_DEFINITION> {
    Ref<PbString> tag;
    Ref<PbString> comment;
    // Outside the range of PB_TAG_COLOR_OK, so it can mean that there is no colour.
    int64_t color = -1;

    explicit PbTagDefinition(PbString* tag) : tag(tag) {}

    auto operator<=>(const PbTagDefinition&) const = default;
};

PB_DEFINE_TYPE(PbTagDefinition, pbTagDefinition, pb, PB_TAG_DEFINITION);
PB_FIELD(pbTagDefinition, def, Tag, tag, tag, pbTagOk( tag ));
PB_OPTIONAL(pbTagDefinition, def, Comment, comment, comment, comment);
PB_OPTIONAL(pbTagDefinition, def, Color, color, color, PB_TAG_COLOR_OK( color ));

New<PbTagDefinition> pbTagDefinitionCreate(PbString* tag) {
    PB_CHECK( pbTagOk( tag ) );
    return pb::make<PbTagDefinition>(tag);
}

New<PbTagDefinition> pbTagDefinitionCreateFrom(PbTagDefinition* source) {
    PB_CHECK( source );
    return pb::make<PbTagDefinition>(*source);
}

New<PbStore> pbTagDefinitionStore(PbTagDefinition* def) {
    PB_CHECK( def );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "tag", def->tag);
    pb::put(&store, "comment", def->comment);
    pb::put(&store, "color", def->color, pbTagColorToString);
    return store;
}

New<PbTagDefinition> pbTagDefinitionTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbString> tag = pbStoreValueCstr(store, "tag", -1);
    // The null test must come first, since pbTagOk ends the process on null instead of returning
    // false.
    if (!tag || !pbTagOk(tag)) return nullptr;
    Ref<PbTagDefinition> def = pbTagDefinitionCreate(tag);
    pb::take(store, "comment", def->comment);
    // An unknown name gives -1, which is also the value of a definition without a colour.
    pb::restore(store, "color", def->color, pbTagColorFromString);
    return def;
}
