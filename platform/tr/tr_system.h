// Where traces go: nowhere, or to one open file.
#pragma once

extern "C" {
int trSystemAcceptsMessages();            // whether a trace file is open
int trSystemAcceptsHighVolumeMessages();  // whether it wants every byte: ask before copying a payload

// The file opened last counts, and begins with the state of all streams. Closing another one changes nothing. The
// descriptor stays the caller's, who may close it when tr___SystemClose has returned.
void tr___SystemOpen(int descriptor, int highVolume);
void tr___SystemClose(int descriptor);
}
