// Collects code points in a string. Only one thread at a time may use it and its sinks. A null argument ends the
// process.
#pragma once
#include "pb/io/pb_char_sink.h"

extern "C" {
PB_TYPE(PbStringCharSink, pbStringCharSink, pb, PB_STRING_CHAR_SINK);
New<PbStringCharSink> pbStringCharSinkCreate();

// Each call makes a new sink that appends to the same string. It never fails.
New<PbCharSink> pbStringCharSinkCharSink(PbStringCharSink* scs);

// What has been written so far. Later writes do not change the string that was returned.
New<PbString> pbStringCharSinkString(PbStringCharSink* scs);
}
