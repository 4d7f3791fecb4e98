// A timer takes an action once, when its time has come; most often it schedules a process. It may be scheduled again
// and again. The actions of all timers run on one thread, so a function must be short.
//
// Releasing the last reference cancels a timer. Neither that nor pbTimerUnschedule waits for an action that has begun,
// so a timer that is due at that moment may still act. All timers must have been released when the runtime shuts down.
//
// Several threads may use one timer at the same time, and so may its own action. A null argument aborts the program,
// except for the argument of a function.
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

// There is one creator for each kind of action: to schedule a process, unblock a barrier, write an event to a queue,
// assert a signal, set an alert, or call a function. The timer holds a reference to what it needs for that. A new timer
// is not scheduled.
New<PbTimer> pbTimerCreateWithProcess(PbProcess* process);
New<PbTimer> pbTimerCreateWithBarrier(PbBarrier* barrier);
New<PbTimer> pbTimerCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event);
New<PbTimer> pbTimerCreateWithSignal(PbSignal* signal);
New<PbTimer> pbTimerCreateWithAlert(PbAlert* alert);
New<PbTimer> pbTimerCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument);

// Makes the timer act so many milliseconds after pbTimestamp(). Like the three functions below, it replaces any time
// set before. A negative delay aborts the program. The delay PB_INT_MAX - 18193 stands for a random one of 20 to 60
// minutes.
void pbTimerSchedule(PbTimer* timer, int64_t milliseconds);

// Makes the timer act at a time on the monotonic clock of pbTimestamp(), in milliseconds. A time in the past is due at
// once. A negative timestamp or PB_INT_MAX aborts the program.
void pbTimerScheduleAt(PbTimer* timer, int64_t timestamp);

// Makes the timer act at a calendar time; one in the past is due at once. The system's clock is read every ten seconds,
// and every second when the time is near, so the timer follows changes of that clock and may be a second late.
void pbTimerScheduleAtTime(PbTimer* timer, PbTime* at);

// Makes the timer count as scheduled, but it never acts.
void pbTimerScheduleInfinite(PbTimer* timer);

void pbTimerUnschedule(PbTimer* timer);

// True from scheduling until the timer is unscheduled or due. It is false already when the action runs, so a process
// can tell by it that its timer has expired.
int pbTimerScheduled(PbTimer* timer);

// A timer that lingers is not cancelled by its release: it lives on until its time has come.
void pb___TimerSetLinger(PbTimer* timer, int linger);

void pb___TimerStartup();
void pb___TimerShutdown();

// Milliseconds on the monotonic clock. During a run of a process this stands still at the time when the run began.
int64_t pbTimestamp();

// a - b, or 0 if that would be negative.
int64_t pbTimestampDiff(int64_t a, int64_t b);
}
