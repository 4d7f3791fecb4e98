// The command "dbgAbort": ends the running process with an abort report. A closed connection is what its success looks
// like, so the client waits for a second at most and always succeeds.
#pragma once

extern "C" {
void dbg___IpcAbortStartup();
void dbg___IpcAbortShutdown();
}
