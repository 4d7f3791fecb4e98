#include "pb/unicode/pb_unicode_normalizer.h"
#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>
#include "pb/base/pb_string.h"
#include "pb/sys/pb_int.h"
#include "pb/unicode/pb_unicode_cdmt.h"
#include "pb/unicode/pb_unicode_lookup.h"

namespace pb::unicode {
// How many code points at the beginning are stable. With a dest, which has room for all, they are copied there.
template <class... Dest> static size_t countStable(const uint32_t* chs, size_t count, int64_t form, Dest... dest) {
    auto wanted = uint8_t(stableForms | 1 << form);
    size_t i = 0;
    for (; count - i >= 4; i += 4) {
        uint32_t a = chs[i], b = chs[i + 1], c = chs[i + 2], d = chs[i + 3], bits = a | b | c | d;
        ((dest[i] = a, dest[i + 1] = b, dest[i + 2] = c, dest[i + 3] = d), ...);
        if (bits < 0x80) continue;
        if (bits >= 0x110000) break;
        uint8_t first = find(classTable, a) & wanted, second = find(classTable, b) & wanted,
                third = find(classTable, c) & wanted, fourth = find(classTable, d) & wanted;
        if ((first & second & third & fourth) == wanted) continue;
        if (first != wanted) return i;
        if (second != wanted) return i + 1;
        return i + 2 + (third == wanted);
    }
    for (; i < count && PB_CHAR_OK(chs[i]) && isStable(chs[i], form); ++i) ((dest[i] = chs[i]), ...);
    return i;
}
// Text with false may still be so.
static bool isNormalized(const uint32_t* chs, size_t count, int64_t form) {
    const uint32_t* end = chs + count;
    while ((chs += countStable(chs, size_t(end - chs), form)) < end) {
        const uint32_t* marks = chs;
        for (int64_t last = 0, next; chs < end && (next = combiningClass(*chs)); ++chs, last = next)
            if (next < last || decomposition(*chs).type) return false;
        if (chs == marks || form < PB_UNICODE_NORMAL_FORM_D) return false;
    }
    return true;
}

constexpr uint32_t syllables = 0xAC00, leading = 0x1100, vowels = 0x1161, noTrailing = 0x11A7;
constexpr uint32_t syllableCount = 11172, leadingCount = 19, vowelCount = 21, trailingCount = 28;

static uint32_t composeHangul(uint32_t first, uint32_t second) {
    uint32_t l = first - leading, v = second - vowels, lv = first - syllables, t = second - noTrailing;
    if (l < leadingCount && v < vowelCount) return syllables + (l * vowelCount + v) * trailingCount;
    if (lv < syllableCount && lv % trailingCount == 0 && t - 1 < trailingCount - 1) return first + t;
    return 0;
}
}  // namespace pb::unicode

// The text ends with the pending code points: a starter and what follows it, decomposed. Later marks may still come
// between them. When the next starter arrives, they are brought into order and composed.
// The text ends with the pending code points: a starter and the marks after it, decomposed. Later marks may still come
// between them. When the next starter arrives, they are brought into order and composed.
struct PbUnicodeNormalizer : pb::Object<PbUnicodeNormalizer, pb___sort_PB_UNICODE_NORMALIZER> {
    static constexpr size_t bound = 4096;  // so many code points wait for others, no more
    static constexpr uint8_t noStarter = 255;

    int64_t form;
    uint32_t highSurrogate = 0;
    uint32_t* text = nullptr;
    size_t room = 0;
    size_t length = 0;
    size_t readIndex = 0;              // what stands before is read
    size_t starterIndex = 0;           // the last starter of composed text may still combine with what is pending,
    uint8_t highestClass = noStarter;  // as long as that has a higher class than the marks between them
    size_t pendingIndex = 0;
    uint8_t lastClass = 0;
    bool isOrdered = true;
    bool isPlain = false;  // the pending part is a stable code point, not decomposed yet

    explicit PbUnicodeNormalizer(int64_t form) : form(form) {}
    ~PbUnicodeNormalizer() { pbMemFree(text); }

