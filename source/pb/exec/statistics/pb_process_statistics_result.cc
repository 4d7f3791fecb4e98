#include "pb/exec/statistics/pb_process_statistics_result.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_vector.h"

struct PbProcessStatisticsResult : pb::Object<PbProcessStatisticsResult, pb___sort_PB_PROCESS_STATISTICS_RESULT> {
    Ref<PbDict> families = pbDictCreate();  // by their names
};

PB_DEFINE_TYPE(PbProcessStatisticsResult, pbProcessStatisticsResult, pb, PB_PROCESS_STATISTICS_RESULT);

New<PbProcessStatisticsResult> pbProcessStatisticsResultCreate() { return pb::make<PbProcessStatisticsResult>(); }

New<PbProcessStatisticsResult> pbProcessStatisticsResultCreateFrom(PbProcessStatisticsResult* source) {
    PB_CHECK( source );
    return pb::make<PbProcessStatisticsResult>(*source);
}

New<PbStore> pbProcessStatisticsResultStore(PbProcessStatisticsResult* result) {
    PB_CHECK( result );
    Ref<PbStore> store = pbStoreCreate();
    Ref<PbVector> families = pbDictValuesVector(result->families);
    if (pbVectorLength(families) > 0)
        pb::put(&store, "families", Ref(pb::storeEach(families, pbProcessStatisticsFamilyStore)));
    return store;
}

New<PbProcessStatisticsResult> pbProcessStatisticsResultRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbProcessStatisticsResult> result = pbProcessStatisticsResultCreate();
    for (PbProcessStatisticsFamily* family : pb::restoreEach(store, "families", pbProcessStatisticsFamilyTryRestore))
        pbProcessStatisticsResultSetFamily(&result, family);
    return result;
}

int64_t pbProcessStatisticsResultFamiliesLength(PbProcessStatisticsResult* result) {
    PB_CHECK( result );
    return pbDictLength(result->families);
}

New<PbVector> pbProcessStatisticsResultFamiliesVector(PbProcessStatisticsResult* result) {
    PB_CHECK( result );
    return pbDictValuesVector(result->families);
}

New<PbString> pbProcessStatisticsResultFamilyNameAt(PbProcessStatisticsResult* result, int64_t idx) {
    PB_CHECK( result );
    return pb::from<PbString>(pbDictKeyAt(result->families, idx));
}

New<PbProcessStatisticsFamily> pbProcessStatisticsResultFamilyAt(PbProcessStatisticsResult* result, int64_t idx) {
    PB_CHECK( result );
    return pb::from<PbProcessStatisticsFamily>(pbDictValueAt(result->families, idx));
}

int pbProcessStatisticsResultHasFamily(PbProcessStatisticsResult* result, PbString* name) {
    PB_CHECK( result );
    PB_CHECK( name );
    return pbDictHasStringKey(result->families, name);
}

void pbProcessStatisticsResultSetFamily(Ref<PbProcessStatisticsResult>* result, PbProcessStatisticsFamily* family) {
    PB_CHECK( family );
    Ref<PbString> name = pbProcessStatisticsFamilyName(family);
    pbDictSetStringKey(&PB_EDIT( result ).families, name, pbProcessStatisticsFamilyObj(family));
}

void pbProcessStatisticsResultSetFamiliesVector(Ref<PbProcessStatisticsResult>* result, PbVector* vec) {
    PB_CHECK( pbVectorContainsOnly( vec, pbProcessStatisticsFamilySort() ) );
    pbProcessStatisticsResultClearFamilies(result);
    for (PbProcessStatisticsFamily* family : pb::elements<PbProcessStatisticsFamily>(vec))
        pbProcessStatisticsResultSetFamily(result, family);
}

void pbProcessStatisticsResultDelFamily(Ref<PbProcessStatisticsResult>* result, PbString* name) {
    PB_CHECK( name );
    pbDictDelStringKey(&PB_EDIT( result ).families, name);
}

void pbProcessStatisticsResultClearFamilies(Ref<PbProcessStatisticsResult>* result) {
    pbDictClear(&PB_EDIT( result ).families);
}
