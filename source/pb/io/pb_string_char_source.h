// Reads a string as a stream. Only one thread at a time may use it and its sources. A null argument ends the process.
#pragma once
#include "pb/io/pb_char_source.h"

extern "C" {
PB_TYPE(PbStringCharSource, pbStringCharSource, pb, PB_STRING_CHAR_SOURCE);
New<PbStringCharSource> pbStringCharSourceCreate(PbString* src);

// Each call makes a new source, but all share one position. Reading never fails.
New<PbCharSource> pbStringCharSourceCharSource(PbStringCharSource* scs);
New<PbString> pbStringCharSourceString(PbStringCharSource* scs);  // all of it, also what has been read
}
