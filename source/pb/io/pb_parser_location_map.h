// Tells a parser the line and column of a code point in its text. It never changes, so any thread may read it. A null
// map ends the process.
#pragma once
#include "pb/io/pb_location.h"
#include "pb/io/pb_nlf_flags.h"

extern "C" {
PB_TYPE(PbParserLocationMap, pbParserLocationMap, pb, PB_PARSER_LOCATION_MAP);

// Finds the line ends that the PB_NLF_FLAG_* bits name; the text is not copied, nor read again later. The base is the
// location of the first code point; without one that is line 1, column 1.
New<PbParserLocationMap> pbParserLocationMapCreate(PbLocation* optionalBase, int64_t nlfFlags, const uint32_t* chs,
                                                   int64_t chsLength);

// Look up by a pointer into the text, or by an index. The place just after the last code point is allowed; any other
// outside the text ends the process.
New<PbLocation> pbParserLocationMapLookup(PbParserLocationMap* map, const uint32_t* ch);
New<PbLocation> pbParserLocationMapLookupIndex(PbParserLocationMap* map, int64_t idx);
}
