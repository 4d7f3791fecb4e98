// What runs when nothing is configured yet: SIP on 127.0.0.1 over all five transports, with a certificate of its own.
#pragma once
#include "pb/pb.h"

// The "objects" of a configuration. Each call makes a new key.
New<PbStore> firstObjects();
