#include "pb/runtime/pb_runtime_flags.h"

int64_t pbRuntimeFlagsNormalize(int64_t flags) {
    if (flags & PB_RUNTIME_FLAG_MINIMAL) return PB_RUNTIME_FLAG_MINIMAL;
    constexpr int64_t ofDatabase =
        PB_RUNTIME_FLAG_OBJECT_ORIGIN | PB_RUNTIME_FLAG_SNAPSHOT_SORT | PB_RUNTIME_FLAG_SNAPSHOT_OBJECT;
    constexpr int64_t ofObjects = PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_TOSTRING | PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_LOG;
    flags &= 2 * PB_RUNTIME_FLAG_NO_MODULE_EXTENSIONS - 1;
    if (!(flags & PB_RUNTIME_FLAG_OBJECT_DATABASE)) flags &= ~ofDatabase;
    if (!(flags & PB_RUNTIME_FLAG_SNAPSHOT_OBJECT)) flags &= ~ofObjects;
    if (!(flags & PB_RUNTIME_FLAG_MODULE_DEBUG)) flags &= ~PB_RUNTIME_FLAG_MODULE_DEPENDENCY_DEBUG;
    return flags;
}
