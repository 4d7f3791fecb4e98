// The monitor is held while the updates run.
#include "cs/update/cs_update_table.h"
#include <map>
#include "cs/update/cs_update.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/time/pb_time.h"

struct CsUpdateRecord : pb::Object<CsUpdateRecord, cs___sort_CS___UPDATE_RECORD> {
    Ref<PbTime> time;
    CsUpdateBackendUpdateFunc updateFunc;
    Ref<PbObj> userData;
};

PB_DEFINE_TYPE(CsUpdateRecord, cs___UpdateRecord, cs, CS___UPDATE_RECORD);

New<CsUpdateRecord> cs___UpdateRecordCreate(PbTime* tm, CsUpdateBackendUpdateFunc updateFunc, PbObj* userData) {
    PB_CHECK( tm );
    PB_CHECK( updateFunc );
    Ref<CsUpdateRecord> rec = pb::make<CsUpdateRecord>();
    rec->time = tm;
    rec->updateFunc = updateFunc;
    rec->userData = userData;
    return rec;
}

New<PbTime> cs___UpdateRecordTime(CsUpdateRecord* rec) {
    PB_CHECK( rec );
    return rec->time;
}

void cs___UpdateRecordUpdate(CsUpdateRecord* rec, Ref<CsUpdate>* update) {
    PB_CHECK( rec );
    PB_CHECK( update );
    PB_CHECK( *update );
    rec->updateFunc(rec->userData, update);
}

namespace {
struct Table {
    const Ref<PbMonitor> monitor = pbMonitorCreate();
    std::multimap<Ref<PbTime>, Ref<CsUpdateRecord>> updates PB_GUARDED_BY(monitor);
};
}  // namespace

static Table* table;

void cs___UpdateTableStartup() { table = new Table; }

void cs___UpdateTableShutdown() { delete std::exchange(table, nullptr); }

void cs___UpdateTableAddRecord(CsUpdateRecord* rec) {
    PB_CHECK( rec );
    pb::Guard guard(table->monitor);
    table->updates.emplace(rec->time, rec);
}

void cs___UpdateTableDelRecord(CsUpdateRecord* rec) {
    PB_CHECK( rec );
    pb::Guard guard(table->monitor);
    std::erase_if(table->updates, [rec](auto& update) { return update.second == rec; });
}

void csUpdateTableUpdate(Ref<CsUpdate>* update) {
    PB_CHECK( update );
    PB_CHECK( *update );
    pb::Guard guard(table->monitor);
    for (auto& [time, rec] : table->updates) cs___UpdateRecordUpdate(rec, update);
}
