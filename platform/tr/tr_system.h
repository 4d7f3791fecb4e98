// Where traces go: nowhere, or to one open file. Any thread may call.
#pragma once

extern "C" {
// Whether a trace file is open. It costs one load, so ask before preparing a line on a busy path.
int trSystemAcceptsMessages();

// Whether that file also wants messages of high volume. Ask before copying a payload.
int trSystemAcceptsHighVolumeMessages();

// Open sends the trace to the descriptor, in place of any earlier one, and first writes the state of all streams. A
// negative descriptor ends the process. What can't be written is lost, and a line says so as soon as one can be
// written. Close does nothing unless the descriptor is the one in use. The descriptor stays the caller's, who may close
// it when tr___SystemClose has returned.
void tr___SystemOpen(int descriptor, int highVolume);
void tr___SystemClose(int descriptor);
}
