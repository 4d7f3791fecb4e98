// An event that happens once. Whoever registers is notified when it does, or at once when it has.
#pragma once
#include "pb/base/pb_signalable.h"

extern "C" {
PB_TYPE(PbSignal, pbSignal, pb, PB_SIGNAL);
New<PbSignal> pbSignalCreate();
void pbSignalAssert(PbSignal* signal);
int pbSignalAsserted(PbSignal* signal);
void pbSignalAddSignalable(PbSignal* signal, PbSignalable* signalable);
}
