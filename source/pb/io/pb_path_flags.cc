/*
 * Clears meaningless bits from two sets of flags, and defines both sets through PB_DEFINE_FLAGS.
 */
#include "pb/io/pb_path_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(pb, PathFlags, PB_NAME(PB_PATH_FLAG_DIRECTORY), PB_NAME(PB_PATH_FLAG_CWD), PB_NAME(PB_PATH_FLAG_FSROOT),
                PB_NAME(PB_PATH_FLAG_WINDOWS_VOLUME), PB_NAME(PB_PATH_FLAG_WINDOWS_UNC));

int64_t pbPathFlagsNormalize(int64_t flags) {
    // Comes before the other rules: 21, which is UNC, FSROOT and DIRECTORY, becomes 17.
    if (flags & PB_PATH_FLAG_WINDOWS_UNC) return flags & (PB_PATH_FLAG_WINDOWS_UNC | PB_PATH_FLAG_DIRECTORY);
    if (flags & PB_PATH_FLAG_FSROOT) flags &= ~PB_PATH_FLAG_CWD;
    // Twice the highest flag less one sets every bit up to it, here 31. If a higher flag is added,
    // it must be the one named here.
    constexpr int64_t all = 2 * PB_PATH_FLAG_WINDOWS_UNC - 1;
    return flags & all;
}

PB_DEFINE_FLAGS(pb, PathDirectoryListFlags, PB_NAME(PB_PATH_DIRECTORY_LIST_FLAG_RECURSIVE),
                PB_NAME(PB_PATH_DIRECTORY_LIST_FLAG_RELATIVE), PB_NAME(PB_PATH_DIRECTORY_LIST_FLAG_EXCLUDE_FILES),
                PB_NAME(PB_PATH_DIRECTORY_LIST_FLAG_EXCLUDE_DIRECTORIES), PB_NAME(PB_PATH_DIRECTORY_LIST_FLAG_SORT));

int64_t pbPathDirectoryListFlagsNormalize(int64_t flags) {
    constexpr int64_t all = 2 * PB_PATH_DIRECTORY_LIST_FLAG_SORT - 1;
    return flags & all;
}
