// Installs and removes the host's print function, which may be null. Only pbRuntimeStartup and pbRuntimeShutdown call
// these, as their first and last step.
#pragma once
#include "pb/runtime/pb_runtime.h"

namespace pb {
void startPrinting(PbRuntimePrintFunc printFunc);
void stopPrinting();
}  // namespace pb
