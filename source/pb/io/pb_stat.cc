/*
 * Holds a file's size and modification time as optional fields of a value object, and leaves
 * asking the system to the platform layer.
 */
#include "pb/io/pb_stat.h"
#include "pb/io/pb_io_platform.h"
#include "pb/object/pb_record.h"

struct PbStat : pb::Object<PbStat, pb___sort_PB_STAT> {
    // Stands for an absent size, which the condition size >= 0 below tells from a real one; an
    // empty file has 0.
    int64_t size = -1;
    Ref<PbTime> modificationTime;
};

PB_DEFINE_TYPE(PbStat, pbStat, pb, PB_STAT);

New<PbStat> pbPathStat(PbPath* path) { return pb___IoPlatformStat(path); }

New<PbStat> pbStatCreate() { return pb::make<PbStat>(); }

New<PbStat> pbStatCreateFrom(PbStat* source) {
    PB_CHECK( source );
    return pb::make<PbStat>(*source);
}

PB_OPTIONAL(pbStat, stat, Size, size, size, size >= 0);
PB_OPTIONAL(pbStat, stat, ModificationTime, modificationTime, time, time);
