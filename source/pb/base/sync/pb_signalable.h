// What is to happen when a signal is asserted; mostly a process is scheduled. Once the last reference to it is
// released, it does not happen any more, and is not happening: a latch holds the inner record only, which is halted
// then.
#pragma once
#include "pb/object/pb_object.h"

struct PbAlert;
struct PbBarrier;
struct PbEventQueue;
struct PbProcess;
struct PbSignal;

extern "C" {
PB_TYPE(PbSignalable, pbSignalable, pb, PB_SIGNALABLE);
New<PbSignalable> pbSignalableCreateWithProcess(PbProcess* process);
New<PbSignalable> pbSignalableCreateWithBarrier(PbBarrier* barrier);
New<PbSignalable> pbSignalableCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event);
New<PbSignalable> pbSignalableCreateWithSignal(PbSignal* signal);
New<PbSignalable> pbSignalableCreateWithAlert(PbAlert* alert);
New<PbSignalable> pbSignalableCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument);
void pb___SignalableSignal(PbSignalable* signalable);  // acts as if a latch had fired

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
