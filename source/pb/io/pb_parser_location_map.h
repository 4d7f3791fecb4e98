// Tells a parser where in its text a code point stands. The text stays the caller's, who keeps it unchanged meanwhile.
#pragma once
#include "pb/io/pb_location.h"
#include "pb/io/pb_nlf_flags.h"

extern "C" {
PB_TYPE(PbParserLocationMap, pbParserLocationMap, pb, PB_PARSER_LOCATION_MAP);
New<PbParserLocationMap> pbParserLocationMapCreate(PbLocation* optionalBase, int64_t nlfFlags, const uint32_t* chs,
                                                   int64_t chsLength);
New<PbLocation> pbParserLocationMapLookup(PbParserLocationMap* map, const uint32_t* ch);
New<PbLocation> pbParserLocationMapLookupIndex(PbParserLocationMap* map, int64_t idx);  // up to the text's length
}
