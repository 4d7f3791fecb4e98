// Module cs as a whole: its options and its status.
#pragma once
#include "cs/base/cs_options.h"
#include "pb/object/pb_module.h"

struct CsStatus;
struct PbSignalable;
struct TrStream;

extern "C" {
PbModule* csModule();
New<CsOptions> csModuleOptions();
void csModuleSetOptions(CsOptions* opt);
int csModuleMaintenanceModeActive();
void csModuleUpdateAddSignalable(PbSignalable* signalable);  // for the next change of the options
void csModuleUpdateDelSignalable(PbSignalable* signalable);
New<CsStatus> csModuleCsStatus();
New<TrStream> cs___ModuleTrStream();

int csStartupComplete();  // ten seconds after the start
void csStartupCompleteAddSignalable(PbSignalable* signalable);
void csStartupCompleteDelSignalable(PbSignalable* signalable);
}
