/*
 * Checks a normalizer that takes Unicode text in pieces and gives it back in one of four normal
 * forms. Written text becomes readable once nothing that follows can change it; a flush releases
 * the rest, and reading removes what it returns. The tests compare it with a table of expected
 * results, with small rows of invalid input, and with Model, a simple version that works one code
 * point at a time. The last two tests pin down the limit of 4096 characters and the order of
 * writing, reading, clearing and flushing.
 */
#include <gtest/gtest.h>
#include <fstream>
#include <random>
#include <set>
#include "pb/pb.h"
#include "support/utf32.h"

using Text = std::u32string;

// The random test draws forms from 0 to 3 and Model takes an odd value for a compatibility form,
// so both depend on C being 0 and on this order.
enum : int64_t { C = PB_UNICODE_NORMAL_FORM_C, KC, D, KD };

static void write(PbUnicodeNormalizer* norm, const Text& text) {
    pbUnicodeNormalizerWriteChars(norm, reinterpret_cast<const uint32_t*>(text.data()), int64_t(text.size()));
}

static Text readAll(PbUnicodeNormalizer* norm) {
    Ref<PbString> pbs = pbStringCreate();
    // A length of -1 takes all that is readable, which without a flush before it may be less than
    // what was written.
    pbUnicodeNormalizerRead(norm, &pbs, -1);
    return utf32(pbs);
}

static Text normalize(const Text& text, int64_t form) {
    Ref<PbUnicodeNormalizer> norm = pbUnicodeNormalizerCreate(form);
    write(norm, text);
    pbUnicodeNormalizerFlush(norm);
    return readAll(norm);
}

TEST(Normalization, OfficialTest) {
    std::ifstream file(DATA "normalization.txt");
    std::set<char32_t> listed;
    int rows = 0;
    for (std::string line; std::getline(file, line);) {
        if (line[0] == '#') continue;
        std::istringstream fields(line);
        std::vector<Text> columns;  // source, C, D, KC, KD
        for (std::string field; std::getline(fields, field, '\t');) columns.push_back(utf32(Ref(pb::string(field))));
        ASSERT_EQ(columns.size(), 5u) << line;
        // Code points that are a source by themselves are noted, so that the rest can be tested
        // below.
        if (columns[0].size() == 1) listed.insert(columns[0][0]);
        for (size_t i = 0; i < 5; ++i) {
            // The first three columns are canonically equivalent, so C turns each of them into
            // column 1. The last two have already lost their compatibility characters and give
            // column 3.
            ASSERT_EQ(normalize(columns[i], C), columns[i < 3 ? 1 : 3]) << line;
            ASSERT_EQ(normalize(columns[i], D), columns[i < 3 ? 2 : 4]) << line;
            ASSERT_EQ(normalize(columns[i], KC), columns[3]) << line;
            ASSERT_EQ(normalize(columns[i], KD), columns[4]) << line;
        }
        ++rows;
    }
    // A file that can't be opened gives no lines and would pass the loop unnoticed; the count
    // catches that.
    EXPECT_EQ(rows, 19965);

    // Code points without a row of their own must come out unchanged in each form. Surrogates are
    // left out, since all of them give 0x1B when shifted right by 11. The line feeds keep
    // neighbours from combining or changing places.
    Text others;
    for (char32_t ch = 0; ch < 0x110000; ++ch)
        if (!listed.contains(ch) && ch >> 11 != 0xD800 >> 11) others += Text{ch, U'\n'};
    for (int64_t form : {C, KC, D, KD}) EXPECT_EQ(normalize(others, form), others);
}

