// Module dbg: a look into a running process.
#pragma once
#include "dbg/dbg_module.h"
