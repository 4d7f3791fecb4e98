// Reads a string. Its char sources share one position.
#pragma once
#include "pb/io/pb_char_source.h"

extern "C" {
PB_TYPE(PbStringCharSource, pbStringCharSource, pb, PB_STRING_CHAR_SOURCE);
New<PbStringCharSource> pbStringCharSourceCreate(PbString* src);
New<PbCharSource> pbStringCharSourceCharSource(PbStringCharSource* scs);
New<PbString> pbStringCharSourceString(PbStringCharSource* scs);
}