TEST(Normalization, SurrogatesAndInvalidValues) {
    // A surrogate pair is joined: 0xD835, 0xDC00 gives (0x35 << 10) + 0x10000 = 0x1D400. A
    // surrogate without its partner directly beside it is dropped, and so is a value from 0x110000
    // on.
    struct {
        Text source;
        int64_t form;
        Text expected;
    } rows[] = {
        {{0xD835, 0xDC00}, C, {0x1D400}},
        {{0xD835, 0xDC00}, KC, U"A"},
        {{0xDC00, 'A'}, C, U"A"},
        {{0xD800, 'A'}, D, U"A"},
        {{'A', 0xD800}, C, U"A"},
        {{0xD800, 0xD835, 0xDC00}, C, {0x1D400}},
        {{0x110000}, C, U""},
        {{'a', 0xFFFFFFFF, 'b'}, C, U"ab"},
        {{0xD835, 0x110000, 0xDC00}, C, U""},
        {{0xD800, 'A', 'B', 0xDC00}, C, U"AB"},
    };

    for (auto& row : rows) EXPECT_EQ(normalize(row.source, row.form), row.expected);
}

// The same by the plain rules, one code point at a time.
struct Model {
    int64_t form = C;
    // A high surrogate that waits for its partner, or 0.
    char32_t high = 0;
    // pending holds decomposed characters whose marks may still change places; text holds those
    // already in order and, for C and KC, composed.
    Text pending, text;
    // Index in text of the last character that later ones may combine with.
    size_t starter = 0;
    // The highest combining class since that starter: 0 means nothing stands between, and 255
    // blocks any combination, as no class is higher.
    int64_t highest = 255;

    bool composes() const { return form == C || form == KC; }

    // When composing, the last starter and what follows it may still change; decomposed text is
    // final.
    size_t readable() const { return composes() ? starter : text.size(); }

    void write(char32_t ch) {
        if (ch >> 10 == 0xDC00 >> 10 && high) decompose(((high - 0xD800) << 10) + ch - 0xDC00 + 0x10000);
        else if (ch < 0x110000 && ch >> 11 != 0xD800 >> 11) decompose(ch);
        // Kept for one step only, so any character in between breaks the pair.
        high = ch >> 10 == 0xD800 >> 10 ? ch : 0;
        // Looks back for the last starter and settles what stands before it. The starter itself
        // has to wait, as marks may still follow: after "ab" only a is settled.
        size_t count = pending.size();
        while (count > 0 && pbUnicodeCccv(pending[--count]) != 0) continue;
        // A run this long without a later starter is settled whole, which bounds pending.
        if (count == 0 && pending.size() >= 4096) count = pending.size();
        if (count > 0) settle(count);
    }

    void decompose(char32_t ch) {
        int64_t length, type;
        const uint32_t* map = pb___UnicodeCdmDbLookup(ch, &length, &type);
        if (map && (type == PB_UNICODE_CDMT_CANONICAL || form % 2 == 1)) {
            // The characters of a mapping may have mappings of their own.
            for (int64_t i = 0; i < length; ++i) decompose(map[i]);
        } else if (char32_t s = ch - 0xAC00; s < 11172) {
            // A Hangul syllable is split by arithmetic, with 588 = 21 * 28. U+AC01 has s = 1 and
            // gives 0x1100, 0x1161 and 0x11A8. A ch below 0xAC00 wraps round to a large unsigned
            // number and fails the range test.
            pending += {0x1100 + s / 588, 0x1161 + s % 588 / 28};
            if (s % 28) pending += 0x11A7 + s % 28;
        } else {
            pending += ch;
        }
    }

    void settle(size_t count) {
        // Sorts marks by combining class with an insertion sort. Equal classes keep their order,
        // and no mark passes a starter, since no class is below 0. U+0301 (230), U+0316 (220)
        // become U+0316, U+0301.
        for (size_t i = 1; i < count; ++i)
            for (size_t j = i;
                 j > 0 && pbUnicodeCccv(pending[j]) != 0 && pbUnicodeCccv(pending[j]) < pbUnicodeCccv(pending[j - 1]);
                 --j)
                std::swap(pending[j], pending[j - 1]);
        for (size_t i = 0; i < count; ++i)
            if (!composes() || !compose(pending[i])) text += pending[i];
        pending.erase(0, count);
        // Gives up on a starter with too much text behind it, so that the unread part can't grow
        // without limit.
        if (text.size() - starter >= 4096) forget();
    }

