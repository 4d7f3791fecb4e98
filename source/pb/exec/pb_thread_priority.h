// How urgent a thread is. It has an effect only where the program may use real-time scheduling. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_THREAD_PRIORITY_IDLE,
    PB_THREAD_PRIORITY_LOWEST,
    PB_THREAD_PRIORITY_LOW,
    PB_THREAD_PRIORITY_NORMAL,
    PB_THREAD_PRIORITY_HIGH,
    PB_THREAD_PRIORITY_HIGHEST,
    PB_THREAD_PRIORITY_CRITICAL,
};

constexpr bool PB_THREAD_PRIORITY_OK(int64_t prio) { return prio >= 0 && prio <= PB_THREAD_PRIORITY_CRITICAL; }

extern "C" {
int64_t pbThreadPriorityFromString(PbString* pbs);     // -1 for an unknown name
New<PbString> pbThreadPriorityToString(int64_t prio);  // an invalid one aborts the program
void pb___ThreadPriorityStartup();
void pb___ThreadPriorityShutdown();
}
