// What the header and the store header both need to describe a sort. For use inside module pb; any thread may call.
#pragma once
#include "pb/object/pb_module.h"
#include "pb/object/pb_module_version.h"
#include "pb/object/pb_sort.h"

namespace pb {
// Null for a sort that belongs to no module.
inline New<PbModuleVersion> moduleVersionOf(PbSort* sort) {
    if (!pbSortHasModule(sort)) return nullptr;
    return pbModuleVersion(pbSortModule(sort));
}
}  // namespace pb
