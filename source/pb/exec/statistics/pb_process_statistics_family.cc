/*
 * Holds the figures of one process name as a value: the name, up to four optional sums and a
 * dictionary of single processes. Setters work on the caller's reference through PB_EDIT, so other
 * holders of the same family keep what they had. Each process enters the dictionary through
 * pbProcessStatisticsFamilySetProcess, also on restore, which keeps keys and values in step. Store
 * and TryRestore walk one table of groups, so both use the same keys.
 */
#include "pb/exec/statistics/pb_process_statistics_family.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/base/value/pb_vector.h"
#include "pb/object/pb_record.h"

// A new family has null groups but an empty dictionary, so the process functions need no check for
// a null one. The name is null until Create or TryRestore fills it.
struct PbProcessStatisticsFamily : pb::Object<PbProcessStatisticsFamily, pb___sort_PB_PROCESS_STATISTICS_FAMILY> {
    Ref<PbString> name;
    Ref<PbProcessStatisticsGroup> past;
    Ref<PbProcessStatisticsGroup> pastSinceReset;
    Ref<PbProcessStatisticsGroup> currentSinceCreation;
    Ref<PbProcessStatisticsGroup> currentSinceReset;
    Ref<PbDict> processes = pbDictCreate();  // by their identifiers
};

PB_DEFINE_TYPE(PbProcessStatisticsFamily, pbProcessStatisticsFamily, pb, PB_PROCESS_STATISTICS_FAMILY);

New<PbProcessStatisticsFamily> pbProcessStatisticsFamilyCreate(PbString* name) {
    PB_CHECK( pbNameOk( name, PB_TRUE ) );
    Ref<PbProcessStatisticsFamily> family = pb::make<PbProcessStatisticsFamily>();
    family->name = name;
    return family;
}

New<PbProcessStatisticsFamily> pbProcessStatisticsFamilyCreateFrom(PbProcessStatisticsFamily* source) {
    PB_CHECK( source );
    // Copies the references, not what they point to: both families share their groups and
    // dictionary at first.
    return pb::make<PbProcessStatisticsFamily>(*source);
}

// A new group needs a row here to be stored and restored. After a key is renamed, a group stored
// under the old key restores as null without an error.
static constexpr struct {
    const char* key;
    Ref<PbProcessStatisticsGroup> PbProcessStatisticsFamily::*group;
} groups[] = {
    {"past", &PbProcessStatisticsFamily::past},
    {"pastSinceReset", &PbProcessStatisticsFamily::pastSinceReset},
    {"currentSinceCreation", &PbProcessStatisticsFamily::currentSinceCreation},
    {"currentSinceReset", &PbProcessStatisticsFamily::currentSinceReset},
};

New<PbStore> pbProcessStatisticsFamilyStore(PbProcessStatisticsFamily* family) {
    PB_CHECK( family );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "name", family->name);
    for (auto& [key, group] : groups) pb::put(&store, key, family->*group, pbProcessStatisticsGroupStore);
    // The keys are not stored, because each process carries its identifier in its own figures.
    Ref<PbVector> processes = pbDictValuesVector(family->processes);
    // An empty dictionary leaves no trace in the store, and TryRestore takes a missing entry as no
    // processes.
    if (pbVectorLength(processes) > 0)
        pb::put(&store, "processes", Ref(pb::storeEach(processes, pbProcessStatisticsStore)));
    return store;
}

New<PbProcessStatisticsFamily> pbProcessStatisticsFamilyTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbProcessStatisticsFamily> family = pb::make<PbProcessStatisticsFamily>();
    if (!pb::read(store, "name", family->name) || !pbNameOk(family->name, PB_TRUE)) return nullptr;
    for (auto& [key, group] : groups) {
        pb::restore(store, key, family->*group, pbProcessStatisticsGroupTryRestore);
        // A null group is fine if the store has nothing under the key. If something is there, it
        // was invalid, and the whole restore fails.
        if (!(family->*group) && pbStoreHasAddressCstr(store, key, -1)) return nullptr;
    }
    if (!pbStoreHasAddressCstr(store, "processes", -1)) return family;
    Ref<PbStore> processes = pbStoreStoreCstr(store, "processes", -1);
    if (!processes) return nullptr;
    for (const auto& member : pb::members(processes)) {
        if (!member.store) return nullptr;
        Ref<PbProcessStatistics> process = pbProcessStatisticsTryRestore(member.store);
        if (!process) return nullptr;
        // The key comes from the restored process, not from its place in the store. Of two members
        // with the same identifier, the later one stays.
        pbProcessStatisticsFamilySetProcess(&family, process);
    }
    return family;
}

