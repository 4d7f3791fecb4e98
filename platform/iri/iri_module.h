// The descriptor by which the runtime loads module iri.
#pragma once
#include "pb/object/pb_module.h"

extern "C" {
PbModule* iriModule();
}
