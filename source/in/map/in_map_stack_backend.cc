// The monitor is held while a back end creates a peer. It may be entered under a map stack's monitor.
#include "in/map/in_map_stack_backend.h"
#include <map>
#include "pb/base/sync/pb_monitor.h"

namespace {
struct Registry {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    std::map<PbSort*, InMapStackBackend*> backends PB_GUARDED_BY(monitor);  // each takes itself out when it is freed
};
}  // namespace

static Registry* registry;

void in___MapStackBackendStartup() { registry = new Registry; }

void in___MapStackBackendShutdown() { delete std::exchange(registry, nullptr); }

struct InMapStackBackend : pb::Object<InMapStackBackend, in___sort_IN_MAP_STACK_BACKEND> {
    PbSort* backendSort;
    InMapStackBackendCreatePeerFunc createPeerFunc;
    Ref<PbObj> userData;

    InMapStackBackend(PbSort* backendSort, InMapStackBackendCreatePeerFunc createPeerFunc, PbObj* userData)
        : backendSort(backendSort), createPeerFunc(createPeerFunc), userData(userData) {
        pb::Guard guard(registry->monitor);
        bool isNew = registry->backends.emplace(backendSort, this).second;
        PB_CHECK_AS("!pbDictHasSortKey( in___MapStackBackendDict, backendSort )", isNew);
    }

    ~InMapStackBackend() {
        pb::Guard guard(registry->monitor);
        registry->backends.erase(backendSort);
    }
};

PB_DEFINE_TYPE(InMapStackBackend, inMapStackBackend, in, IN_MAP_STACK_BACKEND);

New<InMapStackBackend> inMapStackBackendCreate(PbSort* backendSort, InMapStackBackendCreatePeerFunc createPeerFunc,
                                               PbObj* optionalUserData) {
    PB_CHECK( backendSort );
    PB_CHECK( createPeerFunc );
    return pb::make<InMapStackBackend>(backendSort, createPeerFunc, optionalUserData);
}

New<InMapStackPeer> in___MapStackBackendTryCreatePeer(PbObj* backendObject) {
    PB_CHECK( backendObject );
    pb::Guard guard(registry->monitor);
    auto place = registry->backends.find(pbObjSort(backendObject));
    if (place == registry->backends.end()) return nullptr;

    InMapStackBackend* backend = place->second;
    Ref<InMapStackPeer> result = backend->createPeerFunc(backend->userData, backendObject);
    PB_CHECK( result );
    return result;
}
