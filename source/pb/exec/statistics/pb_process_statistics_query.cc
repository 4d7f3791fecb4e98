#include "pb/exec/statistics/pb_process_statistics_query.h"
#include "pb/base/store/pb_store.h"
#include "pb/exec/statistics/pb_process_statistics_db.h"

struct PbProcessStatisticsQuery : pb::Object<PbProcessStatisticsQuery, pb___sort_PB_PROCESS_STATISTICS_QUERY> {
    pb::Setting<int64_t> flags{pb::allProcessStatisticsFlags};
};

PB_DEFINE_TYPE(PbProcessStatisticsQuery, pbProcessStatisticsQuery, pb, PB_PROCESS_STATISTICS_QUERY);

New<PbProcessStatisticsQuery> pbProcessStatisticsQueryCreate() { return pb::make<PbProcessStatisticsQuery>(); }

New<PbProcessStatisticsQuery> pbProcessStatisticsQueryCreateFrom(PbProcessStatisticsQuery* source) {
    PB_CHECK( source );
    return pb::make<PbProcessStatisticsQuery>(*source);
}

New<PbStore> pbProcessStatisticsQueryStore(PbProcessStatisticsQuery* query, int storeDefault) {
    PB_CHECK( query );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "flags", query->flags, storeDefault, pbProcessStatisticsFlagsToString);
    return store;
}

New<PbProcessStatisticsQuery> pbProcessStatisticsQueryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbProcessStatisticsQuery> query = pbProcessStatisticsQueryCreate();
    pb::restore(store, "flags", query->flags, pbProcessStatisticsFlagsFromString);
    return query;
}

PB_GET(pbProcessStatisticsQuery, query, Flags, flags);
PB_DEFAULT(pbProcessStatisticsQuery, query, Flags, flags);

void pbProcessStatisticsQuerySetFlags(Ref<PbProcessStatisticsQuery>* query, int64_t flags) {
    PB_EDIT( query ).flags = pbProcessStatisticsFlagsNormalize(flags);
}

New<PbProcessStatisticsResult> pbProcessStatisticsQueryExecute(PbProcessStatisticsQuery* query) {
    return pb___ProcessStatisticsDbExecuteQuery(query);
}
