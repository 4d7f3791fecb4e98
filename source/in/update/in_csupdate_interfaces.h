// The part of the update to version 13.0 that rewrites the interfaces in the module's stored information.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;

namespace in {
// Takes a whole configuration. An interface that has no store "state" gets one, made of its loose members.
void giveStatesToInterfaces(Ref<PbStore>* configuration);
}  // namespace in