    bool composes() const { return form < PB_UNICODE_NORMAL_FORM_D; }
    size_t readable() const { return (composes() ? starterIndex : pendingIndex) - readIndex; }
    void makeRoom(size_t count) {
        count += 32;  // for the longest decomposition
        if (room - length >= count) return;
        room = (length + count) * 3 / 2;
        text = static_cast<uint32_t*>(pbMemReallocN(text, int64_t(room), sizeof *text));
    }

    void write(const uint32_t* chs, size_t count) {
        using namespace pb::unicode;
        makeRoom(count);
        for (const uint32_t* end = chs + count; chs < end;) {
            uint32_t ch = *chs;
            uint8_t entry = PB_CHAR_OK(ch) ? find(classTable, ch) : 0, stable = uint8_t(stableForms | 1 << form);
            if ((entry & stable) == stable) {
                makeRoom(size_t(end - chs));
                if (!isPlain) settle();
                size_t run = countStable(chs, size_t(end - chs), form, text + length);
                chs += run;
                addStable(run);
            } else if (entry && entry <= stableForms && ch - 0x340 > 4 && length - pendingIndex < bound / 2) {
                decomposePending();
                highSurrogate = 0;
                add(ch, entry);
                ++chs;
            } else {
                makeRoom(size_t(end - chs));
                const Decomposition& parts = decomposition(ch);
                const uint32_t* map = decompositionMap + parts.start;
                bool applies =
                    parts.type == PB_UNICODE_CDMT_CANONICAL || (parts.type && form & PB_UNICODE_NORMAL_FORM_KC);
                if (applies && parts.isSimple && (!composes() || (parts.length == 1 && isStable(*map, form)))) {
                    if (!isPlain) settle();
                    text[length] = *map;
                    addStable(1);
                    if (parts.length > 1) {
                        for (size_t i = 1; i < parts.length; ++i) text[length++] = map[i];
                        lastClass = find(classTable, text[length - 1]);
                        isPlain = false;
                    }
                } else {
                    write(ch);
                }
                ++chs;
            }
        }
        decomposePending();
    }
    void addStable(size_t run) {
        length += run;
        if (isPlain || run > 1) {
            starterIndex = length - 2;
            highestClass = 0;
        }
        pendingIndex = length - 1;
        isPlain = true;
        highSurrogate = 0;
    }
    void write(uint32_t ch) {
        decomposePending();
        if (highSurrogate || ch >= 0x110000 || ch >> 11 == 0xD800 >> 11) ch = join(ch);
        if (ch == UINT32_MAX) return;
        decompose(ch);
        if (length - pendingIndex >= bound) settle();
        if (composes() && pendingIndex - starterIndex >= bound) forgetStarter();
    }
    // Joins surrogates. Returns UINT32_MAX for what is dropped.
    uint32_t join(uint32_t ch) {
        bool isHigh = ch >> 10 == 0xD800 >> 10, isLow = ch >> 10 == 0xDC00 >> 10;
        uint32_t high = std::exchange(highSurrogate, isHigh ? ch : 0);
        if (isLow && high) return 0x10000 + ((high - 0xD800) << 10) + (ch - 0xDC00);
        return isHigh || isLow || !PB_CHAR_OK(ch) ? UINT32_MAX : ch;
    }

