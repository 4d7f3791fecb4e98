#include "cs/update/cs_update_object.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"

struct CsUpdateObject : pb::Object<CsUpdateObject, cs___sort_CS_UPDATE_OBJECT> {
    Ref<PbString> sortName;
    bool isProtected = false;
    bool isVisible = true;
    int64_t wrappedMode = -1;
    Ref<PbString> comment;
    Ref<PbStore> config = pbStoreCreate();
    Ref<PbStore> metaData = pbStoreCreate();
};

PB_DEFINE_TYPE(CsUpdateObject, csUpdateObject, cs, CS_UPDATE_OBJECT);

void cs___UpdateObjectStartup() {}  // steps of the module, with nothing to prepare here

void cs___UpdateObjectShutdown() {}

New<CsUpdateObject> csUpdateObjectCreate(PbString* sortName) {
    PB_CHECK( pbNameUpperCaseOk( sortName, PB_TRUE ) );
    Ref<CsUpdateObject> uo = pb::make<CsUpdateObject>();
    uo->sortName = sortName;
    return uo;
}

New<CsUpdateObject> csUpdateObjectCreateFrom(CsUpdateObject* source) {
    PB_CHECK( source );
    return pb::make<CsUpdateObject>(*source);
}

static New<PbStore> coreOf(CsUpdateObject* uo) {
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "sort", uo->sortName);
    pb::put(&store, "config", uo->config);
    return store;
}

New<PbStore> csUpdateObjectStore(CsUpdateObject* uo) {
    PB_CHECK( uo );
    Ref<PbStore> store = coreOf(uo);
    if (csUpdateObjectHasWrappedMode(uo)) {
        Ref<PbStore> wrapped = store;
        pb::put(&wrapped, "mode", uo->wrappedMode, csWrappedModeToString);
        pb::put(&store, "sort", Ref(pb::string("CS_WRAPPED")));
        pb::put(&store, "config", wrapped);
    }
    pb::put(&store, "protected", uo->isProtected);
    pb::put(&store, "visible", uo->isVisible);
    pb::put(&store, "comment", uo->comment);
    pb::put(&store, "metaData", uo->metaData);
    return store;
}

// Reads the sort and the configuration, from an entry or from the configuration of a wrapper.
static New<CsUpdateObject> tryRestoreCore(PbStore* store) {
    Ref<PbString> sortName = pbStoreValueCstr(store, "sort", -1);
    if (!sortName || !pbNameUpperCaseOk(sortName, PB_TRUE)) return nullptr;
    Ref<CsUpdateObject> uo = csUpdateObjectCreate(sortName);
    if (Ref<PbStore> config = pbStoreStoreCstr(store, "config", -1)) uo->config = config;
    return uo;
}

New<CsUpdateObject> csUpdateObjectTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CsUpdateObject> uo = tryRestoreCore(store);
    if (!uo) return nullptr;
    if (pbStringEqualsCstr(uo->sortName, "CS_WRAPPED", -1)) {
        Ref<PbStore> wrapped = uo->config;
        uo = tryRestoreCore(wrapped);
        if (!uo) return nullptr;
        uo->wrappedMode = CS_WRAPPED_MODE_FALLBACK;
        pb::restore(wrapped, "mode", uo->wrappedMode, csWrappedModeFromString);
    }
    pb::take(store, "protected", uo->isProtected);
    pb::take(store, "visible", uo->isVisible);
    pb::take(store, "comment", uo->comment);
    if (Ref<PbStore> metaData = pbStoreStoreCstr(store, "metaData", -1)) uo->metaData = metaData;
    return uo;
}

PB_FIELD(csUpdateObject, uo, SortName, sortName, sortName, pbNameUpperCaseOk( sortName, PB_TRUE ));
PB_FIELD(csUpdateObject, uo, Protected, isProtected, isProtected);
PB_FIELD(csUpdateObject, uo, Visible, isVisible, visible);
PB_OPTIONAL(csUpdateObject, uo, WrappedMode, wrappedMode, wm, CS_WRAPPED_MODE_OK( wm ));
PB_OPTIONAL(csUpdateObject, uo, Comment, comment, comment, comment);
PB_FIELD(csUpdateObject, uo, Config, config, config, config);
PB_FIELD(csUpdateObject, uo, MetaData, metaData, metaData, metaData);
