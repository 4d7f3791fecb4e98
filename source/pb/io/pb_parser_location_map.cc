/*
 * Scans a text once for the starts of its lines, then answers lookups by binary search in that
 * sorted list. A result is a copy of the first location, moved by the lines and columns that lie
 * between.
 */
#include "pb/io/pb_parser_location_map.h"
#include <algorithm>
#include <vector>

struct PbParserLocationMap : pb::Object<PbParserLocationMap, pb___sort_PB_PARSER_LOCATION_MAP> {
    Ref<PbLocation> first;  // the place of the first code point
    const uint32_t* chs;
    int64_t length;
    // Begins with 0, so even an empty text has one line. For "a\nb\n" it becomes 0, 2, 4, where
    // the last line is empty.
    std::vector<int64_t> lines{0};  // the index at which each line begins

    PbParserLocationMap(PbLocation* first, int64_t nlfFlags, const uint32_t* chs, int64_t length)
        : first(first), chs(chs), length(length) {
        // Every round moves on: if no text precedes the line end, the line end itself has a
        // length.
        for (int64_t i = 0; i < length;) {
            i += pb___NlfFlagsSkipCharsNonNlf(chs + i, length - i, nlfFlags);
            int64_t nlfLength = pb___NlfFlagsSkipCharsNlf(chs + i, length - i, nlfFlags, nullptr);
            i += nlfLength;
            if (nlfLength > 0) lines.push_back(i);
        }
    }
};

PB_DEFINE_TYPE(PbParserLocationMap, pbParserLocationMap, pb, PB_PARSER_LOCATION_MAP);

New<PbParserLocationMap> pbParserLocationMapCreate(PbLocation* optionalBase, int64_t nlfFlags, const uint32_t* chs,
                                                   int64_t chsLength) {
    PB_CHECK( chs || !chsLength );
    PB_CHECK( chsLength >= 0 );
    int64_t column = optionalBase && pbLocationHasColumn(optionalBase) ? pbLocationColumn(optionalBase) : 1;
    Ref<PbLocation> first = pbLocationCreateWithLineOffsetAndColumn(optionalBase, 0, column);
    return pb::make<PbParserLocationMap>(first, nlfFlags, chs, chsLength);
}

New<PbLocation> pbParserLocationMapLookup(PbParserLocationMap* map, const uint32_t* ch) {
    PB_CHECK( map );
    PB_CHECK( ch );
    // A pointer before the text gives a negative index, which the next function refuses.
    return pbParserLocationMapLookupIndex(map, ch - map->chs);
}

New<PbLocation> pbParserLocationMapLookupIndex(PbParserLocationMap* map, int64_t idx) {
    PB_CHECK( map );
    PB_CHECK( idx >= 0 );
    PB_CHECK( idx <= map->length );
    auto next = std::upper_bound(map->lines.begin(), map->lines.end(), idx);
    int64_t line = next - map->lines.begin() - 1;
    Ref<PbLocation> loc = pbLocationCreateFrom(map->first);
    // The column of the base applies to its own line only. With a base at column 5 and the text
    // "a\nbc", index 3 is one line down at column 1 + (3 - 2) = 2.
    if (line > 0) pbLocationSetColumn(&loc, 1);
    pbLocationIncrementLine(&loc, line);
    pbLocationIncrementColumn(&loc, idx - map->lines[size_t(line)]);
    return loc;
}
