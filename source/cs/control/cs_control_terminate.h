// Lets others ask a component to end, also by the identifier that its trace shows. The component waits for the wish and
// ends itself.
#pragma once
#include "pb/object/pb_object.h"

struct PbIdentifier;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(CsControlTerminate, csControlTerminate, cs, CS_CONTROL_TERMINATE);
New<CsControlTerminate> csControlTerminateCreate(TrAnchor* optionalAnchor);
void csControlTerminateTraceCompleteAnchor(CsControlTerminate* term, TrAnchor* anchor);
int csControlTerminateDesired(CsControlTerminate* term);
void csControlTerminateDesiredAddSignalable(CsControlTerminate* term, PbSignalable* signalable);
void csControlTerminateDesiredDelSignalable(CsControlTerminate* term, PbSignalable* signalable);
void csControlTerminateSetDesired(CsControlTerminate* term);  // for good
}