    void decomposePending() {
        if (!isPlain) return;
        isPlain = false;
        lastClass = 0;
        if (!composes()) return;
        length = pendingIndex;
        decompose(text[length]);
    }
    void decompose(uint32_t ch) {
        using namespace pb::unicode;
        const Decomposition& parts = decomposition(ch);
        bool applies = parts.type == PB_UNICODE_CDMT_CANONICAL || (parts.type && form & PB_UNICODE_NORMAL_FORM_KC);
        if (!applies || !parts.isSimple) return decomposeFully(ch, applies ? parts : decompositions[0]);
        settle();
        for (size_t i = 0; i < parts.length; ++i) text[length++] = decompositionMap[parts.start + i];
        if (parts.length > 1) lastClass = find(classTable, text[length - 1]);
    }
    void decomposeFully(uint32_t ch, const pb::unicode::Decomposition& parts) {
        using namespace pb::unicode;
        for (size_t i = 0; i < parts.length; ++i) decompose(decompositionMap[parts.start + i]);
        if (parts.length) return;
        if (uint32_t s = ch - syllables; s < syllableCount) {
            add(leading + s / (vowelCount * trailingCount), 0);
            add(vowels + s / trailingCount % vowelCount, 0);
            if (s % trailingCount) add(noTrailing + s % trailingCount, 0);
        } else {
            add(ch, uint8_t(combiningClass(ch)));
        }
    }
    void add(uint32_t ch, uint8_t combiningClass) {
        if (combiningClass == 0) settle();
        isOrdered &= lastClass <= combiningClass;
        lastClass = combiningClass;
        text[length++] = ch;
    }

    void settle() {
        if (composes() || !isOrdered) orderAndCompose();
        lastClass = 0;
        pendingIndex = length;
    }
    void orderAndCompose() {
        using namespace pb::unicode;
        uint32_t *pending = text + pendingIndex, *end = text + length;
        if (!isOrdered)
            std::stable_sort(pending, end,
                             [](uint32_t a, uint32_t b) { return combiningClass(a) < combiningClass(b); });
        isOrdered = true;
        if (!composes()) return;
        length = pendingIndex;
        for (; pending < end; ++pending) {
            uint8_t entry = find(classTable, *pending);
            if (entry & 1 && entry > stableForms) {
                highestClass = 0;
                starterIndex = length;
                text[length++] = *pending;
            } else {
                compose(*pending, entry <= stableForms ? entry : 0);
            }
        }
    }
    void compose(uint32_t ch, uint8_t combiningClass) {
        if (highestClass < combiningClass || highestClass == 0) {
            uint32_t& starter = text[starterIndex];
            uint32_t composite = pb::unicode::compose(starter, ch);
            if (!composite && combiningClass == 0) composite = pb::unicode::composeHangul(starter, ch);
            if (composite) {
                starter = composite;
                return;
            }
        }
        highestClass = combiningClass ? std::max(highestClass, combiningClass) : 0;
        if (combiningClass == 0) starterIndex = length;
        text[length++] = ch;
    }
    void forgetStarter() {
        starterIndex = pendingIndex;
        highestClass = noStarter;
    }
    void flush() {
        highSurrogate = 0;
        settle();
        forgetStarter();
    }

    void skip(size_t count) {
        readIndex += count;
        if (readIndex < length - readIndex) return;
        std::copy(text + readIndex, text + length, text);  // no more than was read
        for (size_t* index : {&length, &starterIndex, &pendingIndex}) *index -= readIndex;
        readIndex = 0;
    }
};
PB_DEFINE_TYPE(PbUnicodeNormalizer, pbUnicodeNormalizer, pb, PB_UNICODE_NORMALIZER);

New<PbUnicodeNormalizer> pbUnicodeNormalizerCreate(int64_t normalForm) {
    PB_CHECK( PB_UNICODE_NORMAL_FORM_OK( normalForm ) );
    return pb::make<PbUnicodeNormalizer>(normalForm);
}

