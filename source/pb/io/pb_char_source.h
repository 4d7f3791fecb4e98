// A stream to read code points from. It ends with the first read that delivers less than was asked for, or that fails.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
PB_TYPE(PbCharSource, pbCharSource, pb, PB_CHAR_SOURCE);

// What a back end supplies: false when it fails. The count starts at 0; less than the maximum is the end.
using PbCharSourceReadFunc = int (*)(PbObj* closure, uint32_t* chars, int64_t maxCharCount, int64_t* charsRead);
New<PbCharSource> pb___CharSourceCreate(PbCharSourceReadFunc readFunc, PbObj* closure);

int pbCharSourceEnd(PbCharSource* cs);
int pbCharSourceError(PbCharSource* cs);
int64_t pbCharSourceRead(PbCharSource* cs, PbString** pbs, int64_t maxCharCount);  // appends; -1: up to the end
int64_t pbCharSourceReadChars(PbCharSource* cs, uint32_t* chars, int64_t maxCharCount);
}
