// A stream to read code points from. Reading blocks until it has all that was asked for. The source ends with the first
// read that delivers less, or that fails.
//
// Only one thread may use a source at a time. A null source or string and a count below -1 end the process.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
PB_TYPE(PbCharSource, pbCharSource, pb, PB_CHAR_SOURCE);

// A back end supplies this. It stores a count, which is 0 when it is called, and returns false when it fails. A count
// below the maximum means the end; one above it ends the process. The source holds the closure, which may be null.
using PbCharSourceReadFunc = int (*)(PbObj* closure, uint32_t* chars, int64_t maxCharCount, int64_t* charsRead);
New<PbCharSource> pb___CharSourceCreate(PbCharSourceReadFunc readFunc, PbObj* closure);

// End stays false until a read has tried to go past the last code point. After an error both are true.
int pbCharSourceEnd(PbCharSource* cs);
int pbCharSourceError(PbCharSource* cs);

// These return the number of code points read. Read appends them to *pbs; -1 means up to the end, and after the end it
// returns 0. ReadChars takes no -1, and asks the back end even after the end.
int64_t pbCharSourceRead(PbCharSource* cs, Ref<PbString>* pbs, int64_t maxCharCount);
int64_t pbCharSourceReadChars(PbCharSource* cs, uint32_t* chars, int64_t maxCharCount);
}
