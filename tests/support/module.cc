// The module that the types of tests belong to.
#include "pb/pb.h"

extern "C" PbModule test___module;
PB_MODULE(test, "Test", "1.0", "pb", "");
