#include "pb/unicode/pb_unicode_normalizer.h"
#include <algorithm>
#include "pb/base/text/pb_string.h"
#include "pb/sys/pb_int.h"
#include "pb/unicode/pb_unicode_cdmt.h"
#include "pb/unicode/pb_unicode_lookup.h"

namespace pb::unicode {
// Returns how many code points at the beginning are stable. If it copies, it stores them in dest, which must have room
// for all count code points.
template <bool copies = false>
static size_t passStable(const uint32_t* chs, size_t count, int64_t form, uint32_t* dest = nullptr) {
    auto wanted = uint8_t(stableForms | 1 << form);
    size_t i = 0;
    for (size_t fours = count / 4 * 4; i < fours; i += 4) {
        uint32_t a = chs[i], b = chs[i + 1], c = chs[i + 2], d = chs[i + 3];
        if constexpr (copies) {
            dest[i] = a;
            dest[i + 1] = b;
            dest[i + 2] = c;
            dest[i + 3] = d;
        }
        uint32_t bits = a | b | c | d;
        if (bits < 0x80) continue;
        if (bits >= 0x110000) break;
        uint8_t first = find(classTable, a) & wanted;
        uint8_t second = find(classTable, b) & wanted;
        uint8_t third = find(classTable, c) & wanted;
        uint8_t fourth = find(classTable, d) & wanted;
        if ((first & second & third & fourth) == wanted) continue;
        if (first != wanted) return i;
        if (second != wanted) return i + 1;
        if (third != wanted) [[unlikely]]  // stays a branch, so that the caller need not wait for the table lookups
            return i + 2;
        return i + 3;
    }
    for (; i < count && PB_CHAR_OK(chs[i]) && isStable(chs[i], form); ++i)
        if constexpr (copies) dest[i] = chs[i];
    return i;
}

bool areStable(const uint32_t* chs, size_t count, int64_t form) { return passStable(chs, count, form) == count; }

// A quick check. True is certain; after false the text may still turn out to be in the form.
static bool isNormalized(const uint32_t* chs, size_t count, int64_t form) {
    const uint32_t* end = chs + count;
    while (true) {
        chs += passStable(chs, size_t(end - chs), form);
        if (chs == end) return true;

        // The decomposed forms allow marks here, if they are in order and don't decompose further.
        const uint32_t* marks = chs;
        for (int64_t last = 0; chs < end; ++chs) {
            int64_t next = combiningClass(*chs);
            if (next == 0) break;
            if (next < last || decomposition(*chs).type) return false;
            last = next;
        }
        if (chs == marks || form < PB_UNICODE_NORMAL_FORM_D) return false;
    }
}

// A Hangul syllable is computed from a leading consonant, a vowel, and perhaps a trailing consonant.
constexpr uint32_t syllables = 0xAC00;
constexpr uint32_t leading = 0x1100;
constexpr uint32_t vowels = 0x1161;
constexpr uint32_t noTrailing = 0x11A7;  // one below the first trailing consonant
constexpr uint32_t leadingCount = 19;
constexpr uint32_t vowelCount = 21;
constexpr uint32_t trailingCount = 28;  // "none" included
constexpr uint32_t syllableCount = leadingCount * vowelCount * trailingCount;

// Returns 0 if the two don't compose. A code point below a range wraps around, and so fails the test for that range.
static uint32_t composeHangul(uint32_t first, uint32_t second) {
    uint32_t l = first - leading;
    uint32_t v = second - vowels;
    uint32_t lv = first - syllables;
    uint32_t t = second - noTrailing;
    if (l < leadingCount && v < vowelCount) return syllables + (l * vowelCount + v) * trailingCount;
    if (lv < syllableCount && lv % trailingCount == 0 && t - 1 < trailingCount - 1) return first + t;
    return 0;
}
}  // namespace pb::unicode

// The text ends with the pending code points: a starter and the marks after it, decomposed. Later marks may still come
// between them. When the next starter arrives, they are brought into order and composed.
struct PbUnicodeNormalizer : pb::Object<PbUnicodeNormalizer, pb___sort_PB_UNICODE_NORMALIZER> {
    static constexpr size_t bound = 4096;  // at most so many code points are pending
    static constexpr uint8_t noStarter = 255;

