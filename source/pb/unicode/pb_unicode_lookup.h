// The lookups in the compiled Unicode data, for loops over whole strings: inline and unchecked, so every code point
// must be valid. tools/unicode_tables.cc writes the tables when the system is built. They are constant, so any thread
// may read them.
#pragma once
#include <cstdint>
#include <span>
#include "pb/unicode/pb_unicode_genc.h"

namespace pb::unicode {
#pragma GCC visibility push(hidden)
extern const uint32_t decompositionMap[];

struct Decomposition {
    uint16_t start;
    uint8_t length;
    uint8_t type : 7;      // PB_UNICODE_CDMT_
    uint8_t isSimple : 1;  // a starter and marks in canonical order, none of which decomposes further

    const uint32_t* begin() const { return decompositionMap + start; }

    const uint32_t* end() const { return begin() + length; }
};

extern const uint8_t categoryTable[];  // general categories; a decimal digit has firstDigit and its value
extern const uint8_t classTable[];     // combining classes; a starter has stableForms and a bit for each such form
extern const uint8_t scriptTable[];
extern const uint16_t upperCaseTable[], lowerCaseTable[], caseFoldTable[];  // position in the map * 4 + length
extern const uint32_t upperCaseMap[], lowerCaseMap[], caseFoldMap[];
extern const uint16_t decompositionTable[];  // positions in decompositions, whose first stands for none
extern const Decomposition decompositions[];
extern const uint64_t compositions[];  // pair and composite, from compositionSlot on in the first free slot
#pragma GCC visibility pop

// Tables in two stages: the number of a block for every 256 code points, then the blocks.
constexpr uint32_t blockCount = 0x110000 / 256;

inline uint8_t find(const uint8_t* table, uint32_t ch) { return table[blockCount + table[ch / 256] * 256 + ch % 256]; }

// The same with the position of a block for every 64 code points, up to the last with an entry.
constexpr uint32_t caseEnd = 0x1F000;
constexpr uint32_t decompositionEnd = 0x30000;

inline uint16_t find(const uint16_t* table, uint32_t end, uint32_t ch) {
    return ch < end ? table[table[ch / 64] + ch % 64] : 0;
}

constexpr uint8_t firstDigit = 30;

inline int64_t category(uint32_t ch) {
    uint8_t entry = find(categoryTable, ch);
    return entry < firstDigit ? entry : int64_t(PB_UNICODE_GENC_NUMBER_DECIMAL_DIGIT);
}

inline int64_t script(uint32_t ch) { return find(scriptTable, ch); }

inline int64_t decimalDigit(uint32_t ch) {
    uint8_t entry = find(categoryTable, ch);
    return entry < firstDigit ? -1 : entry - firstDigit;
}

// Digits and letters of ASCII, up to 35.
inline int64_t asciiDigit(uint32_t ch) {
    uint32_t digit = ch - '0';
    uint32_t letter = (ch | 0x20) - 'a';
    return digit < 10 ? digit : letter < 26 ? letter + 10 : -1;
}

inline int64_t hexadecimalDigit(uint32_t ch) {
    constexpr uint32_t fullwidthZero = 0xFF10;
    int64_t digit = asciiDigit(ch < fullwidthZero ? ch : ch - fullwidthZero + '0');
    return digit < 16 ? digit : -1;
}

// Up to 10 the digits of all scripts, up to 16 also fullwidth forms, then only ASCII.
inline int64_t digitInBase(uint32_t ch, int64_t base) {
    int64_t digit = base <= 10 ? decimalDigit(ch) : base <= 16 ? hexadecimalDigit(ch) : asciiDigit(ch);
    return digit < base ? digit : -1;
}

inline bool isWhiteSpace(uint32_t ch) {
    if (ch < 0x1680) return ch == ' ' || ch - 9 < 5 || ch == 0x85 || ch == 0xA0;
    return ch <= 0x3000 && (ch - 0x2000 <= 10 || ch == 0x2028 || ch == 0x2029 || ch == 0x202F || ch == 0x205F ||
                            ch == 0x3000 || ch == 0x1680);
}

inline bool isNewline(uint32_t ch) { return ch - 0xA < 4 || ch == 0x85 || ch == 0x2028 || ch == 0x2029; }

// The code points that stand for one in the other case; none when it stays as it is.
using Mapping = std::span<const uint32_t>;

inline Mapping findMapping(const uint16_t* table, const uint32_t* map, uint32_t ch) {
    uint16_t entry = find(table, caseEnd, ch);
    return {map + entry / 4, entry % 4u};
}

inline Mapping upperCase(uint32_t ch) { return findMapping(upperCaseTable, upperCaseMap, ch); }

inline Mapping lowerCase(uint32_t ch) { return findMapping(lowerCaseTable, lowerCaseMap, ch); }

inline Mapping caseFold(uint32_t ch) { return findMapping(caseFoldTable, caseFoldMap, ch); }

// A starter is stable in a normal form if normalising leaves it as it is, whatever stands before it. Its entry in
// classTable is then stableForms with the bit 1 << form. Entries up to stableForms are combining classes.
constexpr uint8_t stableForms = 0xF0;

inline int64_t combiningClass(uint32_t ch) {
    uint8_t entry = find(classTable, ch);
    return entry <= stableForms ? entry : 0;
}

inline bool isStable(uint32_t ch, int64_t form) {
    uint8_t stable = uint8_t(stableForms | 1 << form);
    return (find(classTable, ch) & stable) == stable;
}

[[gnu::visibility("hidden")]] bool areStable(const uint32_t* chs, size_t count, int64_t form);

// The string itself when it is in the form already.
[[gnu::visibility("hidden")]] New<PbString> normalize(PbString* pbs, int64_t form);

// Whether this is a mark without a decomposition. All marks that have one lie in U+0340 to U+0344.
inline bool isUndecomposedMark(uint32_t ch, uint8_t classEntry) {
    return classEntry > 0 && classEntry <= stableForms && ch - 0x340 >= 5;
}

inline const Decomposition& decomposition(uint32_t ch) {
    return decompositions[find(decompositionTable, decompositionEnd, ch)];
}

constexpr uint32_t compositionSlots = 2048;

inline uint32_t compositionSlot(uint32_t first, uint32_t second) {
    return (first * 0x9E3779B1u + second * 0x85EBCA77u) >> 21;  // 11 bits
}

// Returns the composite of the two, or 0 if they don't compose.
inline uint32_t compose(uint32_t first, uint32_t second) {
    uint64_t pair = uint64_t(first) << 21 | second;
    for (uint32_t slot = compositionSlot(first, second); uint64_t entry = compositions[slot];
         slot = (slot + 1) % compositionSlots)
        if (entry >> 21 == pair) return entry & 0x1FFFFF;
    return 0;
}
}  // namespace pb::unicode
