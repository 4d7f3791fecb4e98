// An action to take when a signal is asserted; most often it schedules a process. One signalable may be registered with
// any number of signals. It acts on the thread that asserts the signal, and never twice at the same time.
//
// Releasing the last reference cancels it everywhere. The release waits for an action that is running, and none begins
// afterwards. So an action must not release the last reference to its own signalable, nor make it act again: both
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
PB_TYPE(PbSignalable, pbSignalable, pb, PB_SIGNALABLE);

// There is one creator for each kind of action: to schedule a process, unblock a barrier, write an event to a queue,
// assert a signal, set an alert, or call a function. The signalable holds a reference to what it needs for that, except
// to a queue: when that is gone, the action does nothing. A function runs under locks, so keep it short.
New<PbSignalable> pbSignalableCreateWithProcess(PbProcess* process);
New<PbSignalable> pbSignalableCreateWithBarrier(PbBarrier* barrier);
New<PbSignalable> pbSignalableCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event);
New<PbSignalable> pbSignalableCreateWithSignal(PbSignal* signal);
New<PbSignalable> pbSignalableCreateWithAlert(PbAlert* alert);
New<PbSignalable> pbSignalableCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument);

// Takes the action now, as if a signal had been asserted.
void pb___SignalableSignal(PbSignalable* signalable);

// The inner record, which is what a signal holds. Freeing the signalable halts it: it lets go of its objects, and
// Signal does nothing from then on.
PB_TYPE(PbSignalableImp, pb___SignalableImp, pb, PB___SIGNALABLE_IMP);
New<PbSignalableImp> pb___SignalableImp(PbSignalable* signalable);
New<PbSignalableImp> pb___SignalableImpCreateWithProcess(PbProcess* process);
New<PbSignalableImp> pb___SignalableImpCreateWithBarrier(PbBarrier* barrier);
New<PbSignalableImp> pb___SignalableImpCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event);
New<PbSignalableImp> pb___SignalableImpCreateWithSignal(PbSignal* signal);
New<PbSignalableImp> pb___SignalableImpCreateWithAlert(PbAlert* alert);
New<PbSignalableImp> pb___SignalableImpCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument);
void pb___SignalableImpSignal(PbSignalableImp* imp);
void pb___SignalableImpHalt(PbSignalableImp* imp);
}
