// Reports of what still lives when a module is unloaded, and when the runtime has ended.
#pragma once
#include "pb/object/pb_module.h"
#include "pb/runtime/pb_runtime_flags.h"

namespace pb {
constexpr int64_t snapshotFlags = PB_RUNTIME_FLAG_SNAPSHOT_SORT | PB_RUNTIME_FLAG_SNAPSHOT_OBJECT |
                                  PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_TOSTRING | PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_LOG;
void printSnapshotHeader();
void printSnapshot(PbModule* module);
void printLeaks(int64_t flags);  // of module pb, which has been shut down
}  // namespace pb
