#include "isdn/isdn.h"

PB_MODULE(isdn, "ISDN Cause Values", "0.0", "pb", "");
