// Directories. False or null when the system refuses.
#pragma once
#include "pb/base/value/pb_vector.h"
#include "pb/io/pb_path.h"

extern "C" {
int pbPathDirectoryExists(PbPath* path);
int pbPathDirectoryCreate(PbPath* path);  // only the last level
int pbPathDirectoryRename(PbPath* path, PbPath* newPath);
int pbPathDirectoryDelete(PbPath* path);  // an empty one
int pbPathDirectoryDeleteRecursively(PbPath* path);
New<PbVector> pbPathDirectoryList(PbPath* path, int64_t flags);
}
