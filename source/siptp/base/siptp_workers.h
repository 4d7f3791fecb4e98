// The worker threads of the low-priority domain, by number. A cache line takes long from one core to another, so this
// module chooses on which worker its busy processes run, and sends work to the worker that has its data.
//
// Any thread may call, from the module's start-up to its shutdown.
#pragma once
#include <functional>
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_process_system.h"

namespace siptp {
void startWorkers();
void stopWorkers();

constexpr int64_t noWorker = -1;  // as pb___ProcessSystemThisWorker has it

int64_t nextWorker(int64_t avoided = noWorker);  // each in turn; the avoided one only if there is no other

New<PbProcess> createProcessOn(int64_t worker, void (*func)(PbObj*), PbObj* argument, const char* name);

// Has the worker run the task soon, outside all locks. A task for the caller's own worker runs after the present
// process run, and wakes no thread.
void runOn(int64_t worker, std::function<void()> task);
}  // namespace siptp
