// Inside the mutex the lock of a process is taken, to read its figures.
#include "pb/exec/statistics/pb_process_statistics_db.h"
#include <map>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/sys/pb_small_mutex.h"

// The figures hold only the name and the two past groups. What belongs to living processes is
// worked out anew by answer for each query and put into its own result.
struct Family {
    Ref<PbProcessStatisticsFamily> figures;  // of processes that have ended
    std::map<Ref<PbIdentifier>, Ref<PbProcess>> living;
};

struct Database {
    pb::SmallMutex mutex;
    std::map<Ref<PbString>, Family> families PB_GUARDED_BY(mutex);
};

// Null before Startup and after Shutdown. The other functions use it without a check, so they may
// run only between the two.
static Database* database;

void pb___ProcessStatisticsDbStartup() { database = new Database; }

void pb___ProcessStatisticsDbShutdown() {
    delete database;
    database = nullptr;
}

void pb___ProcessStatisticsDbRegisterProcess(PbProcess* process) {
    Ref<PbString> name = pbProcessName(process);
    Ref<PbIdentifier> identifier = pbProcessIdentifier(process);
    std::lock_guard guard(database->mutex);
    Family& family = database->families[name];
    // The figures are null only in an entry that the line above has just made. A later process of
    // the same name joins the family and leaves its past sums alone.
    if (!family.figures) {
        family.figures = pbProcessStatisticsFamilyCreate(name);
        // Both past groups exist from here on, so Unregister can add to them without asking
        // whether they are there.
        pbProcessStatisticsFamilySetGroupPast(&family.figures, Ref(pbProcessStatisticsGroupCreate()));
        pbProcessStatisticsFamilySetGroupPastSinceReset(&family.figures, Ref(pbProcessStatisticsGroupCreate()));
    }
    family.living[identifier] = process;
}

void pb___ProcessStatisticsDbUnregisterProcess(PbProcess* process) {
    Ref<PbProcessStatistics> statistics =
        pbProcessTryGatherStatistics(process, PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_CREATION);
    PB_CHECK( statistics );
    Ref<PbProcessStatisticsInterval> interval = pbProcessStatisticsIntervalSinceCreation(statistics);
    PB_CHECK( interval );
    std::lock_guard guard(database->mutex);
    auto found = database->families.find(Ref(pbProcessName(process)));
    PB_CHECK( found != database->families.end() );
    auto& [figures, living] = found->second;
    // The erase and both additions happen under one hold of the mutex. A query therefore finds the
    // process either among the living or in the past groups, not in both and not in neither.
    if (!living.erase(Ref(pbProcessIdentifier(process)))) return;  // it has been counted already
    // The figures still share this group, so Accumulate changes a copy. Without the set that
    // follows, the sum would be lost.
    Ref<PbProcessStatisticsGroup> past = pbProcessStatisticsFamilyGroupPast(figures);
    pbProcessStatisticsGroupAccumulate(&past, interval);
    pbProcessStatisticsFamilySetGroupPast(&figures, past);
    // This group also takes the interval since creation: a process that made 10 runs, some of them
    // before the last reset of the group, adds all 10 when it ends.
    past = pbProcessStatisticsFamilyGroupPastSinceReset(figures);
    pbProcessStatisticsGroupAccumulate(&past, interval);
    pbProcessStatisticsFamilySetGroupPastSinceReset(&figures, past);
}

// What to gather from each process: what the query asks of single processes, and the intervals that its groups add up.
static int64_t flagsToGather(int64_t queryFlags) {
    // With flags 17 (families, current since creation) the result is 273, as 256 is added. Flags
    // 97 become 1633, as 512 and 1024 are added.
    int64_t flags = queryFlags;
    if (queryFlags & PB_PROCESS_STATISTICS_FLAG_GROUP_CURRENT_SINCE_CREATION)
        flags |= PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_CREATION;
    if (queryFlags & PB_PROCESS_STATISTICS_FLAG_GROUP_CURRENT_SINCE_RESET)
        flags |= PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_RESET;
    if (queryFlags & PB_PROCESS_STATISTICS_FLAG_GROUP_CURRENT_SINCE_RESET_RESET)
        flags |= PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_RESET_RESET;
    return flags;
}

static New<PbProcessStatisticsFamily> answer(const Family& family, int64_t flags) {
    Ref<PbProcessStatisticsFamily> result = family.figures;
    if (!(flags & PB_PROCESS_STATISTICS_FLAG_GROUP_PAST)) pbProcessStatisticsFamilyDelGroupPast(&result);
    if (!(flags & PB_PROCESS_STATISTICS_FLAG_GROUP_PAST_SINCE_RESET))
        pbProcessStatisticsFamilyDelGroupPastSinceReset(&result);

    Ref<PbProcessStatisticsGroup> sinceCreation = pbProcessStatisticsGroupCreate();
    // Both sums start as one shared empty group. The first Accumulate on either copies it, so they
    // do not mix.
    Ref<PbProcessStatisticsGroup> sinceReset = sinceCreation;
    for (auto& [identifier, process] : family.living) {
        Ref<PbProcessStatistics> statistics = pbProcessTryGatherStatistics(process, flagsToGather(flags));
        PB_CHECK( statistics );
        if (pbProcessStatisticsHasIntervalSinceCreation(statistics))
            pbProcessStatisticsGroupAccumulate(&sinceCreation,
                                               Ref(pbProcessStatisticsIntervalSinceCreation(statistics)));
        if (pbProcessStatisticsHasIntervalSinceReset(statistics))
            pbProcessStatisticsGroupAccumulate(&sinceReset, Ref(pbProcessStatisticsIntervalSinceReset(statistics)));
        // The sums above come first, since a query may want the groups without the single
        // processes.
        if (!(flags & PB_PROCESS_STATISTICS_FLAG_PROCESSES)) continue;
        // Drops intervals gathered only for the sums, so it must follow them. Flags 145 gather
        // with 401, and the interval since creation is then removed again.
        pb___ProcessStatisticsDelExtraInformation(&statistics, flags);
        pbProcessStatisticsFamilySetProcess(&result, statistics);
    }
    // A family without living processes gets a group of zeros here, while null means that the
    // group was not asked for.
    if (flags & PB_PROCESS_STATISTICS_FLAG_GROUP_CURRENT_SINCE_CREATION)
        pbProcessStatisticsFamilySetGroupCurrentSinceCreation(&result, sinceCreation);
    if (flags & PB_PROCESS_STATISTICS_FLAG_GROUP_CURRENT_SINCE_RESET)
        pbProcessStatisticsFamilySetGroupCurrentSinceReset(&result, sinceReset);
    return result;
}

New<PbProcessStatisticsResult> pb___ProcessStatisticsDbExecuteQuery(PbProcessStatisticsQuery* query) {
    int64_t flags = pbProcessStatisticsQueryFlags(query);
    Ref<PbProcessStatisticsResult> result = pbProcessStatisticsResultCreate();
    std::lock_guard guard(database->mutex);
    for (auto& [name, family] : database->families) {
        pbProcessStatisticsResultSetFamily(&result, Ref(answer(family, flags)));
        // The reset follows the answer, which thus still carries the old sums: the setter copies
        // figures that the result shares.
        if (flags & PB_PROCESS_STATISTICS_FLAG_GROUP_PAST_SINCE_RESET_RESET)
            pbProcessStatisticsFamilySetGroupPastSinceReset(&family.figures, Ref(pbProcessStatisticsGroupCreate()));
    }
    return result;
}