    bool compose(char32_t ch) {
        int64_t combiningClass = pbUnicodeCccv(ch);
        // A mark reaches the starter only past marks of lower class: after U+0316 (220), U+0301
        // (230) still combines, but a second mark of class 230 left in between would block it. A
        // character of class 0 must follow the starter directly.
        if (starter < text.size() && (highest < combiningClass || highest == 0)) {
            char32_t before = text[starter];
            uint32_t composite = 0;
            // Hangul is composed by arithmetic: 0x1100 and 0x1161 give 0xAC00, and 0x11A8 then
            // makes it 0xAC01. The remainder of 0 by 28 means that the syllable has no final
            // consonant yet.
            if (before - 0x1100 < 19 && ch - 0x1161 < 21)
                composite = 0xAC00 + ((before - 0x1100) * 21 + (ch - 0x1161)) * 28;
            else if (before - 0xAC00 < 11172 && (before - 0xAC00) % 28 == 0 && ch - 0x11A8 < 27)
                composite = before + (ch - 0x11A7);
            else pb___UnicodeCompDbLookup(before, ch, &composite);
            if (composite) text[starter] = composite;
            if (composite) return true;
        }
        // settle appends ch right after this returns false, so the present size is the index it
        // will get.
        if (combiningClass == 0) starter = text.size();
        highest = combiningClass ? std::max(highest, combiningClass) : 0;
        return false;
    }

    void forget() {
        starter = text.size();
        highest = 255;
    }

    void flush() {
        // A high surrogate can't find its partner across a flush.
        high = 0;
        settle(pending.size());
        forget();
    }

    Text read() {
        Text read = text.substr(0, readable());
        text.erase(0, read.size());
        // Reading may go past the starter in the decomposing forms, so the index stops at 0.
        starter -= std::min(starter, read.size());
        return read;
    }
};

TEST(Normalization, PiecesOfAnySize) {
    Text pool =
        U"abeo AOE\u00e9\u0439\u1ebf\u0300\u0301\u0302\u0316\u0323\u0344\u0345\u0f73\u1100\u1161\u11a8\uac00\uac01"
        U"\u0b47\u0b3e\u0b4b\u0958\u212b\ufb01\u00a0\uff0c\u3131\u4e00\U0001d400\U00011099\U000110ba\u0438\u0306";
    pool += Text{0xD835, 0xDC00, 0x110000};
    std::mt19937 random(1);
    for (int round = 0; round < 8000; ++round) {
        int64_t form = round % 4;
        Ref<PbUnicodeNormalizer> norm = pbUnicodeNormalizerCreate(form);
        Model model;
        model.form = form;
        for (int i = 0; i < 8; ++i) {
            Text text;
            // Drawing from only the first part of the pool makes some pieces repeat a few
            // characters, so that they meet more often.
            size_t length = random() % 40, part = 1 + random() % pool.size();
            while (text.size() < length) text += pool[random() % part];
            // Now and then a run of one mark is added that can exceed the limit of 4096.
            if (random() % 500 == 0) text += Text(random() % 5000, U"\u0301\u0316\u0345"[random() % 3]);
            write(norm, text);
            for (char32_t ch : text) model.write(ch);
            // The normalizer gets the piece as a whole and the model gets single characters, yet
            // both must have the same amount ready after each piece.
            ASSERT_EQ(pbUnicodeNormalizerReadable(norm), int64_t(model.readable()));
            if (random() % 2) {
                ASSERT_EQ(readAll(norm), model.read());
            }
            if (random() % 8 == 0) {
                pbUnicodeNormalizerFlush(norm);
                model.flush();
            }
        }
        ASSERT_EQ(readAll(norm), model.read());
    }
}

