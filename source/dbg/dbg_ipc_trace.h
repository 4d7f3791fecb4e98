// The commands "dbgTraceStart" and "dbgTraceStop": the running process writes its trace to a file, or stops doing so.
// A second start replaces the first file. One whose file can't be opened fails, and the running trace goes on.
//     --filename NAME, --version NAME, --flags NAMES    the options of trio_file_options.h
#pragma once

extern "C" {
void dbg___IpcTraceStartup();
void dbg___IpcTraceShutdown();
}
