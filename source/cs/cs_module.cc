// The region guards the options, the update signal and the status reporter, whose monitor is entered inside it.
#include "cs/cs.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/exec/pb_timer.h"
#include "tr/tr.h"

static TrStream* trace;
static PbRegion* region;
static PbSignal* optionsChanged;
static CsStatusReporter* reporter;
static CsOptions* options;

New<TrStream> cs___ModuleTrStream() { return New(pb::retain(trace)); }

// Null when the module stops, while a last condition may still ask.
New<CsStatus> csModuleCsStatus() {
    pb::Guard guard(region);
    return reporter ? csStatusReporterStatus(reporter) : nullptr;
}

New<CsOptions> csModuleOptions() {
    pb::Guard guard(region);
    return New(pb::retain(options));
}

void csModuleSetOptions(CsOptions* opt) {
    PB_CHECK( opt );
    pb::Guard guard(region);
    if (opt == options) return;
    pb::replace(options, opt);
    Ref<PbString> identifier = pbIdentifierString(Ref(csOptionsSystemIdentifier(opt)));
    trStreamSetPropertyCstrString(trace, "csSystemIdentifier", -1, identifier);
    if (Ref<PbString> comment = csOptionsComment(opt)) trStreamSetPropertyCstrString(trace, "csComment", -1, comment);
    csStatusReporterSetItemCstrBool(reporter, "csMaintenanceModeActive", -1, csOptionsMaintenanceMode(opt));
    pb::renew(optionsChanged);
}

int csModuleMaintenanceModeActive() { return csOptionsMaintenanceMode(Ref(csModuleOptions())); }

// Signalables are added outside the region, because one may act at once and call this module.
static New<PbSignal> updateSignal() {
    pb::Guard guard(region);
    return New(pb::retain(optionsChanged));
}

void csModuleUpdateAddSignalable(PbSignalable* signalable) { pbSignalAddSignalable(Ref(updateSignal()), signalable); }

void csModuleUpdateDelSignalable(PbSignalable* signalable) { pbSignalDelSignalable(Ref(updateSignal()), signalable); }

static void moduleStartup() {
    trace = trStreamCreateCstr("cs", -1).obj;
    region = pbRegionCreate().obj;
    optionsChanged = pbSignalCreate().obj;
}

static void moduleShutdown() {
    pb::drop(trace);
    pb::drop(region);
    pb::drop(optionsChanged);
}

static void optionsStartup() {
    reporter = csStatusReporterCreate(Ref(trAnchorCreate(trace, TR_ANCHOR_USES))).obj;
    options = nullptr;
    csModuleSetOptions(Ref(csOptionsCreate(Ref(pbIdentifierCreate()))));
}

static void optionsShutdown() {
    pb::Guard guard(region);
    pb::replace(options, nullptr);
    pb::replace(reporter, nullptr);
}

// The options in the configuration.
static CsModuleBackend* backend;

static void backendStartup() {
    auto config = [](PbObj*, int, int) { return csOptionsStore(Ref(csModuleOptions())); };
    auto setConfig = [](PbObj*, PbStore* config) {
        if (Ref<CsOptions> opt = csOptionsTryRestore(config)) csModuleSetOptions(opt);
    };
    auto status = [](PbObj*) { return csModuleCsStatus(); };
    backend = csModuleBackendCreate(csModule(), config, setConfig, nullptr, status, nullptr).obj;
}

static void backendShutdown() { pb::drop(backend); }

constexpr int64_t startupMilliseconds = 10'000;
static PbSignal* startupComplete;
static PbTimer* startupTimer;

static void startupCompleteStartup() {
    startupComplete = pbSignalCreate().obj;
    startupTimer = pbTimerCreateWithSignal(startupComplete).obj;
    pbTimerSchedule(startupTimer, startupMilliseconds);
}

static void startupCompleteShutdown() {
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

static int startup() { return pb::startup<lastingSteps>() && pb::startup<steps>(); }

PB_MODULE(cs, "Configuration and Status", "6.0", "pb rfc tr", "marovex db jvm ldap misc usr", startup,
          cs___ObjectTableHalt, pb::shutdown<steps>, pb::shutdown<lastingSteps>);
