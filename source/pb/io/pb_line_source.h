// A stream to read lines from, without their ends.
#pragma once
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"

extern "C" {
PB_TYPE(PbLineSource, pbLineSource, pb, PB_LINE_SOURCE);

// What a back end supplies: it stores a new reference to the next line, or none at the end; false when it fails.
using PbLineSourceReadFunc = int (*)(PbObj* closure, PbString** line);
New<PbLineSource> pb___LineSourceCreate(PbLineSourceReadFunc readFunc, PbObj* closure);

int pbLineSourceEnd(PbLineSource* ls);
int pbLineSourceError(PbLineSource* ls);
int64_t pbLineSourceLinesRead(PbLineSource* ls);
New<PbString> pbLineSourceRead(PbLineSource* ls);                             // null at the end
New<PbVector> pbLineSourceReadLines(PbLineSource* ls, int64_t maxLineCount);  // -1: up to the end
}