// The last argument is the condition that a new name must meet, the same one that Create and
// TryRestore apply.
PB_FIELD(pbProcessStatisticsFamily, family, Name, name, name, pbNameOk( name, PB_TRUE ));
// Each of these lines makes the getter, Has, Set and Del of one group. Set refuses null, so Del is
// the way to remove a group.
PB_OPTIONAL(pbProcessStatisticsFamily, family, GroupPast, past, group, group);
PB_OPTIONAL(pbProcessStatisticsFamily, family, GroupPastSinceReset, pastSinceReset, group, group);
PB_OPTIONAL(pbProcessStatisticsFamily, family, GroupCurrentSinceCreation, currentSinceCreation, group, group);
PB_OPTIONAL(pbProcessStatisticsFamily, family, GroupCurrentSinceReset, currentSinceReset, group, group);

int64_t pbProcessStatisticsFamilyProcessesLength(PbProcessStatisticsFamily* family) {
    PB_CHECK( family );
    return pbDictLength(family->processes);
}

New<PbVector> pbProcessStatisticsFamilyProcessesVector(PbProcessStatisticsFamily* family) {
    PB_CHECK( family );
    return pbDictValuesVector(family->processes);
}

New<PbIdentifier> pbProcessStatisticsFamilyProcessIdentifierAt(PbProcessStatisticsFamily* family, int64_t idx) {
    PB_CHECK( family );
    return pb::from<PbIdentifier>(pbDictKeyAt(family->processes, idx));
}

// The same index gives the matching identifier in ProcessIdentifierAt, as long as the family is
// not changed in between. Adding a process whose identifier sorts first moves the others up by
// one.
New<PbProcessStatistics> pbProcessStatisticsFamilyProcessAt(PbProcessStatisticsFamily* family, int64_t idx) {
    PB_CHECK( family );
    return pb::from<PbProcessStatistics>(pbDictValueAt(family->processes, idx));
}

int pbProcessStatisticsFamilyHasProcess(PbProcessStatisticsFamily* family, PbIdentifier* identifier) {
    PB_CHECK( family );
    PB_CHECK( identifier );
    return pbDictHasIdentifierKey(family->processes, identifier);
}

// Takes the key from the process itself, so it cannot be filed under a foreign identifier. The
// groups are not adjusted; whoever fills the family sets them separately.
void pbProcessStatisticsFamilySetProcess(Ref<PbProcessStatisticsFamily>* family, PbProcessStatistics* process) {
    PB_CHECK( process );
    Ref<PbIdentifier> identifier = pbProcessStatisticsIdentifier(process);
    pbDictSetIdentifierKey(&PB_EDIT( family ).processes, identifier, pbProcessStatisticsObj(process));
}

void pbProcessStatisticsFamilySetProcessesVector(Ref<PbProcessStatisticsFamily>* family, PbVector* vec) {
    PB_CHECK( pbVectorContainsOnly( vec, pbProcessStatisticsSort() ) );
    // Clearing first makes this a replacement, not a merge. Three elements of which two share an
    // identifier leave two processes, the later of the pair winning.
    pbProcessStatisticsFamilyClearProcesses(family);
    for (PbProcessStatistics* process : pb::elements<PbProcessStatistics>(vec))
        pbProcessStatisticsFamilySetProcess(family, process);
}

void pbProcessStatisticsFamilyDelProcess(Ref<PbProcessStatisticsFamily>* family, PbIdentifier* identifier) {
    PB_CHECK( identifier );
    pbDictDelIdentifierKey(&PB_EDIT( family ).processes, identifier);
}

// Removes the single processes only; the groups keep their sums.
void pbProcessStatisticsFamilyClearProcesses(Ref<PbProcessStatisticsFamily>* family) {
    pbDictClear(&PB_EDIT( family ).processes);
}
