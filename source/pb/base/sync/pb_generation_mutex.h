// Admits a generation only while neither it nor an ancestor of it is registered.
#pragma once
#include "pb/base/sync/pb_generation.h"

extern "C" {
PB_TYPE(PbGenerationMutex, pbGenerationMutex, pb, PB_GENERATION_MUTEX);
New<PbGenerationMutex> pbGenerationMutexCreate();
int pbGenerationMutexTryRegister(PbGenerationMutex* mutex, PbGeneration* generation);
void pbGenerationMutexUnregister(PbGenerationMutex* mutex, PbGeneration* generation);
}
