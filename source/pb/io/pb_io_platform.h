// The system calls behind pb_path_file.h, pb_path_directory.h and pb_stat.h, which modules use instead. They return
// false or null when the path is not valid on this platform, or the system refuses. Any thread may call.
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

// As pbPathFileWriteBuffer and its kin (pb_path_file.h). With mode -1 an old file keeps its mode, and a new one gets
// what is usual. After a failure, errno tells the reason.
int pb___IoPlatformFileReplace(PbPath* path, PbBuffer* buf, int64_t mode);
int pb___IoPlatformFileReplaceUnchanged(PbPath* path, PbBuffer* optionalOld, PbBuffer* buf, int64_t mode);

int pb___IoPlatformDirectoryExists(PbPath* path);
int pb___IoPlatformDirectoryCreate(PbPath* path);
int pb___IoPlatformDirectoryRename(PbPath* path, PbPath* newPath);
int pb___IoPlatformDirectoryDelete(PbPath* path);
int pb___IoPlatformDirectoryDeleteRecursively(PbPath* path);  // follows no link

// Lists one level. The flags must have RELATIVE, and neither RECURSIVE nor SORT; otherwise the process ends.
New<PbVector> pb___IoPlatformDirectoryList(PbPath* path, int64_t flags);

New<PbStat> pb___IoPlatformStat(PbPath* path);
New<PbStatFilesystem> pb___IoPlatformStatFilesystem(PbPath* path);
}
