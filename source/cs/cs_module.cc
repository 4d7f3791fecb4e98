// The region guards the options, the update signal and the status reporter, whose monitor is entered inside it.
#include "cs/cs.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/exec/pb_timer.h"
#include "tr/tr.h"

static TrStream* cs___ModuleTrs;
static PbRegion* cs___ModuleRegion;
static PbSignal* cs___ModuleUpdateSignal;
static CsStatusReporter* cs___ModuleStatusReporter;
static CsOptions* cs___ModuleOptions;

New<TrStream> cs___ModuleTrStream() { return New(pb::retain(cs___ModuleTrs)); }

// Null when the module stops, while a last condition may still ask.
New<CsStatus> csModuleCsStatus() {
    pb::Guard guard(cs___ModuleRegion);
    return cs___ModuleStatusReporter ? csStatusReporterStatus(cs___ModuleStatusReporter) : nullptr;
}

New<CsOptions> csModuleOptions() {
    pb::Guard guard(cs___ModuleRegion);
    return New(pb::retain(cs___ModuleOptions));
}

void csModuleSetOptions(CsOptions* opt) {
    PB_CHECK( opt );
    pb::Guard guard(cs___ModuleRegion);
    if (opt == cs___ModuleOptions) return;
    pb::replace(cs___ModuleOptions, opt);
    Ref<PbString> identifier = pbIdentifierString(Ref(csOptionsSystemIdentifier(opt)));
    trStreamSetPropertyCstrString(cs___ModuleTrs, "csSystemIdentifier", -1, identifier);
    if (Ref<PbString> comment = csOptionsComment(opt))
        trStreamSetPropertyCstrString(cs___ModuleTrs, "csComment", -1, comment);
    csStatusReporterSetItemCstrBool(cs___ModuleStatusReporter, "csMaintenanceModeActive", -1,
                                    csOptionsMaintenanceMode(opt));
    pb::renew(cs___ModuleUpdateSignal);
}

int csModuleMaintenanceModeActive() { return csOptionsMaintenanceMode(Ref(csModuleOptions())); }

// Whoever registers does so outside the region, which a function that a signal calls may enter.
static New<PbSignal> updateSignal() {
    pb::Guard guard(cs___ModuleRegion);
    return New(pb::retain(cs___ModuleUpdateSignal));
}

void csModuleUpdateAddSignalable(PbSignalable* signalable) { pbSignalAddSignalable(Ref(updateSignal()), signalable); }

void csModuleUpdateDelSignalable(PbSignalable* signalable) { pbSignalDelSignalable(Ref(updateSignal()), signalable); }

static void moduleStartup() {
    cs___ModuleTrs = trStreamCreateCstr("cs", -1).obj;
    cs___ModuleRegion = pbRegionCreate().obj;
    cs___ModuleUpdateSignal = pbSignalCreate().obj;
}

static void moduleShutdown() {
    pb::drop(cs___ModuleTrs);
    pb::drop(cs___ModuleRegion);
    pb::drop(cs___ModuleUpdateSignal);
}

static void optionsStartup() {
    cs___ModuleStatusReporter = csStatusReporterCreate(Ref(trAnchorCreate(cs___ModuleTrs, TR_ANCHOR_USES))).obj;
    cs___ModuleOptions = nullptr;
    csModuleSetOptions(Ref(csOptionsCreate(Ref(pbIdentifierCreate()))));
}

static void optionsShutdown() {
    pb::Guard guard(cs___ModuleRegion);
    pb::replace(cs___ModuleOptions, nullptr);
    pb::replace(cs___ModuleStatusReporter, nullptr);
}

// The options in the configuration.
static CsModuleBackend* cs___ModuleBackend;

static void backendStartup() {
    auto config = [](PbObj*, int, int) { return csOptionsStore(Ref(csModuleOptions())); };
    auto setConfig = [](PbObj*, PbStore* config) {
        if (Ref<CsOptions> opt = csOptionsTryRestore(config)) csModuleSetOptions(opt);
    };
    auto status = [](PbObj*) { return csModuleCsStatus(); };
    cs___ModuleBackend = csModuleBackendCreate(csModule(), config, setConfig, nullptr, status, nullptr).obj;
}

static void backendShutdown() { pb::drop(cs___ModuleBackend); }

static PbSignal* cs___StartupCompleteSignal;
static PbTimer* cs___StartupCompleteTimer;

static void startupCompleteStartup() {
    cs___StartupCompleteSignal = pbSignalCreate().obj;
    cs___StartupCompleteTimer = pbTimerCreateWithSignal(cs___StartupCompleteSignal).obj;
    pbTimerSchedule(cs___StartupCompleteTimer, 10000);
}

static void startupCompleteShutdown() {
    pb::drop(cs___StartupCompleteTimer);
    pb::drop(cs___StartupCompleteSignal);
}

int csStartupComplete() { return pbSignalAsserted(cs___StartupCompleteSignal); }

void csStartupCompleteAddSignalable(PbSignalable* signalable) {
    pbSignalAddSignalable(cs___StartupCompleteSignal, signalable);
}

void csStartupCompleteDelSignalable(PbSignalable* signalable) {
    pbSignalDelSignalable(cs___StartupCompleteSignal, signalable);
}

// What living objects may still call is there until none is left.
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
