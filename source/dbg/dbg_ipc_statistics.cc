#include "dbg/dbg_ipc_statistics.h"
#include "dbg/dbg_command.h"
#include "dbg/dbg_statistics.h"

using dbg::print;

static constinit dbg::Command command("dbgStatistics");

static void serve(PbObj*, IpcServerRequest* req) {
    PB_CHECK( req );
    if (ipcServerRequestPayloadLength(req) != 0) return;
    Ref<PbStore> store = dbgStatisticsStore(Ref(dbgStatisticsCreate()));
    ipcServerRequestRespond(req, PB_TRUE, Ref(pbStoreLegacyBinaryEncodeToBuffer(store)));
}

static void printHeading(PbMessageSink* out, const char* lastColumn) {
    print(out, "");
    print(out, "             Object Allocation");
    print(out, " Objects       Size       Size %lc", lastColumn);
    print(out, std::string(76, '-').c_str());
}

static void printRow(PbMessageSink* out, int64_t objects, int64_t objectSize, int64_t allocationSize, PbString* name) {
    print(out, "%8i %10i %10i %s", objects, objectSize, allocationSize, name);
}

static void printTable(PbMessageSink* out, DbgStatistics* statistics) {
    print(out, "");
    print(out, "Objects        : %i", dbgStatisticsObjects(statistics));
    print(out, "Object Size    : %i", dbgStatisticsObjectSize(statistics));
    print(out, "Allocation Size: %i", dbgStatisticsAllocationSize(statistics));

    auto modules = pb::elements<DbgStatisticsModule>(dbgStatisticsModulesVector(statistics));
    printHeading(out, "Module");
    for (DbgStatisticsModule* module : modules) {
        printRow(out, dbgStatisticsModuleObjects(module), dbgStatisticsModuleObjectSize(module),
                 dbgStatisticsModuleAllocationSize(module), Ref(dbgStatisticsModuleName(module)));
    }

    printHeading(out, "Sort");
    for (DbgStatisticsModule* module : modules) {
        for (DbgStatisticsSort* sort : pb::elements<DbgStatisticsSort>(dbgStatisticsModuleSortsVector(module))) {
            printRow(out, dbgStatisticsSortObjects(sort), dbgStatisticsSortObjectSize(sort),
                     dbgStatisticsSortAllocationSize(sort), Ref(dbgStatisticsSortName(sort)));
        }
    }
}

static int execute(PbObj*, IpcClientSession* sess, PbVector*, PbMessageSink* out, PbSignal* stopSignal) {
    PB_CHECK( sess );
    PB_CHECK( out );
    Ref<PbBuffer> answer = command.exchange(sess, nullptr, out, stopSignal);
    if (!answer) return false;
    Ref<PbStore> store = pbStoreLegacyBinaryTryDecodeFromBuffer(answer);
    if (!store) {
        dbg::complain(out, "pbStoreBinaryTryDecodeFromBuffer(): null");
        return false;
    }
    Ref<DbgStatistics> statistics = dbgStatisticsRestore(store);
    printTable(out, statistics);
    if (dbgStatisticsObjects(statistics) == 0) dbg::warn(out, "the server counts no objects: start it with --snapshot");
    return true;
}

void dbg___IpcStatisticsStartup() { command.startup(execute, serve); }

void dbg___IpcStatisticsShutdown() { command.shutdown(); }
