// The command "dbgStatistics": prints the running process's living objects as a table, by module and by sort. All
// figures are 0 unless that process was started with PB_RUNTIME_FLAG_OBJECT_DATABASE.
#pragma once

extern "C" {
void dbg___IpcStatisticsStartup();
void dbg___IpcStatisticsShutdown();
}
