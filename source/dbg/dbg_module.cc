#include "dbg/dbg.h"

PB_MODULE(dbg, "Debugging", "0.0", "ipc pb trio", "");
