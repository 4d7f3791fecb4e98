// What is to happen when a signal is asserted: a process is scheduled.
#pragma once
#include "pb/exec/pb_process.h"

extern "C" {
PB_TYPE(PbSignalable, pbSignalable, pb, PB_SIGNALABLE);
New<PbSignalable> pbSignalableCreateWithProcess(PbProcess* process);
void pb___SignalableNotify(PbSignalable* signalable);
}
