/*
 * Holds a snapshot of one process's statistics as a record that can be built from values, copied,
 * written to a store and read back. Creation aborts the program on bad values, while restoring
 * from a store treats them as bad input and returns null; both enforce the same ranges, so the two
 * lists of checks must change together. A time that does not apply is -1 in the record and has no
 * member in the store. The intervals are objects of their own, with their own store format, and a
 * query can have them removed from a record.
 */
#include "pb/exec/statistics/pb_process_statistics.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/exec/statistics/pb_process_statistics_flags.h"
#include "pb/object/pb_record.h"

struct PbProcessStatistics : pb::Object<PbProcessStatistics, pb___sort_PB_PROCESS_STATISTICS> {
    Ref<PbIdentifier> identifier;
    Ref<PbString> domainName;
    // The -1 here and in the next two fields is only a starting value: creation demands 0 or more,
    // and a restore that can't fill them returns null.
    int64_t threadHint = -1;
    int64_t captureTimestamp = -1;
    int64_t creationTimestamp = -1;
    // Unlike the fields above, this one and the next may stay at -1 in a finished record, which
    // means that there is no such time.
    int64_t scheduledSinceTimestamp = -1;
    int64_t executingSinceTimestamp = -1;
    // Either interval may be null; neither creation nor restoring insists on one.
    Ref<PbProcessStatisticsInterval> sinceCreation;
    Ref<PbProcessStatisticsInterval> sinceReset;
};

PB_DEFINE_TYPE(PbProcessStatistics, pbProcessStatistics, pb, PB_PROCESS_STATISTICS);

New<PbProcessStatistics> pb___ProcessStatisticsCreate(PbIdentifier* identifier, PbString* domainName,
                                                      int64_t threadHint, int64_t captureTimestamp,
                                                      int64_t creationTimestamp, int64_t scheduledSinceTimestamp,
                                                      int64_t executingSinceTimestamp,
                                                      PbProcessStatisticsInterval* sinceCreation,
                                                      PbProcessStatisticsInterval* sinceReset) {
    PB_CHECK( identifier );
    PB_CHECK( pbNameUpperCaseOk( domainName, PB_TRUE ) );
    PB_CHECK( threadHint >= 0 );
    PB_CHECK( captureTimestamp >= 0 );
    PB_CHECK( creationTimestamp >= 0 );
    // -1 passes here because it stands for an absent time; -2 aborts.
    PB_CHECK( scheduledSinceTimestamp >= -1 );
    PB_CHECK( executingSinceTimestamp >= -1 );
    Ref<PbProcessStatistics> statistics = pb::make<PbProcessStatistics>();
    statistics->identifier = identifier;
    statistics->domainName = domainName;
    statistics->threadHint = threadHint;
    statistics->captureTimestamp = captureTimestamp;
    statistics->creationTimestamp = creationTimestamp;
    statistics->scheduledSinceTimestamp = scheduledSinceTimestamp;
    statistics->executingSinceTimestamp = executingSinceTimestamp;
    statistics->sinceCreation = sinceCreation;
    statistics->sinceReset = sinceReset;
    return statistics;
}

New<PbProcessStatistics> pb___ProcessStatisticsCreateFrom(PbProcessStatistics* source) {
    PB_CHECK( source );
    // Copies member by member, so the new record refers to the same identifier, name and interval
    // objects as the source.
    return pb::make<PbProcessStatistics>(*source);
}

New<PbStore> pbProcessStatisticsStore(PbProcessStatistics* statistics) {
    PB_CHECK( statistics );
    Ref<PbStore> store = pbStoreCreate();
    // Stored as text, which the restore function turns back with pbIdentifierTryCreateFromString.
    // The keys here must stay equal to the ones used there.
    pb::put(&store, "identifier", statistics->identifier, pbIdentifierString);
    pb::put(&store, "domainName", statistics->domainName);
    pb::put(&store, "threadHint", statistics->threadHint);
    pb::put(&store, "captureTimestamp", statistics->captureTimestamp);
    pb::put(&store, "creationTimestamp", statistics->creationTimestamp);
    // Leaving the member out is what keeps the record restorable: a stored -1 would be refused by
    // readNumber, whereas a missing member restores as -1.
    if (statistics->scheduledSinceTimestamp != -1)
        pb::put(&store, "scheduledSinceTimestamp", statistics->scheduledSinceTimestamp);
    if (statistics->executingSinceTimestamp != -1)
        pb::put(&store, "executingSinceTimestamp", statistics->executingSinceTimestamp);
    pb::put(&store, "sinceCreation", statistics->sinceCreation, pbProcessStatisticsIntervalStore);
    pb::put(&store, "sinceReset", statistics->sinceReset, pbProcessStatisticsIntervalStore);
    return store;
}

