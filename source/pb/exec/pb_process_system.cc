#include "pb/exec/pb_process_system.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_string.h"
#include "pb/exec/pb_exec_block.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_process_domain.h"
#include "pb/exec/pb_process_priority.h"
#include "pb/exec/pb_process_system_options.h"
#include "pb/exec/pb_thread_priority.h"
#include "pb/file/pb_path_file.h"
#include "pb/file/pb_store_header.h"
#include "pb/runtime/pb_runtime_components.h"
#include "pb/runtime/pb_runtime_flags.h"
#include "pb/runtime/pb_runtime_paths.h"

static PbProcessDomain* lowDomain;
static PbProcessDomain* highDomain;  // in a tool, the same as lowDomain
static int64_t mode = -1;

static New<PbProcessSystemOptions> readOptions() {
    Ref<PbPath> path = pbRuntimePathsPath(Ref(pbRuntimePaths()), PB_RUNTIME_PATH_DATA);
    if (!path) return pbProcessSystemOptionsCreate();
    pbPathAppendComponentFilenameCstr(&path, "pb_process.qjstore", -1);
    Ref<PbStoreHeader> header;
    Ref<PbStore> store = pbPathFileReadStore(path, &header);
    bool isOptions = store && (!header || pbStoreHeaderIsTypeSort(header, pbProcessSystemOptionsSort()));
    return isOptions ? pbProcessSystemOptionsRestore(store) : pbProcessSystemOptionsCreate();
}

static PbProcessDomain* createDomain(New<PbProcessDomainOptions> options, const char* name, int64_t threadCount,
                                     int64_t threadPriority, bool trailOptimization) {
    return pbProcessDomainTryCreateWithFallback(Ref(options), Ref(pb::string(name)), threadCount, threadPriority,
                                                trailOptimization, false)
        .obj;
}

void pb___ProcessSystemStartup() {
    Ref<PbProcessSystemOptions> opt = readOptions();
    int64_t processorCount = pb___ExecSystemProcessorCount();
    PB_CHECK( processorCount > 0 );
    if (pbRuntimeFlags() & PB_RUNTIME_FLAG_SERVER) {
        mode = PB_PROCESS_SYSTEM_MODE_SERVER;
        lowDomain = createDomain(pbProcessSystemOptionsServerLowPriorityDomainOptions(opt), "PB_LOW", processorCount,
                                 PB_THREAD_PRIORITY_NORMAL, false);
        highDomain = createDomain(pbProcessSystemOptionsServerHighPriorityDomainOptions(opt), "PB_HIGH", processorCount,
                                  PB_THREAD_PRIORITY_HIGHEST, true);
    } else {
        mode = PB_PROCESS_SYSTEM_MODE_TOOL;
        lowDomain =
            createDomain(pbProcessSystemOptionsToolDomainOptions(opt), "PB", 1, PB_THREAD_PRIORITY_NORMAL, false);
        highDomain = pb::retain(lowDomain);
    }
    PB_CHECK_AS("system___DomainLow", lowDomain);
    PB_CHECK_AS("system___DomainHigh", highDomain);
}

// A process asserts its end signal before it releases its argument, so a worker may still be freeing objects of any
// kind when the shutdown comes here. Waiting for the domains keeps the rest of the runtime alive until that is done.
void pb___ProcessSystemShutdown() {
    Ref<PbSignal> lowEnd = pb::endOf(lowDomain);
    Ref<PbSignal> highEnd = pb::endOf(highDomain);
    pb::drop(lowDomain);
    pb::drop(highDomain);
    pb::awaitEnd([&](int64_t msec) { return pbSignalWaitTimed(lowEnd, msec) && pbSignalWaitTimed(highEnd, msec); });
    mode = -1;
}

New<PbProcessDomain> pb___ProcessSystemDomainForPriority(int64_t priority) {
    PB_CHECK( PB_PROCESS_PRIORITY_OK( priority ) );
    PbProcessDomain* dom = priority == PB_PROCESS_PRIORITY_LOW ? lowDomain : highDomain;
    PB_CHECK( dom );
    return New(pb::retain(dom));
}

int64_t pb___ProcessSystemWorkerCount() { return pbProcessDomainThreadCount(lowDomain); }

int64_t pb___ProcessSystemThisWorker() { return pb___ProcessThisThreadIdx(lowDomain); }

int64_t pb___ProcessSystemMode() {
    PB_CHECK_AS("PB_PROCESS_SYSTEM_MODE_OK( system___Mode )", PB_PROCESS_SYSTEM_MODE_OK(mode));
    return mode;
}
