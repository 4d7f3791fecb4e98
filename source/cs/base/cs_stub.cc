/*
 * Provides an object that does nothing but hold a configuration, and a sort backend through which
 * module cs can create it and get or set that configuration. Startup makes the backend, and
 * Shutdown drops it.
 */
#include "cs/base/cs_stub.h"
#include "cs/sort/cs_sort_backend.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_monitor.h"

struct CsStub : pb::Object<CsStub, cs___sort_CS_STUB> {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    // Never null: it starts as an empty store, and the setter refuses null.
    Ref<PbStore> config PB_GUARDED_BY(monitor) = pbStoreCreate();
};

PB_DEFINE_TYPE(CsStub, csStub, cs, CS_STUB);

New<CsStub> csStubCreate() { return pb::make<CsStub>(); }

PB_GET_LOCKED(csStub, stub, Config, config, monitor);

void csStubSetConfig(CsStub* stub, PbStore* config) {
    PB_CHECK( stub );
    PB_CHECK( config );
    pb::Guard guard(stub->monitor);
    pb::replace(stub->config, config);
}

static CsSortBackend* backend;

void cs___StubCsStartup() {
    auto tryCreate = [](PbObj*, PbStore* config, TrAnchor*) {
        Ref<CsStub> stub = csStubCreate();
        // Without a configuration the stub keeps its empty store.
        if (config) csStubSetConfig(stub, config);
        // The local reference ends with this function, so the caller needs one of its own.
        return New(pb::retain(csStubObj(stub)));
    };
    auto getConfig = [](PbObj*, PbObj* object, int, int) { return csStubConfig(csStubFrom(object)); };
    auto setConfig = [](PbObj*, PbObj* object, PbStore* config) { csStubSetConfig(csStubFrom(object), config); };
    // Any configuration counts as normal already, so the same store is returned with a further
    // reference.
    auto normalize = [](PbObj*, PbStore* config, int, int) { return pbStoreRetain(config); };
    backend =
        csSortBackendCreate(csStubSort(), tryCreate, getConfig, setConfig, normalize, nullptr, nullptr, nullptr).obj;
}

void cs___StubCsShutdown() { pb::drop(backend); }