void pbUnicodeNormalizerWriteChar(PbUnicodeNormalizer* norm, uint32_t ch) {
    PB_CHECK( norm );
    norm->write(&ch, 1);
}
void pbUnicodeNormalizerWriteChars(PbUnicodeNormalizer* norm, const uint32_t* chs, int64_t chsLength) {
    PB_CHECK( norm );
    PB_CHECK( chsLength >= 0 );
    PB_CHECK( chs || chsLength == 0 );
    norm->write(chs, size_t(chsLength));
}
void pbUnicodeNormalizerWrite(PbUnicodeNormalizer* norm, PbString* src) {
    PB_CHECK( norm );
    PB_CHECK( src );
    norm->write(pbStringBacking(src), size_t(pbStringLength(src)));
}
void pbUnicodeNormalizerWriteInner(PbUnicodeNormalizer* norm, PbString* src, int64_t offset, int64_t count) {
    PB_CHECK( norm );
    PB_CHECK( src );
    PB_CHECK( offset >= 0 );
    PB_CHECK( count >= 0 );
    PB_CHECK( PB_INT_ADD_OK( offset, count ) );
    PB_CHECK( offset + count <= pbStringLength( src ) );
    norm->write(pbStringBacking(src) + offset, size_t(count));
}
void pbUnicodeNormalizerWriteLeading(PbUnicodeNormalizer* norm, PbString* src, int64_t count) {
    pbUnicodeNormalizerWriteInner(norm, src, 0, count);
}
void pbUnicodeNormalizerWriteTrailing(PbUnicodeNormalizer* norm, PbString* src, int64_t count) {
    PB_CHECK( norm );
    PB_CHECK( src );
    PB_CHECK( PB_INT_SUB_OK( pbStringLength( src ), count ) );
    pbUnicodeNormalizerWriteInner(norm, src, pbStringLength(src) - count, count);
}
void pbUnicodeNormalizerWriteOuter(PbUnicodeNormalizer* norm, PbString* src, int64_t offset, int64_t count) {
    PB_CHECK( norm );
    PB_CHECK( src );
    PB_CHECK( offset >= 0 );
    PB_CHECK( count >= 0 );
    PB_CHECK( PB_INT_ADD_OK( offset, count ) );
    PB_CHECK( offset + count <= pbStringLength( src ) );
    pbUnicodeNormalizerWriteLeading(norm, src, offset);
    pbUnicodeNormalizerWriteTrailing(norm, src, pbStringLength(src) - offset - count);
}
void pbUnicodeNormalizerFlush(PbUnicodeNormalizer* norm) {
    PB_CHECK( norm );
    norm->flush();
}
void pbUnicodeNormalizerClear(PbUnicodeNormalizer* norm) {
    PB_CHECK( norm );
    norm->flush();
    norm->skip(norm->readable());
}

int64_t pbUnicodeNormalizerReadable(PbUnicodeNormalizer* norm) {
    PB_CHECK( norm );
    return int64_t(norm->readable());
}
int64_t pbUnicodeNormalizerRead(PbUnicodeNormalizer* norm, PbString** dest, int64_t maxLen) {
    PB_CHECK( norm );
    PB_CHECK( maxLen == -1 || maxLen >= 0 );
    size_t count = std::min(norm->readable(), size_t(maxLen));
    pbStringAppendChars(dest, norm->text + norm->readIndex, int64_t(count));
    norm->skip(count);
    return int64_t(count);
}
int64_t pbUnicodeNormalizerReadChars(PbUnicodeNormalizer* norm, uint32_t* dest, int64_t destLen) {
    PB_CHECK( norm );
    PB_CHECK( destLen >= 0 );
    PB_CHECK( dest || destLen == 0 );
    size_t count = std::min(norm->readable(), size_t(destLen));
    std::copy_n(norm->text + norm->readIndex, count, dest);
    norm->skip(count);
    return int64_t(count);
}

New<PbString> pb::unicode::normalize(PbString* pbs, int64_t form) {
    const uint32_t* chs = pbStringBacking(pbs);
    auto length = size_t(pbStringLength(pbs));
    if (isNormalized(chs, length, form)) return Ref(pbs);
    Ref<PbUnicodeNormalizer> norm = pb::make<PbUnicodeNormalizer>(form);
    norm->write(chs, length);
    norm->flush();
    auto newLength = int64_t(norm->length);
    if (newLength < 1024) return pbStringCreateFromCharsCopy(norm->text, newLength);
    void* text = pbMemReallocN(std::exchange(norm->text, nullptr), newLength, sizeof(uint32_t));
    return pbStringCreateFromCharsUse(static_cast<uint32_t*>(text), newLength);
}
