// The mapping tables of the single-byte charsets, by their numbers (PB_CHARSET_). tools/unicode_tables.cc writes them
// when the system is built. They are constant, so any thread may read them. Nothing here checks its arguments.
#pragma once
#include <cstdint>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/charset/pb_charset_single_byte.h"

namespace pb::singlebyte {
constexpr uint32_t charsetCount = 51;   // of all charsets; encodings of Unicode have empty tables
constexpr uint16_t undefined = 0xFFFD;  // in no charset

#pragma GCC visibility push(hidden)
extern const uint16_t sameTable[];   // below this number a charset's bytes are their own code points: 0, 0x80 or 0x100
extern const uint8_t stableTable[];  // whether none of its characters combines with others
extern const uint16_t charTable[];   // the code points of its 256 bytes
extern const uint8_t columnTable[];  // for every 128 code points a row of blockTable
extern const uint8_t blockTable[];   // for each charset the number of a block of byteTable
extern const uint8_t byteTable[];    // the only byte that may stand for a code point

// Shortcuts that convert a whole text at once. They return null if something in it must be composed or replaced.
New<PbString> decodePlain(int64_t charset, PbBuffer* buf);
New<PbBuffer> encodePlain(int64_t charset, PbString* pbs);

// The codecs of one charset. Its tables make them faster than its mapping function alone.
New<PbCharSource> createSource(PbByteSource* byteSource, int64_t flags, PbCharsetMapByteToCharFunc mapFunc,
                               int64_t charset);
New<PbCharSink> createSink(PbByteSink* byteSink, int64_t flags, PbCharsetMapCharToByteFunc mapFunc, int64_t charset);
#pragma GCC visibility pop

inline const uint16_t* charsOf(int64_t charset) { return charTable + charset * 256; }

// Returns false, and stores nothing, if the charset does not have the character.
inline bool findByte(int64_t charset, uint32_t ch, uint8_t* byte) {
    if (ch > 0xFFFF) return false;
    uint8_t candidate = byteTable[blockTable[columnTable[ch / 128] * charsetCount + charset] * 128 + ch % 128];
    if (charsOf(charset)[candidate] != ch) return false;
    *byte = candidate;
    return true;
}
}  // namespace pb::singlebyte
