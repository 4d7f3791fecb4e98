// A place in a text: what text it is, the file it came from, line and column, each as far as known.
#pragma once
#include "pb/io/pb_path.h"

extern "C" {
PB_TYPE(PbLocation, pbLocation, pb, PB_LOCATION);
New<PbLocation> pbLocationCreate();
New<PbLocation> pbLocationCreateWithDescription(PbString* description);
New<PbLocation> pbLocationCreateWithPath(PbPath* path);
// In the text that begins at the base, which may be null. A column of -1 is unknown.
New<PbLocation> pbLocationCreateWithLineOffsetAndColumn(PbLocation* optionalBase, int64_t lineOffset,
                                                        int64_t optionalColumn);
New<PbLocation> pbLocationCreateFrom(PbLocation* source);

New<PbString> pbLocationDescription(PbLocation* loc);
int pbLocationHasDescription(PbLocation* loc);
void pbLocationSetDescription(PbLocation** loc, PbString* description);
void pbLocationDelDescription(PbLocation** loc);
New<PbPath> pbLocationPath(PbLocation* loc);
int pbLocationHasPath(PbLocation* loc);
void pbLocationSetPath(PbLocation** loc, PbPath* path);
void pbLocationDelPath(PbLocation** loc);
int64_t pbLocationLine(PbLocation* loc);  // from 1 on; -1 when it is unknown
int pbLocationHasLine(PbLocation* loc);
void pbLocationSetLine(PbLocation** loc, int64_t line);
void pbLocationDelLine(PbLocation** loc);
int pbLocationIncrementLine(PbLocation** loc, int64_t increment);  // false: it is unknown, or now too large
int64_t pbLocationColumn(PbLocation* loc);
int pbLocationHasColumn(PbLocation* loc);
void pbLocationSetColumn(PbLocation** loc, int64_t column);
void pbLocationDelColumn(PbLocation** loc);
int pbLocationIncrementColumn(PbLocation** loc, int64_t increment);
}
