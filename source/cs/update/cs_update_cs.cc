#include "cs/update/cs_update_cs.h"
#include "cs/base/cs_module.h"
#include "cs/update/cs_update.h"
#include "cs/update/cs_update_backend.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/object/pb_module_version.h"

// Whether the stored configuration is older than a version of this module.
static bool isBefore(Ref<CsUpdate>* update, int64_t major) {
    PB_CHECK( update );
    PB_CHECK( *update );
    Ref<PbModuleVersion> ver = csUpdateModuleVersion(*update, csModule());
    return !ver || pbModuleVersionMajor(ver) < major;
}

static void setVersion(Ref<CsUpdate>* update, int64_t major) {
    csUpdateSetModuleVersion(update, csModule(), Ref(pbModuleVersionCreate(major, 0, 0, 0)));
}

static New<CsUpdateObject> disabledObjectIn(PbStore* stub) {
    Ref<PbString> type = pbStoreValueCstr(stub, "type", -1);
    if (!type || !pbStringEqualsCstr(type, "CS_STUB_CONTAINER_TYPE_DISABLED_OBJECT", -1)) return nullptr;
    Ref<PbStore> content = pbStoreStoreCstr(stub, "content", -1);
    return content ? csUpdateObjectTryRestore(content) : nullptr;
}

void cs___Update20000101Func(PbObj*, Ref<CsUpdate>* update) {
    if (!isBefore(update, 1)) return;
    Ref<CsUpdateObjects> stubs = csUpdateObjectsBySortName(*update, Ref(pb::string("CS_STUB")));
    for (int64_t i = 0; i < csUpdateObjectsLength(stubs); ++i) {
        Ref<PbStore> stub = csUpdateObjectConfig(Ref(csUpdateObjectsObjectAt(stubs, i)));
        Ref<CsUpdateObject> uo = disabledObjectIn(stub);
        if (!uo) continue;
        csUpdateObjectSetWrappedMode(&uo, CS_WRAPPED_MODE_DISABLED);
        csUpdateSetObject(update, Ref(csUpdateObjectsNameAt(stubs, i)), uo);
    }
    setVersion(update, 1);
}

static New<PbString> identifierOf(PbString* preset) {
    Ref<PbString> upper = preset;
    Ref<PbString> identifier = pbStringCreate();
    pbStringToUpper(&upper);
    for (uint32_t ch : pb::chars(upper))
        if (ch != '-') pbStringAppendChar(&identifier, ch == 'L' || ch == 'Z' ? '0' : ch);
    return identifier;
}

void cs___Update20240402Func(PbObj*, Ref<CsUpdate>* update) {
    if (!isBefore(update, 5)) return;
    Ref<CsUpdateObjects> objects = csUpdateObjects(*update);
    for (int64_t i = 0; i < csUpdateObjectsLength(objects); ++i) {
        Ref<CsUpdateObject> uo = csUpdateObjectsObjectAt(objects, i);
        Ref<PbStore> metaData = csUpdateObjectMetaData(uo);
        Ref<PbStore> marovex = pb::orEmpty(pbStoreStoreCstr(metaData, "marovex", -1));
        Ref<PbStore> wizard = pb::orEmpty(pbStoreStoreCstr(marovex, "orbaWizard", -1));
        Ref<PbString> preset = pbStoreValueCstr(wizard, "preset", -1);
        if (!preset || pbStoreHasAddressCstr(marovex, "objectInformationId", -1)) continue;
        pbStoreDelCstr(&wizard, "preset", -1);
        pb::put(&marovex, "orbaWizard", wizard);
        pb::put(&marovex, "objectInformationId", Ref(identifierOf(preset)));
        pb::put(&metaData, "marovex", marovex);
        csUpdateObjectSetMetaData(&uo, metaData);
        csUpdateSetObject(update, Ref(csUpdateObjectsNameAt(objects, i)), uo);
    }
    setVersion(update, 5);
}

static CsUpdateBackend* update20000101;
static CsUpdateBackend* update20240402;

void cs___Update20000101Startup() {
    update20000101 = csUpdateBackendCreateCstr("2000-01-01", -1, cs___Update20000101Func, nullptr).obj;
}

void cs___Update20000101Shutdown() { pb::drop(update20000101); }

void cs___Update20240402Startup() {
    update20240402 = csUpdateBackendCreateCstr("2024-04-02", -1, cs___Update20240402Func, nullptr).obj;
}

void cs___Update20240402Shutdown() { pb::drop(update20240402); }
