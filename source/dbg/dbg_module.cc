#include "dbg/dbg.h"

static constexpr pb::Step steps[] = {
    {dbg___IpcAbortStartup, dbg___IpcAbortShutdown},
    {dbg___IpcProcessesStartup, dbg___IpcProcessesShutdown},
    {dbg___IpcStatisticsStartup, dbg___IpcStatisticsShutdown},
    {dbg___IpcTraceStartup, dbg___IpcTraceShutdown},
};

PB_MODULE(dbg, "Debugging", "0.0", "ipc pb trio", "", pb::startup<steps>, nullptr, pb::shutdown<steps>);
