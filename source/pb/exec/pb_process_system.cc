#include "pb/exec/pb_process_system.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_string.h"
#include "pb/exec/pb_exec_block.h"
#include "pb/exec/pb_process_domain.h"
#include "pb/exec/pb_process_priority.h"
#include "pb/exec/pb_process_system_options.h"
#include "pb/exec/pb_thread_priority.h"
#include "pb/file/pb_path_file.h"
#include "pb/file/pb_store_header.h"
#include "pb/runtime/pb_runtime_flags.h"
#include "pb/runtime/pb_runtime_paths.h"

static PbProcessDomain *system___DomainLow, *system___DomainHigh;  // the same one in a tool
static int64_t system___Mode = -1;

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
        system___Mode = PB_PROCESS_SYSTEM_MODE_SERVER;
        system___DomainLow = createDomain(pbProcessSystemOptionsServerLowPriorityDomainOptions(opt), "PB_LOW",
                                          processorCount, PB_THREAD_PRIORITY_NORMAL, false);
        system___DomainHigh = createDomain(pbProcessSystemOptionsServerHighPriorityDomainOptions(opt), "PB_HIGH",
                                           processorCount, PB_THREAD_PRIORITY_HIGHEST, true);
    } else {
        system___Mode = PB_PROCESS_SYSTEM_MODE_TOOL;
        system___DomainLow =
            createDomain(pbProcessSystemOptionsToolDomainOptions(opt), "PB", 1, PB_THREAD_PRIORITY_NORMAL, false);
        system___DomainHigh = pb::retain(system___DomainLow);
    }
    PB_CHECK( system___DomainLow );
    PB_CHECK( system___DomainHigh );
}

// Whoever has waited for the end of a process may come here while its worker still releases the argument, which may
// own anything: the rest of the runtime stays until the workers have done that.
void pb___ProcessSystemShutdown() {
    Ref<PbSignal> lowEnd = pb::endOf(system___DomainLow), highEnd = pb::endOf(system___DomainHigh);
    pb::drop(system___DomainLow);
    pb::drop(system___DomainHigh);
    pbSignalWait(lowEnd);
    pbSignalWait(highEnd);
    system___Mode = -1;
}

New<PbProcessDomain> pb___ProcessSystemDomainForPriority(int64_t priority) {
    PB_CHECK( PB_PROCESS_PRIORITY_OK( priority ) );
    PbProcessDomain* dom = priority == PB_PROCESS_PRIORITY_LOW ? system___DomainLow : system___DomainHigh;
    PB_CHECK( dom );
    return New(pb::retain(dom));
}

int64_t pb___ProcessSystemMode() {
    PB_CHECK( PB_PROCESS_SYSTEM_MODE_OK( system___Mode ) );
    return system___Mode;
}
