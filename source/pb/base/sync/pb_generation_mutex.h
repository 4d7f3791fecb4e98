// A set of generations that admits a newcomer only while neither it nor an ancestor of it is in the set. Descendants
// that are in the set do not stand in the way. Nobody ever waits for admission.
//
// Several threads may use one mutex at the same time. A null argument aborts the program.
#pragma once
#include "pb/base/sync/pb_generation.h"

extern "C" {
PB_TYPE(PbGenerationMutex, pbGenerationMutex, pb, PB_GENERATION_MUTEX);
New<PbGenerationMutex> pbGenerationMutexCreate();

// Returns false if the generation is refused. Otherwise the mutex holds it until it is unregistered.
int pbGenerationMutexTryRegister(PbGenerationMutex* mutex, PbGeneration* generation);

// Does nothing if the generation is not registered.
void pbGenerationMutexUnregister(PbGenerationMutex* mutex, PbGeneration* generation);
}
