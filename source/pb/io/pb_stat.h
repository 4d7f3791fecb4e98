// What the file system says of a file: its size and when it was last changed, as far as known.
#pragma once
#include "pb/io/pb_path.h"

struct PbTime;

extern "C" {
PB_TYPE(PbStat, pbStat, pb, PB_STAT);
New<PbStat> pbPathStat(PbPath* path);  // null for what doesn't exist, or is no directory though the path says so
New<PbStat> pbStatCreate();
New<PbStat> pbStatCreateFrom(PbStat* source);
int64_t pbStatSize(PbStat* stat);  // in bytes; -1 when there is none
int pbStatHasSize(PbStat* stat);
void pbStatSetSize(PbStat** stat, int64_t size);
void pbStatDelSize(PbStat** stat);
New<PbTime> pbStatModificationTime(PbStat* stat);
int pbStatHasModificationTime(PbStat* stat);
void pbStatSetModificationTime(PbStat** stat, PbTime* time);
void pbStatDelModificationTime(PbStat** stat);
}
