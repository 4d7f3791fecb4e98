// The process of an object that does its work in its creator's call as far as it can. The process is made only when the
// object has to wait for something. The object's monitor guards it.
#pragma once
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_timer.h"

namespace siptp {
class LazyProcess {
    void (*const func)(PbObj*);
    PbObj* const argument;
    const char* const name;
    Ref<PbProcess> process;
    Ref<PbSignalable> scheduler;
    Ref<PbTimer> timer;

public:
    LazyProcess(void (*func)(PbObj*), PbObj* argument, const char* name) : func(func), argument(argument), name(name) {}

    // Schedules the process when it is signalled. From the first call until the halt, the process holds its argument.
    PbSignalable* signalable() {
        if (!process) {
            process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, func, argument, name);
            scheduler = pbSignalableCreateWithProcess(process);
        }
        return scheduler;
    }

    // Also schedules the process at a time on the clock of pbTimestamp(), in place of any time set before.
    void wakeAt(int64_t timestamp) {
        signalable();
        if (!timer) timer = pbTimerCreateWithProcess(process);
        pbTimerScheduleAt(timer, timestamp);
    }

    void halt() {
        if (process) pbProcessHalt(process);
        timer = nullptr;
    }
};
}  // namespace siptp
