// No other lock is taken inside the monitor.
#include "pb/base/sync/pb_generation_mutex.h"
#include <set>
#include "pb/base/sync/pb_monitor.h"

struct PbGenerationMutex : pb::Object<PbGenerationMutex, pb___sort_PB_GENERATION_MUTEX> {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    std::set<Ref<PbGeneration>> registered PB_GUARDED_BY(monitor);
};

PB_DEFINE_TYPE(PbGenerationMutex, pbGenerationMutex, pb, PB_GENERATION_MUTEX);

New<PbGenerationMutex> pbGenerationMutexCreate() { return pb::make<PbGenerationMutex>(); }

int pbGenerationMutexTryRegister(PbGenerationMutex* mutex, PbGeneration* generation) {
    PB_CHECK( mutex );
    PB_CHECK( generation );
    pb::Guard guard(mutex->monitor);
    // Starts with the generation itself, so registering it twice is refused too. With {0,1}
    // registered, {0,1,0} is refused, but {0} and {0,2} are admitted.
    for (Ref<PbGeneration> member = generation; member; member = pbGenerationParent(member))
        if (mutex->registered.contains(member)) return false;
    // Done under the same guard as the search, or two threads could both find the way free and
    // register the same generation or an ancestor and its descendant.
    mutex->registered.emplace(generation);
    return true;
}

void pbGenerationMutexUnregister(PbGenerationMutex* mutex, PbGeneration* generation) {
    PB_CHECK( mutex );
    PB_CHECK( generation );
    pb::Guard guard(mutex->monitor);
    mutex->registered.erase(generation);
}
