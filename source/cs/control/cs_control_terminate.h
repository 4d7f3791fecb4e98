// Lets others ask a component to end. The component keeps the control, waits until termination is desired, and then
// ends itself. Each control has a random identifier, which its trace shows and by which it can be found
// (cs_control_terminate_db.h). Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct PbIdentifier;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(CsControlTerminate, csControlTerminate, cs, CS_CONTROL_TERMINATE);
New<CsControlTerminate> csControlTerminateCreate(TrAnchor* optionalAnchor);
void csControlTerminateTraceCompleteAnchor(CsControlTerminate* term, TrAnchor* anchor);

// Once termination is desired it stays so. A signalable is woken once: then, or at once if it is added later.
int csControlTerminateDesired(CsControlTerminate* term);
void csControlTerminateDesiredAddSignalable(CsControlTerminate* term, PbSignalable* signalable);
void csControlTerminateDesiredDelSignalable(CsControlTerminate* term, PbSignalable* signalable);
void csControlTerminateSetDesired(CsControlTerminate* term);
}
