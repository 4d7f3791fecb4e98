// Prints the objects that still live when a module is unloaded, or when the runtime has ended. The
// PB_RUNTIME_FLAG_SNAPSHOT_* flags say how much is printed. For use inside module pb, on the thread that unloads.
#pragma once
#include "pb/object/pb_module.h"
#include "pb/runtime/pb_runtime_flags.h"

namespace pb {
constexpr int64_t snapshotFlags = PB_RUNTIME_FLAG_SNAPSHOT_SORT | PB_RUNTIME_FLAG_SNAPSHOT_OBJECT |
                                  PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_TOSTRING | PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_LOG;

void printSnapshotHeader();            // the product, its version and its platform
void printSnapshot(PbModule* module);  // the objects of a module that is being unloaded
void printLeaks(int64_t flags);        // the objects of module pb after its shutdown, under the flags that it had
}  // namespace pb
