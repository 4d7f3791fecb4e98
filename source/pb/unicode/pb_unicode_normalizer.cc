#include "pb/unicode/pb_unicode_normalizer.h"
#include <algorithm>
#include <vector>
#include "pb/base/pb_string.h"
#include "pb/sys/pb_int.h"
#include "pb/unicode/pb_unicode_cdmt.h"
#include "pb/unicode/pb_unicode_lookup.h"

namespace pb::unicode {
static bool allBelow(const uint32_t* chs, uint32_t powerOfTwo) {  // 16 of them
    uint32_t bits = 0;
    for (int i = 0; i < 16; ++i) bits |= chs[i];
    return bits < powerOfTwo;
}
size_t countStable(const uint32_t* chs, size_t count, int64_t form) {
    uint32_t limit = form == PB_UNICODE_NORMAL_FORM_C ? 0x200 : 0x80;  // all below are stable
    size_t i = 0;
    while (i < count) {
        if (count - i >= 16 && allBelow(chs + i, limit)) {
            i += 16;
            continue;
        }
        for (size_t end = std::min(count, i + 16); i < end; ++i)
            if (!PB_CHAR_OK(chs[i]) || !isStable(chs[i], form)) return i;
    }
    return count;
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

struct PbUnicodeNormalizer : pb::Object<PbUnicodeNormalizer, pb___sort_PB_UNICODE_NORMALIZER> {
    static constexpr size_t bound = 4096;  // so many code points wait for others, no more
    static constexpr uint32_t noStarter = 255;

    int64_t form;
    uint32_t highSurrogate = 0;
    std::vector<uint32_t>
        pending;  // a starter and what follows, decomposed, with the combining class in the upper bits
    std::vector<uint32_t> text;
    size_t readIndex = 0;     // what stands before is read
    size_t starterIndex = 0;  // what stands before is final: this starter may still combine with another code point
    uint32_t highestClass = noStarter;  // of those after the starter: only higher ones combine with it

    explicit PbUnicodeNormalizer(int64_t form) : form(form) {}

    bool composes() const { return form < PB_UNICODE_NORMAL_FORM_D; }
    bool isCompatible() const { return form & PB_UNICODE_NORMAL_FORM_KC; }
    size_t readable() const { return (composes() ? starterIndex : text.size()) - readIndex; }

    void write(const uint32_t* chs, size_t count) {
        while (count > 0) {
            size_t stable = pb::unicode::countStable(chs, count, form);
            if (stable > 1) {
                copy(chs, --stable);  // what follows may still change the last one
                chs += stable;
                count -= stable;
            }
            write(*chs++);
            --count;
        }
    }
    void copy(const uint32_t* chs, size_t count) {
        highSurrogate = 0;
        settle();
        text.insert(text.end(), chs, chs + count);
        starterIndex = text.size() - 1;
        highestClass = 0;
    }
    void write(uint32_t ch) {
        bool isHigh = ch >> 10 == 0xD800 >> 10, isLow = ch >> 10 == 0xDC00 >> 10;
        if (isLow && highSurrogate) decompose(0x10000 + ((highSurrogate - 0xD800) << 10) + (ch - 0xDC00));
        else if (!isHigh && !isLow && PB_CHAR_OK(ch)) decompose(ch);
        highSurrogate = isHigh ? ch : 0;

        if (pending.size() >= bound) settle();
        if (composes() && text.size() - starterIndex >= bound) forgetStarter();
    }

    void decompose(uint32_t ch) {
        using namespace pb::unicode;
        if (isStable(ch, form | PB_UNICODE_NORMAL_FORM_D)) return addStarter(ch);
        if (uint32_t s = ch - syllables; s < syllableCount) {
            addStarter(leading + s / (vowelCount * trailingCount));
            addStarter(vowels + s / trailingCount % vowelCount);
            if (s % trailingCount) addStarter(noTrailing + s % trailingCount);
            return;
        }
        const Decomposition& parts = decomposition(ch);
        if (parts.type == PB_UNICODE_CDMT_CANONICAL || (parts.type && isCompatible()))
            for (size_t i = 0; i < parts.length; ++i) decompose(decompositionMap[parts.start + i]);
        else if (uint32_t combiningClass = uint32_t(pb::unicode::combiningClass(ch)))
            pending.push_back(combiningClass << 24 | ch);
        else addStarter(ch);
    }
    void addStarter(uint32_t ch) {
        settle();
        pending.push_back(ch);
    }

    // Brings the pending code points into canonical order. No later one can come before them.
    void settle() {
        if (pending.size() > 2)
            std::stable_sort(pending.begin(), pending.end(), [](uint32_t a, uint32_t b) { return a >> 24 < b >> 24; });
        for (uint32_t entry : pending) {
            if (composes()) compose(entry & 0xFFFFFF, entry >> 24);
            else text.push_back(entry & 0xFFFFFF);
        }
        pending.clear();
    }
    void compose(uint32_t ch, uint32_t combiningClass) {
        if (highestClass < combiningClass || highestClass == 0) {
            uint32_t& starter = text[starterIndex];
            uint32_t composite = pb::unicode::compose(starter, ch);
            if (!composite) composite = pb::unicode::composeHangul(starter, ch);
            if (composite) {
                starter = composite;
                return;
            }
        }
        text.push_back(ch);
        if (combiningClass) {
            highestClass = std::max(highestClass, combiningClass);
        } else {
            starterIndex = text.size() - 1;
            highestClass = 0;
        }
    }
    void forgetStarter() {
        starterIndex = text.size();
        highestClass = noStarter;
    }
    void flush() {
        highSurrogate = 0;
        settle();
        forgetStarter();
    }

    void skip(size_t count) {
        readIndex += count;
        if (readIndex < text.size() - readIndex) return;
        text.erase(text.begin(), text.begin() + readIndex);  // which moves no more than was read
        starterIndex -= std::min(starterIndex, readIndex);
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
    norm->write(ch);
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
    pbStringAppendChars(dest, norm->text.data() + norm->readIndex, int64_t(count));
    norm->skip(count);
    return int64_t(count);
}
int64_t pbUnicodeNormalizerReadChars(PbUnicodeNormalizer* norm, uint32_t* dest, int64_t destLen) {
    PB_CHECK( norm );
    PB_CHECK( destLen >= 0 );
    PB_CHECK( dest || destLen == 0 );
    size_t count = std::min(norm->readable(), size_t(destLen));
    std::copy_n(norm->text.data() + norm->readIndex, count, dest);
    norm->skip(count);
    return int64_t(count);
}
