// Module cs as a whole: its options and its status. Any thread may call.
#pragma once
#include "cs/base/cs_options.h"
#include "pb/object/pb_module.h"

struct CsStatus;
struct PbSignalable;
struct TrStream;

extern "C" {
PbModule* csModule();

// The options start with a random system identifier. Setting the very object that is set already does nothing.
New<CsOptions> csModuleOptions();
void csModuleSetOptions(CsOptions* opt);
int csModuleMaintenanceModeActive();

// One wake-up, the next time other options are set.
void csModuleUpdateAddSignalable(PbSignalable* signalable);
void csModuleUpdateDelSignalable(PbSignalable* signalable);

// Has the boolean item "csMaintenanceModeActive". Null while the module stops.
New<CsStatus> csModuleCsStatus();

New<TrStream> cs___ModuleTrStream();

// Becomes true ten seconds after the module's start, and stays so. A signalable that is added later is woken at once.
int csStartupComplete();
void csStartupCompleteAddSignalable(PbSignalable* signalable);
void csStartupCompleteDelSignalable(PbSignalable* signalable);
}
