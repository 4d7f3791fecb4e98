// No other lock is taken inside the monitor. The process evaluates the rules outside of locks, because it may release
// the last reference to a condition, even to this one.
#include "cs/condition/cs_condition.h"
#include <algorithm>
#include <atomic>
#include "cs/condition/cs_condition_ruleset_eval.h"
#include "cs/sort/cs_configurable.h"
#include "cs/status/cs_status_reporter.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_alertable.h"
#include "pb/base/sync/pb_options.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_timer.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

// In milliseconds. A condition that contradicts itself changes as often as it may, and must leave time for others.
constexpr int64_t leastHoldTime = 1;

// The working part of a condition. Callers hand over work through options or mustRenewEval and
// then schedule the process; the timer and the alertable schedule it too. All of these lead to
// run(), which alone evaluates the rules and publishes the value.
struct CsConditionImp : pb::Object<CsConditionImp, cs___sort_CS___CONDITION_IMP> {
    Ref<TrStream> trace = tr::stream("CS_CONDITION");
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, this, "cs___ConditionImpProcessFunc");
    Ref<PbAlertable> alertable = pbAlertableCreateWithProcess(process);
    Ref<PbTimer> holdTimer = pbTimerCreateWithProcess(process);  // while it is pending, the value stays
    Ref<CsStatusReporter> reporter = csStatusReporterCreate(tr::anchor(trace, TR_ANCHOR_USES));
    std::atomic<bool> mustRenewEval = false;  // because the configuration has been applied again

    pb::Options<CsConditionOptions> options;
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();
    bool value = false;  // changed by the process under the monitor, and read by others under it

    // These belong to the process.
    Ref<CsConditionOptions> appliedOptions;
    Ref<CsConditionRulesetEval> eval;  // null during a hold time

    // Reports the initial false at once, so that the status has its item before the process first
    // runs.
    explicit CsConditionImp(CsConditionOptions* options) : options(options) { show(value); }

    static void run(PbObj* argument);
    void takeOverOptions();
    New<CsConditionRuleset> decidingRuleset() const;
    void setValue(bool newValue);

    void show(bool shown) { csStatusReporterSetItemCstrBool(reporter, "csConditionValue", -1, shown); }
};

PB_DEFINE_TYPE(CsConditionImp, cs___ConditionImp, cs, CS___CONDITION_IMP);

// One pass of the process. With the default times, when the rules turn true, setValue publishes
// true, drops eval and starts the timer for 100 ms. Passes in that time return early, and the
// first one after it builds a new eval from the ruleset that now decides.
void CsConditionImp::run(PbObj* argument) {
    CsConditionImp* imp = cs___ConditionImpFrom(argument);
    imp->takeOverOptions();
    // Reads and clears the flag in one step, so a request that comes later stays set for the next
    // pass. During a hold time eval is null already, so the request neither ends that time nor
    // gets lost: a new eval follows anyway.
    if (imp->mustRenewEval.exchange(false)) imp->eval = nullptr;
    // Both tests are needed, because eval is also null in the first pass, after new options and
    // after a renewal, when no hold time is running.
    if (!imp->eval && pbTimerScheduled(imp->holdTimer)) return;
    if (!imp->eval) imp->eval = cs___ConditionRulesetEvalCreate(Ref(imp->decidingRuleset()));
    if (cs___ConditionRulesetEvalOutOfDate(imp->eval)) cs___ConditionRulesetEvalUpdate(imp->eval);
    // Without this, only callers and the timer would wake the process, and a changed status would
    // go unnoticed.
    cs___ConditionRulesetEvalOutOfDateAddAlertable(imp->eval, imp->alertable);
    bool newValue = cs___ConditionRulesetEvalValue(imp->eval);
    // Reading the value here needs no monitor, since no other thread writes it.
    if (newValue != imp->value) imp->setValue(newValue);
}

void CsConditionImp::takeOverOptions() {
    if (!options.takeNew(appliedOptions)) return;
    trStreamSetConfiguration(trace, Ref(csConditionOptionsStore(appliedOptions, PB_FALSE)));
    // Dropping eval makes the new rules decide in this same pass, and stopping the timer keeps the
    // hold test in run() from putting them off.
    eval = nullptr;
    pbTimerUnschedule(holdTimer);
}

// The choice depends on the current value, so an eval must not outlive a change of it. If the
// ruleset means "above 10" and the hysteresis ruleset "above 5", the condition becomes true at 11,
// stays true at 7 and becomes false at 5.
New<CsConditionRuleset> CsConditionImp::decidingRuleset() const {
    if (value && csConditionOptionsHasHysteresisRuleset(appliedOptions))
        return csConditionOptionsHysteresisRuleset(appliedOptions);
    return csConditionOptionsRuleset(appliedOptions);
}

void CsConditionImp::setValue(bool newValue) {
    show(newValue);
    {
        // Value and signal change in one step. Whoever registers before it is woken, and whoever
        // registers after it reads the new value.
        pb::Guard guard(monitor);
        value = newValue;
        pb::renew(updateSignal);
    }
    // The other ruleset may decide from now on, and a null eval together with the pending timer
    // tells run() that a hold time is running.
    eval = nullptr;
    int64_t holdTime =
        newValue ? csConditionOptionsOnHoldTime(appliedOptions) : csConditionOptionsOffHoldTime(appliedOptions);
    // A time of 0 becomes 1 ms, while 100 stays 100. The timer must be started even then, because
    // with eval gone it is what brings the process back for the next evaluation.
    pbTimerSchedule(holdTimer, std::max(holdTime, leastHoldTime));
}

