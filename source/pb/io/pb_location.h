// A place in a text, for messages: a description of the text, the file it came from, a line and a column. Each may be
// unknown; then its getter returns null or -1. A location's own text looks like "config:/etc/x.json(3,7)".
//
// A value: any thread may read it, and a function that takes Ref<PbLocation>* first copies one that is shared. A null
// argument that is not named optional ends the process.
#pragma once
#include "pb/io/pb_path.h"

extern "C" {
PB_TYPE(PbLocation, pbLocation, pb, PB_LOCATION);
New<PbLocation> pbLocationCreate();
New<PbLocation> pbLocationCreateWithDescription(PbString* description);
New<PbLocation> pbLocationCreateWithPath(PbPath* path);

// A place lineOffset lines below the base, or below line 1 if there is no base or it has no line. The column replaces
// that of the base; -1 is unknown. A negative offset ends the process.
New<PbLocation> pbLocationCreateWithLineOffsetAndColumn(PbLocation* optionalBase, int64_t lineOffset,
                                                        int64_t optionalColumn);
New<PbLocation> pbLocationCreateFrom(PbLocation* source);

New<PbString> pbLocationDescription(PbLocation* loc);
int pbLocationHasDescription(PbLocation* loc);
void pbLocationSetDescription(Ref<PbLocation>* loc, PbString* description);
void pbLocationDelDescription(Ref<PbLocation>* loc);
New<PbPath> pbLocationPath(PbLocation* loc);
int pbLocationHasPath(PbLocation* loc);
void pbLocationSetPath(Ref<PbLocation>* loc, PbPath* path);
void pbLocationDelPath(Ref<PbLocation>* loc);

// Lines and columns count from 1; setting less, or a negative increment, ends the process. Increment returns false if
// the number is unknown, or overflows and so becomes unknown.
int64_t pbLocationLine(PbLocation* loc);
int pbLocationHasLine(PbLocation* loc);
void pbLocationSetLine(Ref<PbLocation>* loc, int64_t line);
void pbLocationDelLine(Ref<PbLocation>* loc);
int pbLocationIncrementLine(Ref<PbLocation>* loc, int64_t increment);
int64_t pbLocationColumn(PbLocation* loc);
int pbLocationHasColumn(PbLocation* loc);
void pbLocationSetColumn(Ref<PbLocation>* loc, int64_t column);
void pbLocationDelColumn(Ref<PbLocation>* loc);
int pbLocationIncrementColumn(Ref<PbLocation>* loc, int64_t increment);
}