// These three return false when the member is invalid; the first one also when it is missing.
static bool readNumber(PbStore* store, const char* key, int64_t& number) {
    // The number is read before its range is tested, so after a false result it must not be used.
    return pb::read(store, key, number) && number >= 0;
}

static bool readOptionalNumber(PbStore* store, const char* key, int64_t& number) {
    // A missing member ends the test at once and leaves number untouched, so the field keeps its
    // initial -1. With a member of 0 the result is true and the field 0; with -1 it is false.
    return !pbStoreHasAddressCstr(store, key, -1) || readNumber(store, key, number);
}

static bool readOptionalInterval(PbStore* store, const char* key, Ref<PbProcessStatisticsInterval>& interval) {
    // Absence has to be settled first, because afterwards a null interval is the only sign of a
    // failed restore, and the two cases would look alike.
    if (!pbStoreHasAddressCstr(store, key, -1)) return true;
    pb::restore(store, key, interval, pbProcessStatisticsIntervalTryRestore);
    return interval != nullptr;
}

New<PbProcessStatistics> pbProcessStatisticsTryRestore(PbStore* store) {
    PB_CHECK( store );
    // Filled step by step and handed out only when every check has passed; an early return
    // releases the partial record.
    Ref<PbProcessStatistics> statistics = pb::make<PbProcessStatistics>();
    pb::restore(store, "identifier", statistics->identifier, pbIdentifierTryCreateFromString);
    // pb::restore reports nothing that is used here, so a missing or malformed identifier shows up
    // as null.
    if (!statistics->identifier) return nullptr;
    if (!pb::read(store, "domainName", statistics->domainName)) return nullptr;
    if (!pbNameUpperCaseOk(statistics->domainName, PB_TRUE)) return nullptr;
    if (!readNumber(store, "threadHint", statistics->threadHint)) return nullptr;
    if (!readNumber(store, "captureTimestamp", statistics->captureTimestamp)) return nullptr;
    if (!readNumber(store, "creationTimestamp", statistics->creationTimestamp)) return nullptr;
    if (!readOptionalNumber(store, "scheduledSinceTimestamp", statistics->scheduledSinceTimestamp)) return nullptr;
    if (!readOptionalNumber(store, "executingSinceTimestamp", statistics->executingSinceTimestamp)) return nullptr;
    if (!readOptionalInterval(store, "sinceCreation", statistics->sinceCreation)) return nullptr;
    if (!readOptionalInterval(store, "sinceReset", statistics->sinceReset)) return nullptr;
    return statistics;
}

PB_GET(pbProcessStatistics, statistics, Identifier, identifier);
PB_GET(pbProcessStatistics, statistics, DomainName, domainName);
PB_GET(pbProcessStatistics, statistics, ThreadHint, threadHint);
PB_GET(pbProcessStatistics, statistics, CaptureTimestamp, captureTimestamp);
PB_GET(pbProcessStatistics, statistics, CreationTimestamp, creationTimestamp);
PB_GET(pbProcessStatistics, statistics, ScheduledSinceTimestamp, scheduledSinceTimestamp);
PB_GET(pbProcessStatistics, statistics, ExecutingSinceTimestamp, executingSinceTimestamp);
PB_GET(pbProcessStatistics, statistics, IntervalSinceCreation, sinceCreation);
PB_GET(pbProcessStatistics, statistics, IntervalSinceReset, sinceReset);
// Only these four members can be absent in a valid record: the times as -1, the intervals as null.
PB_HAS(pbProcessStatistics, statistics, ScheduledSinceTimestamp, scheduledSinceTimestamp);
PB_HAS(pbProcessStatistics, statistics, ExecutingSinceTimestamp, executingSinceTimestamp);
PB_HAS(pbProcessStatistics, statistics, IntervalSinceCreation, sinceCreation);
PB_HAS(pbProcessStatistics, statistics, IntervalSinceReset, sinceReset);

// Keeps an interval only if its flag is set, each independently of the other: with queryFlags 0
// both go, and with just the since-reset flag sinceCreation alone goes. The other members stay as
// they are.
void pb___ProcessStatisticsDelExtraInformation(Ref<PbProcessStatistics>* statistics, int64_t queryFlags) {
    PbProcessStatistics& edited = PB_EDIT( statistics );
    if (!(queryFlags & PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_CREATION)) edited.sinceCreation = nullptr;
    if (!(queryFlags & PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_RESET)) edited.sinceReset = nullptr;
}
