// How many bytes a file system holds, and how many are free, those kept for the superuser included.
#pragma once
#include "pb/io/pb_path.h"

extern "C" {
PB_TYPE(PbStatFilesystem, pbStatFilesystem, pb, PB_STAT_FILESYSTEM);
New<PbStatFilesystem> pbPathStatFilesystem(PbPath* path);
New<PbStatFilesystem> pbStatFilesystemCreate(int64_t size, int64_t availableSize);
New<PbStatFilesystem> pbStatFilesystemCreateFrom(PbStatFilesystem* source);
int64_t pbStatFilesystemSize(PbStatFilesystem* stat);
void pbStatFilesystemSetSize(PbStatFilesystem** stat, int64_t size);
int64_t pbStatFilesystemAvailableSize(PbStatFilesystem* stat);
void pbStatFilesystemSetAvailableSize(PbStatFilesystem** stat, int64_t availableSize);
}
