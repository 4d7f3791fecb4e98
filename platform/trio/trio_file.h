// An open trace file: whatever the system traces goes there until the object is freed. Of several open files only the
// latest gets the trace, and when that ends, the one before goes on with the state of all streams. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct TrAnchor;
struct TrioFileOptions;

extern "C" {
PB_TYPE(TrioFile, trioFile, trio, TRIO_FILE);

// Appends to the file, or creates it for its owner only, and begins with the state of all streams. Returns null if it
// can't be opened or written, and errno tells why. The name may be that of a pipe: lines that a slow reader does not
// take are lost. The process ignores SIGPIPE and SIGXFSZ from then on.
New<TrioFile> trioFileCreate(TrioFileOptions* opt, TrAnchor* optionalAnchor);
}
