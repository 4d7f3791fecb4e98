// The monitor of the status reporter is entered inside the region.
#include "cs/cs.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/exec/pb_timer.h"
#include "tr/tr.h"

// Owns one reference, from moduleStartup until moduleShutdown drops it.
static TrStream* trace;

namespace {
struct Settings {
    const Ref<PbRegion> region = pbRegionCreate();
    Ref<PbSignal> changed PB_GUARDED_BY(region) = pbSignalCreate();

    // These are null while the module stops, when a last condition may still ask.
    Ref<CsStatusReporter> reporter PB_GUARDED_BY(region);
    Ref<CsOptions> options PB_GUARDED_BY(region);
};
}  // namespace

// Outlives the reporter and the options in it. Between optionsShutdown and moduleShutdown the
// getters can still enter the region, and return null.
static Settings* settings;

// The caller gets a reference of its own, so the one held by the module stays.
New<TrStream> cs___ModuleTrStream() { return New(pb::retain(trace)); }

New<CsStatus> csModuleCsStatus() {
    pb::Guard guard(settings->region);
    return settings->reporter ? csStatusReporterStatus(settings->reporter) : nullptr;
}

New<CsOptions> csModuleOptions() {
    pb::Guard guard(settings->region);
    return settings->options;
}

void csModuleSetOptions(CsOptions* opt) {
    PB_CHECK( opt );
    pb::Guard guard(settings->region);
    // Only the same object counts as no change. Equal options in another object are set again and
    // wake those who wait.
    if (opt == settings->options) return;
    pb::replace(settings->options, opt);
    Ref<PbString> identifier = pbIdentifierString(Ref(csOptionsSystemIdentifier(opt)));
    tr::set(trace, "csSystemIdentifier", identifier);
    if (Ref<PbString> comment = csOptionsComment(opt)) tr::set(trace, "csComment", comment);
    // Needs the reporter, so options can be set only after optionsStartup has created it and
    // before optionsShutdown.
    csStatusReporterSetItemCstrBool(settings->reporter, "csMaintenanceModeActive", -1, csOptionsMaintenanceMode(opt));
    // Done when the new options are in place and the region is still held, so a woken thread that
    // asks for them can't get the old ones.
    pb::renew(settings->changed);
}

int csModuleMaintenanceModeActive() { return csOptionsMaintenanceMode(Ref(csModuleOptions())); }

// Signalables are added outside the region, because one may act at once and call this module.
static New<PbSignal> updateSignal() {
    pb::Guard guard(settings->region);
    // The reference keeps the signal alive outside the region. If the options change before the
    // caller adds its signalable, it does so to the signal of that change, which wakes it at once.
    // So no change is missed.
    return settings->changed;
}

void csModuleUpdateAddSignalable(PbSignalable* signalable) { pbSignalAddSignalable(Ref(updateSignal()), signalable); }

void csModuleUpdateDelSignalable(PbSignalable* signalable) { pbSignalDelSignalable(Ref(updateSignal()), signalable); }

static void moduleStartup() {
    trace = tr::stream("cs").obj;
    settings = new Settings;
}

static void moduleShutdown() {
    delete std::exchange(settings, nullptr);
    pb::drop(trace);
}

static void optionsStartup() {
    {
        // The inner block leaves the region before csModuleSetOptions enters it. The reporter must
        // be there first, because that function writes an item to it.
        pb::Guard guard(settings->region);
        settings->reporter = csStatusReporterCreate(tr::anchor(trace, TR_ANCHOR_USES));
    }
    // The options are still null here, so this first call never counts as unchanged. The system
    // runs under a new identifier until a configuration brings other options.
    csModuleSetOptions(Ref(csOptionsCreate(Ref(pbIdentifierCreate()))));
}

static void optionsShutdown() {
    // Both are cleared in one stay in the region, so another thread gets either a valid object or
    // null.
    pb::Guard guard(settings->region);
    pb::replace(settings->options, nullptr);
    pb::replace(settings->reporter, nullptr);
}

// The options in the configuration.
static CsModuleBackend* backend;

