// The command "dbgProcesses": writes the statistics of the running process's cooperative processes to a file.
//     -o, --output-file PATH    needed unless the figures are only to be reset
//     -r, --reset               starts the figures "since reset" anew
//     -a, --all                 each single process, not only their families
//     --store, --json, --csv    the format; the first is the default, and CSV holds only the figures since reset
// Figures are kept only by process domains with the option "maintainStatistics", which the system's own domains take
// from the file pb_process.qjstore in the data directory.
#pragma once

extern "C" {
void dbg___IpcProcessesStartup();
void dbg___IpcProcessesShutdown();
}
