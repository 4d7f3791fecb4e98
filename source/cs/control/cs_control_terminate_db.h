// The living terminate controls, by identifier. Any thread may call.
#pragma once
#include "cs/control/cs_control_terminate.h"

extern "C" {
// Returns false if no living control has this identifier.
int cs___ControlTerminateDbTerminateSetDesired(PbIdentifier* identifier);

// The control behind the handle. The table holds it from Create until Halt, which freeing the handle calls.
PB_TYPE(CsControlTerminateImp, cs___ControlTerminateImp, cs, CS___CONTROL_TERMINATE_IMP);
New<CsControlTerminateImp> cs___ControlTerminateImpCreate(TrAnchor* optionalAnchor);
void cs___ControlTerminateImpHalt(CsControlTerminateImp* imp);
void cs___ControlTerminateImpTraceCompleteAnchor(CsControlTerminateImp* imp, TrAnchor* anchor);
int cs___ControlTerminateImpDesired(CsControlTerminateImp* imp);
void cs___ControlTerminateImpDesiredAddSignalable(CsControlTerminateImp* imp, PbSignalable* signalable);
void cs___ControlTerminateImpDesiredDelSignalable(CsControlTerminateImp* imp, PbSignalable* signalable);
void cs___ControlTerminateImpSetDesired(CsControlTerminateImp* imp);

void cs___ControlTerminateDbStartup();
void cs___ControlTerminateDbShutdown();

// Register replaces an entry with the same identifier. Unregister ignores an unknown one.
void cs___ControlTerminateDbRegister(PbIdentifier* identifier, CsControlTerminateImp* terminateImp);
void cs___ControlTerminateDbUnregister(PbIdentifier* identifier);
}
