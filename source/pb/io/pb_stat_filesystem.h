// The size of a file system and how much of it is free, in bytes. What is reserved for the superuser counts as free.
//
// A value: any thread may read it, and a setter first copies one that is shared. A null argument or a negative size
// ends the process.
#pragma once
#include "pb/io/pb_path.h"

extern "C" {
PB_TYPE(PbStatFilesystem, pbStatFilesystem, pb, PB_STAT_FILESYSTEM);

// Asks about the file system that the path lies in. Returns null when the system refuses, as for a path that does not
// exist.
New<PbStatFilesystem> pbPathStatFilesystem(PbPath* path);

New<PbStatFilesystem> pbStatFilesystemCreate(int64_t size, int64_t availableSize);
New<PbStatFilesystem> pbStatFilesystemCreateFrom(PbStatFilesystem* source);
int64_t pbStatFilesystemSize(PbStatFilesystem* stat);
void pbStatFilesystemSetSize(Ref<PbStatFilesystem>* stat, int64_t size);
int64_t pbStatFilesystemAvailableSize(PbStatFilesystem* stat);
void pbStatFilesystemSetAvailableSize(Ref<PbStatFilesystem>* stat, int64_t availableSize);
}
