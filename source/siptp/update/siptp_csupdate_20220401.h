// Brings the stored options of a component up to date. The module that makes components configurable calls it.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
// Copies "inTlsStackName" to "insStackName", unless that is there.
void siptp___Csupdate20220401TlsStackName(Ref<PbStore>* store);
}
