// A stream to read lines from, without their line ends. Only one thread may use a source at a time. A null source ends
// the process.
#pragma once
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"

extern "C" {
PB_TYPE(PbLineSource, pbLineSource, pb, PB_LINE_SOURCE);

// A back end supplies this. It stores a new reference to the next line, or leaves *line null at the end. It returns
// false when it fails, and is not called again after a failure or the end. The source holds the closure, which may be
// null.
using PbLineSourceReadFunc = int (*)(PbObj* closure, Ref<PbString>* line);
New<PbLineSource> pb___LineSourceCreate(PbLineSourceReadFunc readFunc, PbObj* closure);

// End stays false until a read has found no line. After an error both are true.
int pbLineSourceEnd(PbLineSource* ls);
int pbLineSourceError(PbLineSource* ls);
int64_t pbLineSourceLinesRead(PbLineSource* ls);

// Returns null at the end. A read that fails may still return the part of the line that it has got.
New<PbString> pbLineSourceRead(PbLineSource* ls);

// Reads at most so many lines; -1 means up to the end. The vector may be empty, but is never null.
New<PbVector> pbLineSourceReadLines(PbLineSource* ls, int64_t maxLineCount);
}