New<CsConditionImp> cs___ConditionImpCreate(CsConditionOptions* opt, TrAnchor* optionalAnchor) {
    PB_CHECK( opt );
    Ref<CsConditionImp> imp = pb::make<CsConditionImp>(opt);
    trAnchorComplete(optionalAnchor, imp->trace);
    // The process was given the object before its later members existed, so it is scheduled only
    // after the constructor has finished. This first pass computes the real value.
    pbProcessSchedule(imp->process);
    return imp;
}

void cs___ConditionImpHalt(CsConditionImp* imp) {
    PB_CHECK( imp );
    PB_CHECK_AS("!pbProcessHalted( imp->isProcess )", !pbProcessHalted(imp->process));
    pbProcessHalt(imp->process);
    tr::line(imp->trace, "[cs___ConditionImpHalt()]");
}

void cs___ConditionImpTraceCompleteAnchor(CsConditionImp* imp, TrAnchor* anchor) {
    PB_CHECK( imp );
    trAnchorComplete(anchor, imp->trace);
}

New<CsConditionOptions> cs___ConditionImpOptions(CsConditionImp* imp) {
    PB_CHECK( imp );
    return imp->options.get();
}

void cs___ConditionImpSetOptions(CsConditionImp* imp, CsConditionOptions* opt) {
    PB_CHECK( imp );
    PB_CHECK( opt );
    imp->options.set(opt);
    // Must come after the options are set, or the process could run too early and find nothing
    // new.
    pbProcessSchedule(imp->process);
}

PB_GET_LOCKED(cs___ConditionImp, imp, Value, value, monitor);
PB_UPDATE(cs___ConditionImp, imp, Update, updateSignal, monitor);

New<CsStatus> cs___ConditionImpStatus(CsConditionImp* imp) {
    PB_CHECK( imp );
    return csStatusReporterStatus(imp->reporter);
}

// The handle that callers hold. Its destructor is what stops the evaluation, as CsConditionImp has
// none that would.
struct CsCondition : pb::Object<CsCondition, cs___sort_CS_CONDITION> {
    Ref<CsConditionImp> imp;

    CsCondition(CsConditionOptions* opt, TrAnchor* optionalAnchor)
        : imp(cs___ConditionImpCreate(opt, optionalAnchor)) {}

    ~CsCondition() { cs___ConditionImpHalt(imp); }
};

PB_DEFINE_TYPE(CsCondition, csCondition, cs, CS_CONDITION);

static CsConditionImp* impOf(CsCondition* cond) {
    PB_CHECK( cond );
    return cond->imp;
}

New<CsCondition> csConditionCreate(CsConditionOptions* opt, TrAnchor* optionalAnchor) {
    return pb::make<CsCondition>(opt, optionalAnchor);
}

void csConditionTraceCompleteAnchor(CsCondition* cond, TrAnchor* anchor) {
    cs___ConditionImpTraceCompleteAnchor(impOf(cond), anchor);
}

New<CsConditionOptions> csConditionOptions(CsCondition* cond) { return cs___ConditionImpOptions(impOf(cond)); }

void csConditionSetOptions(CsCondition* cond, CsConditionOptions* opt) {
    cs___ConditionImpSetOptions(impOf(cond), opt);
}

int csConditionValue(CsCondition* cond) { return cs___ConditionImpValue(impOf(cond)); }

void csConditionUpdateAddSignalable(CsCondition* cond, PbSignalable* signalable) {
    cs___ConditionImpUpdateAddSignalable(impOf(cond), signalable);
}

void csConditionUpdateDelSignalable(CsCondition* cond, PbSignalable* signalable) {
    cs___ConditionImpUpdateDelSignalable(impOf(cond), signalable);
}

New<CsStatus> csConditionStatus(CsCondition* cond) { return cs___ConditionImpStatus(impOf(cond)); }

// Called for every configuration that is applied. Settings that have not changed must not end a hold time. But modules
// may have come or gone since the last time, and only a new evaluation looks for them.
static void applyOptions(CsCondition* cond, CsConditionOptions* opt) {
    // Compares the contents as stores, since options that were restored separately are different
    // objects even when they say the same.
    Ref<PbStore> present = csConditionOptionsStore(Ref(csConditionOptions(cond)), PB_FALSE);
    if (pbStoreEquals(present, Ref(csConditionOptionsStore(opt, PB_FALSE)))) {
        // Set before scheduling, so that the pass that follows sees the flag.
        cond->imp->mustRenewEval = true;
        pbProcessSchedule(cond->imp->process);
    } else {
        csConditionSetOptions(cond, opt);
    }
}

// Configurations that are applied go through applyOptions, whereas a direct call of
// csConditionSetOptions makes no such comparison.
static constexpr cs::Configurable<CsCondition, CsConditionOptions> configurable = {
    .create = csConditionCreate,
    .options = csConditionOptions,
    .setOptions = applyOptions,
    .defaultOptions = csConditionOptionsCreate,
    .restore = csConditionOptionsRestore,
    .store = csConditionOptionsStore,
    .traceCompleteAnchor = csConditionTraceCompleteAnchor,
    .status = csConditionStatus,
};
static CsSortBackend* backend;

void cs___ConditionCsStartup() { backend = cs::createSortBackend<configurable>().obj; }

void cs___ConditionCsShutdown() { pb::drop(backend); }
