// Module dbg: a look into a running process. It gives module ipc five commands, each with both its sides: the function
// that runs in the process that is asked, and the execute that a command-line client runs to ask it.
//
// An execute waits for the answer, writes output and complaints to its message sink, and returns whether it succeeded.
// A function leaves a malformed request unanswered, which the client sees as an error.
#pragma once
#include "dbg/dbg_ipc_abort.h"
#include "dbg/dbg_ipc_processes.h"
#include "dbg/dbg_ipc_statistics.h"
#include "dbg/dbg_ipc_trace.h"
#include "dbg/dbg_module.h"
#include "dbg/dbg_statistics.h"
#include "dbg/dbg_statistics_module.h"
#include "dbg/dbg_statistics_sort.h"
