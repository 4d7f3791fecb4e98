// Acts once when its time has come, from the one timer thread. Scheduling it again replaces the time. Cancelling or
// releasing a timer does not wait for an action that has begun, and one that is due at that moment may still happen.
#pragma once
#include "pb/object/pb_object.h"

struct PbTime;
struct PbAlert;
struct PbBarrier;
struct PbEventQueue;
struct PbProcess;
struct PbSignal;

extern "C" {
PB_TYPE(PbTimer, pbTimer, pb, PB_TIMER);
New<PbTimer> pbTimerCreateWithProcess(PbProcess* process);
New<PbTimer> pbTimerCreateWithBarrier(PbBarrier* barrier);
New<PbTimer> pbTimerCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event);
New<PbTimer> pbTimerCreateWithSignal(PbSignal* signal);
New<PbTimer> pbTimerCreateWithAlert(PbAlert* alert);
New<PbTimer> pbTimerCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument);
void pbTimerSchedule(PbTimer* timer, int64_t milliseconds);
void pbTimerScheduleAt(PbTimer* timer, int64_t timestamp);
void pbTimerScheduleAtTime(PbTimer* timer, PbTime* at);
void pbTimerScheduleInfinite(PbTimer* timer);  // pending, but never due
void pbTimerUnschedule(PbTimer* timer);
int pbTimerScheduled(PbTimer* timer);                  // whether it is pending; false before it acts
void pb___TimerSetLinger(PbTimer* timer, int linger);  // releasing it does not cancel it
void pb___TimerStartup();
void pb___TimerShutdown();

int64_t pbTimestamp();                          // monotonic milliseconds; in a process run, those of its beginning
int64_t pbTimestampDiff(int64_t a, int64_t b);  // how much later a is; 0 when it is not
}
