// Collects what is written to its char sinks in a string.
#pragma once
#include "pb/io/pb_char_sink.h"

extern "C" {
PB_TYPE(PbStringCharSink, pbStringCharSink, pb, PB_STRING_CHAR_SINK);
New<PbStringCharSink> pbStringCharSinkCreate();
New<PbCharSink> pbStringCharSinkCharSink(PbStringCharSink* scs);
New<PbString> pbStringCharSinkString(PbStringCharSink* scs);  // what has come so far
}
