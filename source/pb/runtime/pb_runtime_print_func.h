// The host's print function lives from the runtime's start-up to the end of its shutdown.
#pragma once
#include "pb/runtime/pb_runtime.h"

namespace pb {
void startPrinting(PbRuntimePrintFunc printFunc);
void stopPrinting();
}  // namespace pb
