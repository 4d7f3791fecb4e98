// Operations on directories. They block, and return false or null when the path is invalid or the system refuses. The
// path need not have PB_PATH_FLAG_DIRECTORY. Any thread may call. A null path ends the process.
#pragma once
#include "pb/base/value/pb_vector.h"
#include "pb/io/pb_path.h"

extern "C" {
int pbPathDirectoryExists(PbPath* path);

// Creates the last component only, with mode 0711 less the umask. False if it exists already.
int pbPathDirectoryCreate(PbPath* path);
int pbPathDirectoryRename(PbPath* path, PbPath* newPath);
int pbPathDirectoryDelete(PbPath* path);  // only an empty one

// Deletes the directory and all that is in it. It follows no symbolic link, and returns false if the path is one.
int pbPathDirectoryDeleteRecursively(PbPath* path);

// A path for each entry but "." and "..", as the PB_PATH_DIRECTORY_LIST_FLAG_* bits say. Directories have
// PB_PATH_FLAG_DIRECTORY; a symbolic link counts as a file. A subdirectory that can't be read is listed without its
// content.
New<PbVector> pbPathDirectoryList(PbPath* path, int64_t flags);
}
