// The system's own calls, on paths. False or null when the path has no text here or the system refuses.
#pragma once
#include "pb/base/value/pb_vector.h"
#include "pb/io/pb_byte_sink.h"
#include "pb/io/pb_byte_source.h"
#include "pb/io/pb_path.h"
#include "pb/io/pb_stat.h"
#include "pb/io/pb_stat_filesystem.h"

extern "C" {
int pb___IoPlatformFileExists(PbPath* path);
New<PbByteSource> pb___IoPlatformFileOpenByteSource(PbPath* path);
New<PbByteSink> pb___IoPlatformFileOpenByteSink(PbPath* path);
int pb___IoPlatformFileRename(PbPath* path, PbPath* newPath);
int pb___IoPlatformFileDelete(PbPath* path);
// Gives a file new content: as a whole where the system allows it, otherwise in place. Mode -1 is that of the file
// before, or the usual one.
int pb___IoPlatformFileReplace(PbPath* path, PbBuffer* buf, int64_t mode);
int pb___IoPlatformDirectoryExists(PbPath* path);
int pb___IoPlatformDirectoryCreate(PbPath* path);
int pb___IoPlatformDirectoryRename(PbPath* path, PbPath* newPath);
int pb___IoPlatformDirectoryDelete(PbPath* path);
int pb___IoPlatformDirectoryDeleteRecursively(PbPath* path);              // follows no link
New<PbVector> pb___IoPlatformDirectoryList(PbPath* path, int64_t flags);  // one level, with relative paths
New<PbStat> pb___IoPlatformStat(PbPath* path);
New<PbStatFilesystem> pb___IoPlatformStatFilesystem(PbPath* path);
}