// Connects the module to its own configuration. The functions ignore the object they are passed,
// since the state is in the settings.
static void backendStartup() {
    auto config = [](PbObj*, int, int) { return csOptionsStore(Ref(csModuleOptions())); };
    auto setConfig = [](PbObj*, PbStore* config) {
        // A store from which no options can be restored changes nothing; the present ones stay.
        if (Ref<CsOptions> opt = csOptionsTryRestore(config)) csModuleSetOptions(opt);
    };
    auto status = [](PbObj*) { return csModuleCsStatus(); };
    backend = csModuleBackendCreate(csModule(), config, setConfig, nullptr, status, nullptr).obj;
}

static void backendShutdown() { pb::drop(backend); }

// The start counts as complete after ten seconds, measured from startupCompleteStartup. Time alone
// decides, not the state of any object.
constexpr int64_t startupMilliseconds = 10'000;
static PbSignal* startupComplete;
static PbTimer* startupTimer;

static void startupCompleteStartup() {
    startupComplete = pbSignalCreate().obj;
    startupTimer = pbTimerCreateWithSignal(startupComplete).obj;
    pbTimerSchedule(startupTimer, startupMilliseconds);
}

static void startupCompleteShutdown() {
    // The timer goes first, since it works on the signal.
    pb::drop(startupTimer);
    pb::drop(startupComplete);
}

int csStartupComplete() { return pbSignalAsserted(startupComplete); }

void csStartupCompleteAddSignalable(PbSignalable* signalable) { pbSignalAddSignalable(startupComplete, signalable); }

void csStartupCompleteDelSignalable(PbSignalable* signalable) { pbSignalDelSignalable(startupComplete, signalable); }

// These are shut down last, when no object of the module is left: a living object may still need them.
static constexpr pb::Step lastingSteps[] = {
    {moduleStartup, moduleShutdown},
    {cs___StatusReporterStartup, cs___StatusReporterShutdown},
    {cs___StatusItemTypeStartup, cs___StatusItemTypeShutdown},
    {cs___ConditionRulesetOperatorStartup, cs___ConditionRulesetOperatorShutdown},
    {cs___ConditionRuleOperatorStartup, cs___ConditionRuleOperatorShutdown},
    {cs___SchedulerIntervalStartup, cs___SchedulerIntervalShutdown},
    {cs___SchedulerScheduleFlagsStartup, cs___SchedulerScheduleFlagsShutdown},
    {cs___WrappedModeStartup, cs___WrappedModeShutdown},
    {cs___UpdateStartup, cs___UpdateShutdown},
    {cs___UpdateObjectStartup, cs___UpdateObjectShutdown},
    {cs___ObjectTableStartup, cs___ObjectTableShutdown},
    {cs___SortTableStartup, cs___SortTableShutdown},
    {cs___ModuleTableStartup, cs___ModuleTableShutdown},
    {cs___UpdateTableStartup, cs___UpdateTableShutdown},
    {cs___ControlTerminateDbStartup, cs___ControlTerminateDbShutdown},
};
// These start after the lasting steps and are shut down before them. Options come before the
// backend, which hands them out, and need the trace and settings that moduleStartup makes.
static constexpr pb::Step steps[] = {
    {optionsStartup, optionsShutdown},
    {cs___ConfigStartup, cs___ConfigShutdown},
    {startupCompleteStartup, startupCompleteShutdown},
    {cs___ConditionCsStartup, cs___ConditionCsShutdown},
    {cs___WrappedCsStartup, cs___WrappedCsShutdown},
    {cs___StubCsStartup, cs___StubCsShutdown},
    {backendStartup, backendShutdown},
    {cs___SchedulerCsStartup, cs___SchedulerCsShutdown},
    {cs___Update20000101Startup, cs___Update20000101Shutdown},
    {cs___Update20240402Startup, cs___Update20240402Shutdown},
};

// The second list is not begun if a step of the first fails.
static int startup() { return pb::startup<lastingSteps>() && pb::startup<steps>(); }

static void halt() {
    // Must come first. The configuration follows the objects that the table has now, so if the
    // table were emptied before this, a last save would write a configuration without objects.
    cs___ConfigHalt();
    cs___ObjectTableHalt();
}

// The two lists are passed as separate shutdowns, so that objects can still be freed between them.
PB_MODULE(cs, "Configuration and Status", "6.0", "pb rfc tr", "marovex db jvm ldap misc usr", startup, halt,
          pb::shutdown<steps>, pb::shutdown<lastingSteps>);
