// The bare lookups in the compiled Unicode data. They need no start-up, and what they return is never freed. Any thread
// may call. A code point above 0x10FFFF ends the process. The pointers for further results may be null.
#pragma once
#include <cstdint>

extern "C" {
// The same answers as the functions of pb_unicode_properties.h give.
int64_t pb___UnicodeGencDbLookup(uint32_t ch);
int64_t pb___UnicodeScriptDbLookup(uint32_t ch);
int64_t pb___UnicodeCccvDbLookup(uint32_t ch);
int64_t pb___UnicodeDecimalDbLookup(uint32_t ch);
int64_t pb___UnicodeHexDigitDbLookup(uint32_t ch);
int pb___UnicodeWhiteSpaceDbLookup(uint32_t ch);
int pb___UnicodeNlfDbLookup(uint32_t ch);

// The code points that stand for a letter in the other case, 1 to 3; null and 0 for one that stays as it is.
const uint32_t* pb___UnicodeUpperCaseDbLookup(uint32_t ch, int64_t* length);
const uint32_t* pb___UnicodeLowerCaseDbLookup(uint32_t ch, int64_t* length);
const uint32_t* pb___UnicodeCaseFoldDbLookup(uint32_t ch, int64_t* length);

// One level of decomposition, as the database gives it, with its type (PB_UNICODE_CDMT_); null, 0 and 0 for none.
const uint32_t* pb___UnicodeCdmDbLookup(uint32_t ch, int64_t* length, int64_t* type);

// Returns whether the two compose, and stores the composite or 0. Hangul syllables are not in this table.
int pb___UnicodeCompDbLookup(uint32_t ch1, uint32_t ch2, uint32_t* composite);
}
