// A queue of events, which are objects of any sort. The reader takes events until it gets null, then registers an
// alertable and goes on when that is alerted.
//
// Several threads may use one queue at the same time. A null argument aborts the program.
#pragma once
#include "pb/object/pb_object.h"

struct PbAlertable;
struct PbSignalable;

extern "C" {
PB_TYPE(PbEventQueue, pbEventQueue, pb, PB_EVENT_QUEUE);
New<PbEventQueue> pbEventQueueCreate();

// Appends the event, unless one that is equal to it (pbObjCompare) is waiting already.
void pbEventQueueWriteEvent(PbEventQueue* queue, PbObj* event);

// Takes the oldest event out. Returns null when there is none; it never waits.
New<PbObj> pbEventQueueReadEvent(PbEventQueue* queue);

// Add asks for one wake-up, when an event is waiting; if there is one already, it comes at once. The reader may still
// find the queue empty, and then registers again. Del cancels the wake-up.
void pbEventQueueReadEventAddAlertable(PbEventQueue* queue, PbAlertable* alertable);
void pbEventQueueReadEventDelAlertable(PbEventQueue* queue, PbAlertable* alertable);

// An alertable or signalable whose action writes the event to the queue. It does not keep the queue alive.
New<PbAlertable> pbEventQueueCreateAlertable(PbEventQueue* queue, PbObj* event);
New<PbSignalable> pbEventQueueCreateSignalable(PbEventQueue* queue, PbObj* event);

// The inner record, which is what alertables and signalables hold. Freeing the queue halts it and drops its events.
// After that WriteEvent does nothing, and reading, Add, Del and a second Halt abort the program. So does freeing an
// inner record that was never halted.
PB_TYPE(PbEventQueueImp, pb___EventQueueImp, pb, PB___EVENT_QUEUE_IMP);
New<PbEventQueueImp> pb___EventQueueImp(PbEventQueue* queue);
New<PbEventQueueImp> pb___EventQueueImpCreate();
void pb___EventQueueImpWriteEvent(PbEventQueueImp* imp, PbObj* event);
New<PbObj> pb___EventQueueImpReadEvent(PbEventQueueImp* imp);
void pb___EventQueueImpReadEventAddAlertable(PbEventQueueImp* imp, PbAlertable* alertable);
void pb___EventQueueImpReadEventDelAlertable(PbEventQueueImp* imp, PbAlertable* alertable);
void pb___EventQueueImpHalt(PbEventQueueImp* imp);
}
