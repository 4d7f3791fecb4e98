/*
 * Holds two byte counts in a value object, which comes from the platform layer, from two given
 * numbers or as a copy of another. Negative numbers are refused on creation and by the condition
 * given to each field.
 */
#include "pb/io/pb_stat_filesystem.h"
#include "pb/io/pb_io_platform.h"
#include "pb/object/pb_record.h"

struct PbStatFilesystem : pb::Object<PbStatFilesystem, pb___sort_PB_STAT_FILESYSTEM> {
    int64_t size;
    int64_t availableSize;

    // There is no default: both figures must be given, so the getters need no mark for an absent
    // one.
    PbStatFilesystem(int64_t size, int64_t availableSize) : size(size), availableSize(availableSize) {}
};

PB_DEFINE_TYPE(PbStatFilesystem, pbStatFilesystem, pb, PB_STAT_FILESYSTEM);

New<PbStatFilesystem> pbPathStatFilesystem(PbPath* path) { return pb___IoPlatformStatFilesystem(path); }

New<PbStatFilesystem> pbStatFilesystemCreate(int64_t size, int64_t availableSize) {
    PB_CHECK( size >= 0 );
    PB_CHECK( availableSize >= 0 );
    return pb::make<PbStatFilesystem>(size, availableSize);
}

New<PbStatFilesystem> pbStatFilesystemCreateFrom(PbStatFilesystem* source) {
    PB_CHECK( source );
    return pb::make<PbStatFilesystem>(*source);
}

PB_FIELD(pbStatFilesystem, stat, Size, size, size, size >= 0);
PB_FIELD(pbStatFilesystem, stat, AvailableSize, availableSize, availableSize, availableSize >= 0);
