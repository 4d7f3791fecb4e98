// Events that wait to be read, each once however often it is written. An alertable can be told that there are some; it
// may still find none, and then registers again. Targets that write into a queue do not keep it alive.
#pragma once
#include "pb/object/pb_object.h"

struct PbAlertable;
struct PbSignalable;

extern "C" {
PB_TYPE(PbEventQueue, pbEventQueue, pb, PB_EVENT_QUEUE);
New<PbEventQueue> pbEventQueueCreate();
void pbEventQueueWriteEvent(PbEventQueue* queue, PbObj* event);
New<PbObj> pbEventQueueReadEvent(PbEventQueue* queue);  // the oldest one, or null
void pbEventQueueReadEventAddAlertable(PbEventQueue* queue, PbAlertable* alertable);
void pbEventQueueReadEventDelAlertable(PbEventQueue* queue, PbAlertable* alertable);
New<PbAlertable> pbEventQueueCreateAlertable(PbEventQueue* queue, PbObj* event);
New<PbSignalable> pbEventQueueCreateSignalable(PbEventQueue* queue, PbObj* event);

PB_TYPE(PbEventQueueImp, pb___EventQueueImp, pb, PB___EVENT_QUEUE_IMP);
New<PbEventQueueImp> pb___EventQueueImp(PbEventQueue* queue);
New<PbEventQueueImp> pb___EventQueueImpCreate();
void pb___EventQueueImpWriteEvent(PbEventQueueImp* imp, PbObj* event);
New<PbObj> pb___EventQueueImpReadEvent(PbEventQueueImp* imp);
void pb___EventQueueImpReadEventAddAlertable(PbEventQueueImp* imp, PbAlertable* alertable);
void pb___EventQueueImpReadEventDelAlertable(PbEventQueueImp* imp, PbAlertable* alertable);
void pb___EventQueueImpHalt(PbEventQueueImp* imp);
}