    int64_t form;
    uint32_t highSurrogate = 0;
    uint32_t* text = nullptr;
    size_t room = 0;
    size_t length = 0;
    size_t readIndex = 0;              // what stands before it has been read
    size_t starterIndex = 0;           // the last starter of composed text may still combine with what is pending,
    uint8_t highestClass = noStarter;  // as long as that has a higher class than the marks between them
    size_t pendingIndex = 0;
    uint8_t lastClass = 0;
    bool isOrdered = true;
    bool isPlain = false;  // a stable code point is pending that is not decomposed yet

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
            uint8_t entry = PB_CHAR_OK(*chs) ? find(classTable, *chs) : 0;
            auto stable = uint8_t(stableForms | 1 << form);
            if ((entry & stable) == stable) {
                if (!isPlain) settle();
                makeRoom(size_t(end - chs));
                size_t run = passStable<true>(chs, size_t(end - chs), form, text + length);
                addStable(run);
                chs += run;
            } else if (isUndecomposedMark(*chs, entry) && length - pendingIndex < bound / 2) {
                decomposePending();
                highSurrogate = 0;
                add(*chs++, entry);
            } else {
                makeRoom(size_t(end - chs));
                const Decomposition& parts = partsOf(*chs);
                if (parts.isSimple && (!composes() || (parts.length == 1 && isStable(*parts.begin(), form))))
                    addSimple(parts);
                else write(*chs);
                ++chs;
            }
        }
        decomposePending();
    }

    // Takes in stable code points that have been stored behind the end of the text.
    void addStable(size_t count) {
        if (isPlain || count > 1) {
            starterIndex = length + count - 2;
            highestClass = 0;
        }
        length += count;
        pendingIndex = length - 1;
        isPlain = true;
        highSurrogate = 0;
    }

    void addSimple(const pb::unicode::Decomposition& parts) {
        if (!isPlain) settle();
        text[length] = *parts.begin();
        addStable(1);
        if (parts.length == 1) return;
        for (const uint32_t* part = parts.begin() + 1; part < parts.end(); ++part) text[length++] = *part;
        lastClass = pb::unicode::find(pb::unicode::classTable, text[length - 1]);
        isPlain = false;
    }

    void write(uint32_t ch) {
        decomposePending();
        bool isHigh = ch >> 10 == 0xD800 >> 10;
        bool isLow = ch >> 10 == 0xDC00 >> 10;
        if (isLow && highSurrogate) decompose(0x10000 + ((highSurrogate - 0xD800) << 10) + (ch - 0xDC00));
        else if (!isHigh && !isLow && PB_CHAR_OK(ch)) decompose(ch);
        highSurrogate = isHigh ? ch : 0;
        if (length - pendingIndex >= bound) settle();
    }

    // What replaces a code point in this form, or nothing.
    const pb::unicode::Decomposition& partsOf(uint32_t ch) const {
        const pb::unicode::Decomposition& parts = pb::unicode::decomposition(ch);
        bool applies = parts.type == PB_UNICODE_CDMT_CANONICAL || form & PB_UNICODE_NORMAL_FORM_KC;
        return applies ? parts : pb::unicode::decompositions[0];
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
        const Decomposition& parts = partsOf(ch);
        if (parts.isSimple) {
            settle();
            for (uint32_t part : parts) text[length++] = part;
            if (parts.length > 1) lastClass = find(classTable, text[length - 1]);
        } else if (parts.length) {
            for (uint32_t part : parts) decompose(part);
        } else if (uint32_t s = ch - syllables; s < syllableCount) {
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

    // Orders and composes the pending code points, after which none is pending.
    void settle() {
        if (!isOrdered) order();
        if (composes()) compose();
        pendingIndex = length;
        lastClass = 0;
    }

    void order() {
        std::stable_sort(text + pendingIndex, text + length, [](uint32_t a, uint32_t b) {
            return pb::unicode::combiningClass(a) < pb::unicode::combiningClass(b);
        });
        isOrdered = true;
    }

    void compose() {
        uint32_t* ch = text + pendingIndex;
        uint32_t* end = text + length;
        for (length = pendingIndex; ch < end; ++ch) {
            uint8_t entry = pb::unicode::find(pb::unicode::classTable, *ch);
            bool isStarter = entry == 0 || entry > pb::unicode::stableForms;
            if (combines(*ch, entry, isStarter)) continue;
            highestClass = isStarter ? 0 : std::max(highestClass, entry);
            if (isStarter) starterIndex = length;
            text[length++] = *ch;
        }
        if (length - starterIndex >= bound) forgetStarter();
    }

    // Tries to compose the code point into the last starter. entry is its entry in classTable.
    bool combines(uint32_t ch, uint8_t entry, bool isStarter) {
        bool isBlocked = isStarter ? highestClass != 0 : highestClass >= entry;
        bool isStableStarter = isStarter && entry & 1 << PB_UNICODE_NORMAL_FORM_C;
        if (isBlocked || isStableStarter) return false;
        uint32_t& starter = text[starterIndex];
        uint32_t composite = pb::unicode::compose(starter, ch);
        if (!composite && isStarter) composite = pb::unicode::composeHangul(starter, ch);
        if (composite) starter = composite;
        return composite;
    }

    void forgetStarter() {
        starterIndex = length;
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

int64_t pbUnicodeNormalizerRead(PbUnicodeNormalizer* norm, Ref<PbString>* dest, int64_t maxLen) {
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
