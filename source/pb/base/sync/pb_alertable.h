// An action to take when an alert is set; most often it schedules a process. One alertable may be registered with any
// number of alerts. It acts on the thread that sets the alert, and never twice at the same time.
//
// Releasing the last reference cancels it everywhere. The release waits for an action that is running, and none begins
// afterwards. So an action must not release the last reference to its own alertable, nor make it act again: both
// end the process.
//
// Any thread may call. A null argument aborts the program, except for the argument of a function.
#pragma once
#include "pb/object/pb_object.h"

struct PbAlert;
struct PbBarrier;
struct PbEventQueue;
struct PbProcess;
struct PbSignal;

extern "C" {
PB_TYPE(PbAlertable, pbAlertable, pb, PB_ALERTABLE);

// There is one creator for each kind of action: to schedule a process, unblock a barrier, write an event to a queue,
// assert a signal, set an alert, or call a function. The alertable holds a reference to what it needs for that, except
// to a queue: when that is gone, the action does nothing. A function runs under locks, so keep it short.
New<PbAlertable> pbAlertableCreateWithProcess(PbProcess* process);
New<PbAlertable> pbAlertableCreateWithBarrier(PbBarrier* barrier);
New<PbAlertable> pbAlertableCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event);
New<PbAlertable> pbAlertableCreateWithSignal(PbSignal* signal);
New<PbAlertable> pbAlertableCreateWithAlert(PbAlert* alert);
New<PbAlertable> pbAlertableCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument);

// Takes the action now, as if an alert had been set.
void pb___AlertableAlert(PbAlertable* alertable);

// The inner record, which is what an alert holds. Freeing the alertable halts it: it lets go of its objects, and Alert
// does nothing from then on.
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
