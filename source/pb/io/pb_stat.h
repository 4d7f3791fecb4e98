// What the file system says about a file: its size and when it was last changed. Either may be absent; then its getter
// returns -1 or null.
//
// A value: any thread may read it, and a function that takes Ref<PbStat>* first copies one that is shared. A null
// argument or a negative size ends the process.
#pragma once
#include "pb/io/pb_path.h"

struct PbTime;

extern "C" {
PB_TYPE(PbStat, pbStat, pb, PB_STAT);

// Asks the system, following symbolic links. Only a regular file has a size. Returns null when there is nothing at the
// path, or it has PB_PATH_FLAG_DIRECTORY and names a file.
New<PbStat> pbPathStat(PbPath* path);

New<PbStat> pbStatCreate();
New<PbStat> pbStatCreateFrom(PbStat* source);
int64_t pbStatSize(PbStat* stat);  // in bytes
int pbStatHasSize(PbStat* stat);
void pbStatSetSize(Ref<PbStat>* stat, int64_t size);
void pbStatDelSize(Ref<PbStat>* stat);
New<PbTime> pbStatModificationTime(PbStat* stat);
int pbStatHasModificationTime(PbStat* stat);
void pbStatSetModificationTime(Ref<PbStat>* stat, PbTime* time);
void pbStatDelModificationTime(Ref<PbStat>* stat);
}