TEST(Normalization, LongRunsOfMarks) {
    auto marks = [](size_t count, char32_t mark) { return Text(count, mark); };
    Text a = U"a", alpha = U"\u03b1", end = U"\u0301\u0345b";
    // a and 4094 marks make 4095, so U+0316 is the 4096th and is still sorted to the front. With
    // one mark more the limit is reached before it arrives, and it stays behind.
    EXPECT_EQ(normalize(a + marks(4094, 0x301) + U"\u0316", D), a + U"\u0316" + marks(4094, 0x301));
    EXPECT_EQ(normalize(a + marks(4095, 0x301) + U"\u0316", D), a + marks(4095, 0x301) + U"\u0316");
    // U+0301 completes 4096 and merges into alpha, which leaves 4095 characters in the text, so
    // the starter is kept and U+0345 can combine as well. With one mark more all 4096 remain, the
    // starter is given up and nothing combines.
    EXPECT_EQ(normalize(alpha + marks(4094, 0x316) + end, C), U"\u1fb4" + marks(4094, 0x316) + U"b");
    EXPECT_EQ(normalize(alpha + marks(4095, 0x316) + end, C), alpha + marks(4095, 0x316) + end);
}

TEST(Normalization, ReadingAndFlushing) {
    Ref<PbUnicodeNormalizer> c = pbUnicodeNormalizerCreate(C), d = pbUnicodeNormalizerCreate(D);
    write(c, U"ab");
    write(d, U"ab");
    // In form C the settled a could still combine with what follows; in form D it is final. The b
    // waits in both.
    EXPECT_EQ(pbUnicodeNormalizerReadable(c), 0);
    EXPECT_EQ(pbUnicodeNormalizerReadable(d), 1);
    write(c, U"c");
    EXPECT_EQ(pbUnicodeNormalizerReadable(c), 1);
    pbUnicodeNormalizerFlush(c);
    uint32_t chs[2];
    EXPECT_EQ(pbUnicodeNormalizerReadChars(c, chs, 2), 2);
    EXPECT_EQ(chs[1], uint32_t('b'));
    write(c, U"\u0301");  // after the flush it finds nothing to combine with
    pbUnicodeNormalizerFlush(c);
    Ref<PbString> rest = pb::string("<");
    EXPECT_EQ(pbUnicodeNormalizerRead(c, &rest, 0), 0);
    EXPECT_EQ(pbUnicodeNormalizerRead(c, &rest, -1), 2);
    EXPECT_EQ(utf32(rest), U"<c\u0301");

    // Clearing drops the unread text and the waiting high surrogate too, so the low one written
    // next has no partner and is lost.
    write(d, Text{'x', 0xD835});
    pbUnicodeNormalizerClear(d);
    write(d, Text{0xDC00, 'y'});
    pbUnicodeNormalizerFlush(d);
    EXPECT_EQ(readAll(d), U"y");

    Ref<PbString> src = fromUtf32(U"abcdef");
    // The four calls write "bc", "a", "ef" and "af": the last one leaves out the four characters
    // from index 1.
    pbUnicodeNormalizerWriteInner(d, src, 1, 2);
    pbUnicodeNormalizerWriteLeading(d, src, 1);
    pbUnicodeNormalizerWriteTrailing(d, src, 2);
    pbUnicodeNormalizerWriteOuter(d, src, 1, 4);
    pbUnicodeNormalizerFlush(d);
    EXPECT_EQ(readAll(d), U"bcaefaf");
    EXPECT_DEATH(pbUnicodeNormalizerWriteInner(d, src, 5, 2), "offset \\+ count <= pbStringLength\\( src \\)");
    EXPECT_DEATH(pbUnicodeNormalizerRead(d, &src, -2), "maxLen == -1 \\|\\| maxLen >= 0");
    EXPECT_DEATH((void)pbUnicodeNormalizerCreate(4), "PB_UNICODE_NORMAL_FORM_OK\\( normalForm \\)");
}
