// What is to happen when an alert is set; mostly a process is scheduled. Once the last reference to it is released, it
// does not happen any more, and is not happening: a latch holds the inner record only, which is halted then.
#pragma once
#include "pb/object/pb_object.h"

struct PbAlert;
struct PbBarrier;
struct PbEventQueue;
struct PbProcess;
struct PbSignal;

extern "C" {
PB_TYPE(PbAlertable, pbAlertable, pb, PB_ALERTABLE);
New<PbAlertable> pbAlertableCreateWithProcess(PbProcess* process);
New<PbAlertable> pbAlertableCreateWithBarrier(PbBarrier* barrier);
New<PbAlertable> pbAlertableCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event);
New<PbAlertable> pbAlertableCreateWithSignal(PbSignal* signal);
New<PbAlertable> pbAlertableCreateWithAlert(PbAlert* alert);
New<PbAlertable> pbAlertableCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument);
void pb___AlertableAlert(PbAlertable* alertable);  // acts as if a latch had fired

PB_TYPE(PbAlertableImp, pb___AlertableImp, pb, PB___ALERTABLE_IMP);
New<PbAlertableImp> pb___AlertableImp(PbAlertable* alertable);
New<PbAlertableImp> pb___AlertableImpCreateWithProcess(PbProcess* process);
New<PbAlertableImp> pb___AlertableImpCreateWithBarrier(PbBarrier* barrier);
New<PbAlertableImp> pb___AlertableImpCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event);
New<PbAlertableImp> pb___AlertableImpCreateWithSignal(PbSignal* signal);
New<PbAlertableImp> pb___AlertableImpCreateWithAlert(PbAlert* alert);
New<PbAlertableImp> pb___AlertableImpCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument);
void pb___AlertableImpAlert(PbAlertableImp* imp);
void pb___AlertableImpHalt(PbAlertableImp* imp);
}
