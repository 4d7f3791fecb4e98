// Turns the text files of data/unicode into the tables that pb_unicode_lookup.h and pb_charset_single_byte_tables.h
// declare:
//     unicode_tables data/unicode tables.cc
#include <algorithm>
#include <fstream>
#include <iostream>
#include <iterator>
#include <map>
#include <set>
#include <sstream>
#include <string>
#include <vector>
#include "pb/charset/pb_charset_single_byte_tables.h"
#include "pb/unicode/pb_unicode_lookup.h"
#include "pb/unicode/pb_unicode_names.h"
#include "pb/unicode/pb_unicode_normal_form.h"

using namespace pb::unicode;
using Chars = std::vector<uint32_t>;
using Fields = std::vector<std::string>;
using Pair = std::pair<uint32_t, uint32_t>;
// Code points run from 0 to 0x10FFFF. Vectors of this size are indexed directly by code point, and
// characters that no row names keep the value 0.
constexpr uint32_t charCount = 0x110000;

// Ends the whole program with status 1, so code behind a check can rely on its condition. A
// failure after main has opened the output can leave a partly written file behind.
static void check(bool condition, const std::string& broken) {
    if (condition) return;
    std::cerr << "unicode_tables: " << broken << "\n";
    exit(1);
}

// Splits lines at white space, and skips those whose very first character is '#'. An empty line
// gives a row without fields, and callers read row[0] at once, so the data files must have no
// empty lines.
static std::vector<Fields> readRows(const std::string& path) {
    std::ifstream file(path);
    check(file.good(), path + " cannot be read");
    std::vector<Fields> rows;
    for (std::string line; std::getline(file, line);) {
        std::istringstream words(line);
        if (line[0] != '#') rows.push_back({std::istream_iterator<std::string>(words), {}});
    }
    return rows;
}

// Text that does not start with a hexadecimal number makes std::stoul throw, which nothing here
// catches, so bad data ends the program.
static uint32_t hex(const std::string& text) { return uint32_t(std::stoul(text, nullptr, 16)); }

static Chars hexFrom(const Fields& row, size_t first) {
    Chars chs;
    for (size_t i = first; i < row.size(); ++i) chs.push_back(hex(row[i]));
    return chs;
}

// Rows without a name are passed over, and the first match wins. An unknown name ends the program
// in check, so callers never see the -1, which only gives the function a return on every path.
static int64_t valueOf(std::span<const ValueName> rows, const std::string& name) {
    for (const ValueName& row : rows)
        if (row.name && row.name == name) return row.value;
    check(false, "unknown name " + name);
    return -1;
}

// Returns where a part stands in the table, from begin on. A part that is not there is appended, overlapping the
// table's end as far as the two agree.
template <class Value> size_t place(std::vector<Value>& table, size_t begin, const std::vector<Value>& part) {
    // The result counts from the start of the table, not from begin. An empty part is found at
    // begin.
    auto found = std::search(table.begin() + begin, table.end(), part.begin(), part.end());
    if (found != table.end()) return found - table.begin();
    // Tries the longest possible overlap first and shrinks it until the table's end equals the
    // part's beginning; at 0 the comparison always holds, so the loop ends. With a table ending in
    // 5, 6 and the part 6, 7, an overlap of 2 fails and 1 fits: only 7 is appended, and the
    // position is that of the 6.
    size_t common = std::min(part.size(), table.size() - begin);
    while (!std::equal(part.begin(), part.begin() + common, table.end() - common)) --common;
    size_t position = table.size() - common;
    table.insert(table.end(), part.begin() + common, part.end());
    return position;
}

// Both of these cut the values into blocks, and keep equal blocks only once. The table begins with one entry for each
// block: here its number, below its position.
static std::vector<uint8_t> inTwoStages(const std::vector<uint8_t>& values) {
    // The entry for ch is at blockCount + table[ch / 256] * 256 + ch % 256, since the blocks
    // follow the block numbers directly.
    std::vector<uint8_t> table(blockCount);
    std::map<std::vector<uint8_t>, size_t> blocks;
    for (uint32_t i = 0; i < blockCount; ++i) {
        std::vector<uint8_t> block(&values[i * 256], &values[i * 256] + 256);
        // The size is taken before the insertion, so new blocks are numbered 0, 1, 2 and so on, in
        // the order in which they are appended. A known block keeps its old number.
        auto [known, isNew] = blocks.emplace(block, blocks.size());
        if (isNew) table.insert(table.end(), block.begin(), block.end());
        table[i] = uint8_t(known->second);
    }
    // Numbers above 255 would have been cut off by the cast in the loop, so the table is good only
    // if this holds.
    check(blocks.size() <= 256, "too many blocks");
    return table;
}

// The table stops at end, so a reader must treat characters from there on as 0, which the check
// makes sure of. The end has to be a multiple of 64, or the division would drop the last
// characters. Below it, the entry for ch is table[table[ch / 64] + ch % 64].
static std::vector<uint16_t> inTwoStages(const std::vector<uint16_t>& values, uint32_t end) {
    check(std::all_of(values.begin() + end, values.end(), [](uint16_t value) { return value == 0; }),
          "an end is too low");
    std::vector<uint16_t> table(end / 64);
    std::map<std::vector<uint16_t>, size_t> known;
    for (uint32_t i = 0; i < end / 64; ++i) {
        std::vector<uint16_t> block(&values[i * 64], &values[i * 64] + 64);
        auto [position, isNew] = known.emplace(block, 0);
        // The search starts behind the index entries, which are still being filled in and must not
        // be taken for part of a block. Unlike the byte version, blocks may overlap here, which is
        // why the index holds positions and not numbers.
        if (isNew) position->second = place(table, end / 64, block);
        table[i] = uint16_t(position->second);
    }
    // Each position is below the table's size, so this also proves that no cast to uint16_t lost
    // anything.
    check(table.size() < 0x10000, "a table is too long");
    return table;
}

static std::ofstream out;
// The bytes that the tables take up as arrays, not the length of the text written. Each write adds
// to it, and main checks the sum.
static size_t outSize;

static void write(const std::string& declaration, size_t size, const std::string& text) {
    out << "const " << declaration << " = {" << text << "};\n";
    outSize += size;
}

template <class Value> void write(const std::string& declaration, const std::vector<Value>& values) {
    std::string text;
    // std::to_string turns a uint8_t into a number, where a stream would print it as a character.
    for (size_t i = 0; i < values.size(); ++i) text += (i % 32 ? "" : "\n") + std::to_string(values[i]) + ",";
    write(declaration, values.size() * sizeof(Value), text);
}

// Rows hold a key, a character and what it maps to. An entry is the position in the map times 4
// plus the number of characters: two characters at position 5 give 22, and 22 / 4 is 5, 22 % 4 is
// 2. So a mapping has at most 3 characters and starts below 0x4000, and 0 means that there is
// none.
static void writeCaseMapping(const std::vector<Fields>& rows, const std::string& key, const std::string& name) {
    std::vector<uint16_t> entries(charCount);
    Chars map;
    Chars previous;
    for (const Fields& row : rows) {
        if (row[0] != key) continue;
        Chars chs = hexFrom(row, 2);
        // A mapping equal to the one before it is not stored again. It still stands at the map's
        // end, so the subtraction below gives the right position in both cases.
        if (chs != previous) map.insert(map.end(), chs.begin(), chs.end());
        entries[hex(row[1])] = uint16_t((map.size() - chs.size()) * 4 + chs.size());
        previous = chs;
    }
    write("uint16_t " + name + "Table[]", inTwoStages(entries, caseEnd));
    write("uint32_t " + name + "Map[]", map);
}

// What the database says of decomposition, and what follows from it for the normal forms.
struct Decompositions {
    // Mappings as the rows give them, one step deep; decompose follows them to the end.
    std::map<uint32_t, Chars> canonical, compatible;
    // Has a key for each character with a row, but none for the Hangul syllables that addHangul
    // puts into canonical.
    std::map<uint32_t, int64_t> types;
    std::map<Pair, uint32_t> composites;
    std::set<uint32_t> seconds;  // the second characters of the pairs that compose

    explicit Decompositions(const std::vector<Fields>& rows) {
        for (const Fields& row : rows) {
            uint32_t ch = hex(row[0]);
            // Both signs mean a canonical mapping, but only "=" lets a pair compose again.
            // Anything else is the name of a compatibility type.
            bool isCanonical = row[1] == "=" || row[1] == "!";
            Chars chs = hexFrom(row, 2);
            types[ch] = isCanonical ? PB_UNICODE_CDMT_CANONICAL : valueOf(decompositionTypeNames, row[1]);
            (isCanonical ? canonical : compatible)[ch] = chs;
            // With "=" and the characters 41 300, the row for C0 makes the pair {0x41, 0x300}
            // compose to 0xC0.
            if (row[1] == "=" && chs.size() == 2) composites[{chs[0], chs[1]}] = ch;
        }
    }

    // Whether the characters are a starter and marks in canonical order, none of which decomposes further.
    bool isSimple(const Chars& chs, const std::vector<uint8_t>& classes) const {
        for (size_t i = 0; i < chs.size(); ++i) {
            if (types.contains(chs[i])) return false;
            bool isStarter = classes[chs[i]] == 0;
            if (isStarter != (i == 0)) return false;
            // Equal classes may follow each other, as canonical order leaves such marks as they
            // are.
            if (i > 0 && classes[chs[i]] < classes[chs[i - 1]]) return false;
        }
        return true;
    }

    // Has to run before addHangul: the syllables have no entry in types, so types.at would throw
    // for them.
    void writeTables(const std::vector<uint8_t>& classes) const {
        std::vector<std::pair<uint32_t, Chars>> mappings(canonical.begin(), canonical.end());
        mappings.insert(mappings.end(), compatible.begin(), compatible.end());
        // Long mappings come first, so that short ones can be found inside them.
        auto isLonger = [](auto& a, auto& b) { return a.second.size() > b.second.size(); };
        std::stable_sort(mappings.begin(), mappings.end(), isLonger);
        Chars map;
        std::vector<uint16_t> entries(charCount);
        // Row 0 is reserved for characters without a decomposition, whose entries stay 0. The
        // first row added gets number 1, and the text lists the rows in the order of their
        // numbers.
        std::map<std::string, uint16_t> known = {{"\n{0,0,0,0},", 0}};
        std::string text = known.begin()->first;
        for (auto& [ch, chs] : mappings) {
            check(!isUndecomposedMark(ch, classes[ch]), "a mark with a decomposition is new");
            std::ostringstream row;
            // The printed row is also the key, so characters with the same mapping, type and flag
            // share one row. The order of the values must match the fields of Decomposition.
            row << "\n{" << place(map, 0, chs) << "," << chs.size() << "," << types.at(ch) << ","
                << isSimple(chs, classes) << "},";
            auto [position, isNew] = known.emplace(row.str(), known.size());
            if (isNew) text += row.str();
            entries[ch] = position->second;
        }
        write("uint16_t decompositionTable[]", inTwoStages(entries, decompositionEnd));
        write("Decomposition decompositions[]", known.size() * sizeof(Decomposition), text);
        write("uint32_t decompositionMap[]", map);

        // A hash table in which a taken slot sends the pair on to the next one, from the last back
        // to the first. 0 marks a free slot, and the loop ends only at one, so there must be at
        // least as many slots as pairs.
        std::vector<uint64_t> slots(compositionSlots);
        for (auto& [pair, composite] : composites) {
            uint32_t slot = compositionSlot(pair.first, pair.second);
            while (slots[slot]) slot = (slot + 1) % compositionSlots;
            // A code point fits in 21 bits, so first, second and composite fill 63 bits without
            // touching each other.
            slots[slot] = uint64_t(pair.first) << 42 | uint64_t(pair.second) << 21 | composite;
        }
        write("uint64_t compositions[]", slots);
    }

    // The rest is about the normal forms, which know Hangul syllables too.
    void addHangul() {
        constexpr uint32_t firstSyllable = 0xAC00;
        constexpr uint32_t firstLeading = 0x1100;
        constexpr uint32_t firstVowel = 0x1161;
        constexpr uint32_t trailingBase = 0x11A7;  // one below the first, since number 0 means "none"
        constexpr uint32_t leadingCount = 19;
        constexpr uint32_t vowelCount = 21;
        constexpr uint32_t trailingCount = 28;

        // Syllables are numbered with the trailing consonant running fastest, then the vowel, then
        // the leading consonant.
        for (uint32_t i = 0; i < leadingCount * vowelCount * trailingCount; ++i) {
            uint32_t syllable = firstSyllable + i;
            uint32_t leading = i / trailingCount / vowelCount;
            uint32_t vowel = i / trailingCount % vowelCount;
            uint32_t trailing = i % trailingCount;
            Pair pair = {firstLeading + leading, firstVowel + vowel};
            // A syllable with a trailing consonant is a pair of the syllable without it and that
            // consonant: 0xAC01 is {0xAC00, 0x11A8}, while 0xAC00 is {0x1100, 0x1161}. So all
            // syllables fit into composites like other pairs.
            if (trailing) pair = {syllable - trailing, trailingBase + trailing};
            canonical[syllable] = {pair.first, pair.second};
            composites[pair] = syllable;
        }
        // Filled only here, when the pairs of both the database and Hangul are known. Before this,
        // isStable would miss characters that join the one in front of them.
        for (auto& [pair, composite] : composites) seconds.insert(pair.second);
    }

    // Follows mappings until no part has one that the form allows; the C and D forms use canonical
    // ones only. Marks come out in the order of the mappings and are not sorted by class. The data
    // must have no cycles, or this would not end.
    Chars decompose(uint32_t ch, int64_t form) const {
        auto found = canonical.find(ch);
        if (found == canonical.end()) {
            found = compatible.find(ch);
            bool isCanonicalForm = form == PB_UNICODE_NORMAL_FORM_C || form == PB_UNICODE_NORMAL_FORM_D;
            if (isCanonicalForm || found == compatible.end()) return {ch};
        }
        Chars chs;
        for (uint32_t part : found->second)
            for (uint32_t leaf : decompose(part, form)) chs.push_back(leaf);
        return chs;
    }

    bool isStable(uint32_t ch, int64_t form, const std::vector<uint8_t>& classes) const {
        Chars chs = decompose(ch, form);
        // Relies on the composing forms being numbered below D. A decomposing form leaves a
        // character alone only if it has no mapping to apply.
        if (form >= PB_UNICODE_NORMAL_FORM_D) return chs == Chars{ch};
        // A mark could change places with its neighbours, and the second character of a pair could
        // merge with the one before it, so neither is stable whatever follows.
        if (classes[chs[0]] || seconds.contains(chs[0])) return false;
        // Composes again from left to right. 0xAC01 decomposes to 0x1100 0x1161 0x11A8; the first
        // two give 0xAC00, and that with 0x11A8 gives 0xAC01 again, so it is stable. Pairs from
        // "!" rows are not in composites and fail here.
        uint32_t composed = chs[0];
        for (size_t i = 1; i < chs.size(); ++i) {
            auto found = composites.find({composed, chs[i]});
            if (found == composites.end()) return false;
            composed = found->second;
        }
        return composed == ch;
    }
};

struct Properties {
    std::vector<uint8_t> categories, classes, scripts;

    // Rows hold the first character of a range, the length of the range, a category, a combining
    // class and a script.
    explicit Properties(const std::vector<Fields>& rows)
        : categories(charCount), classes(charCount), scripts(charCount) {
        uint32_t digitsBegin = 0, digitsEnd = 0;
        for (const Fields& row : rows) {
            uint32_t begin = hex(row[0]);
            uint32_t end = begin + hex(row[1]);
            auto category = uint8_t(valueOf(categoryNames, row[2]));
            std::fill(&categories[begin], &categories[end], category);
            std::fill(&classes[begin], &classes[end], uint8_t(std::stoul(row[3])));
            std::fill(&scripts[begin], &scripts[end], uint8_t(valueOf(scriptNames, row[4])));
            if (category != PB_UNICODE_GENC_NUMBER_DECIMAL_DIGIT) continue;
            // A range that begins where the last digit range ended goes on counting, so a set
            // split over two rows stays whole: with 30 to 34 and 35 to 39, 0x35 still gets 5. This
            // needs rows in ascending order.
            if (begin != digitsEnd) digitsBegin = begin;  // sets of ten, one behind the other
            digitsEnd = end;
            // Replaces the category by firstDigit plus the digit's value, so that one table tells
            // both.
            for (uint32_t ch = begin; ch < end; ++ch) categories[ch] = uint8_t(firstDigit + (ch - digitsBegin) % 10);
        }
        // In writeTables a class and the stability flags share one byte. The flags include
        // stableForms, so no class may be above it.
        check(*std::max_element(classes.begin(), classes.end()) <= stableForms, "a combining class is too high");
    }

    void writeTables(const Decompositions& decompositions) const {
        std::vector<uint8_t> classEntries = classes;
        for (uint32_t ch = 0; ch < charCount; ++ch) {
            // A mark's entry must stay its plain class, so no flags may be mixed in. Surrogates
            // get none either and keep 0, like a starter that is stable in no form.
            if (classes[ch] || categories[ch] == PB_UNICODE_GENC_OTHER_SURROGATE) continue;
            for (int form = 0; form < 4; ++form)
                if (decompositions.isStable(ch, form, classes)) classEntries[ch] |= uint8_t(stableForms | 1 << form);
        }
        write("uint8_t categoryTable[]", inTwoStages(categories));
        write("uint8_t classTable[]", inTwoStages(classEntries));
        write("uint8_t scriptTable[]", inTwoStages(scripts));
    }
};

static void writeCharsets(const std::vector<Fields>& rows, const Decompositions& decompositions,
                          const std::vector<uint8_t>& classes) {
    using namespace pb::singlebyte;
    // The position in this list is the charset's number: 0 and 1 are built in, and the rows follow
    // from 2 on in file order. The count is checked below, but not the order.
    std::vector<Chars> charsets(2, Chars(256, undefined));
    for (uint32_t byte = 0; byte < 256; ++byte) charsets[1][byte] = byte;  // ISO 8859-1
    std::copy_n(charsets[1].begin(), 128, charsets[0].begin());            // ASCII
    for (const Fields& row : rows) {
        if (row.size() == 1) {  // an encoding of Unicode
            // Keeps the numbering without gaps, though such a charset has no table of single
            // bytes.
            charsets.emplace_back(256, undefined);
            continue;
        }
        // A row names its first byte and then gives characters up to byte FF; lower bytes are as
        // in ASCII. Starting at A0 it needs 96 values, and 80 to 9F stay undefined.
        Chars chs = charsets[0];
        uint32_t byte = hex(row[1]);
        for (size_t i = 2; i < row.size(); ++i) chs[byte++] = row[i] == "-" ? undefined : hex(row[i]);
        check(byte == 256, row[0] + " is not complete");
        charsets.push_back(chs);
    }
    check(charsets.size() == charsetCount, "a charset is missing");

    // The byte of each character, by code point / 128, then by charset, then by code point % 128.
    std::map<uint32_t, std::map<uint32_t, std::map<uint32_t, uint8_t>>> columns;
    for (uint32_t charset = 0; charset < charsetCount; ++charset)
        for (uint32_t byte = 256; byte-- > 0;)  // downwards, so that the lowest byte of a character wins
            if (uint32_t ch = charsets[charset][byte]; ch != undefined)
                columns[ch / 128][charset][ch % 128] = uint8_t(byte);

    // Blocks share their room where no code point needs two different bytes.
    std::vector<std::map<uint32_t, uint8_t>> blocks(1);
    // Columns without any character keep number 0, whose blocks are all block 0, the empty one.
    // Real columns are numbered from 1.
    std::vector<uint8_t> columnNumbers(0x10000 / 128);
    std::vector<uint8_t> blockNumbers(charsetCount);
    for (auto& [column, charsetBlocks] : columns) {
        columnNumbers[column] = uint8_t(blockNumbers.size() / charsetCount);
        blockNumbers.resize(blockNumbers.size() + charsetCount);
        for (auto& [charset, bytes] : charsetBlocks) {
            // A block fits if each character is either free in it or already has the same byte. If
            // one charset puts character 5 at 0x85, another with character 6 at 0x86 can join, but
            // not one with 5 at 0x90. So a byte found in a block does not prove that the charset
            // has the character; only charTable tells that.
            auto fits = [&bytes = bytes](auto& block) {
                return std::all_of(bytes.begin(), bytes.end(), [&](auto& entry) {
                    auto found = block.find(entry.first);
                    return found == block.end() || found->second == entry.second;
                });
            };
            auto block = std::find_if(blocks.begin() + 1, blocks.end(), fits);
            // Adding a block can move the others in memory, so the iterator must be taken anew
            // from emplace.
            if (block == blocks.end()) block = blocks.emplace(block);
            block->insert(bytes.begin(), bytes.end());
            // The column's numbers are the last charsetCount entries, as the resize above has just
            // added them.
            blockNumbers[blockNumbers.size() - charsetCount + charset] = uint8_t(block - blocks.begin());
        }
    }
    check(blocks.size() <= 256, "too many blocks of bytes");

    std::vector<uint16_t> chars;
    std::vector<uint16_t> sameBelow;
    std::vector<uint8_t> isStable;
    for (const Chars& charset : charsets) {
        chars.insert(chars.end(), charset.begin(), charset.end());
        auto isSame = [&](size_t count) {
            return std::equal(charset.begin(), charset.begin() + count, charsets[1].begin());
        };
        isStable.push_back(std::all_of(charset.begin(), charset.end(), [&](uint32_t ch) {
            return decompositions.isStable(ch, PB_UNICODE_NORMAL_FORM_C, classes);
        }));
        // The byte below which the charset equals ISO 8859-1: 0x100 for that charset itself, 0x80
        // for ASCII, and 0 for the encodings of Unicode, which are undefined throughout.
        sameBelow.push_back(isSame(0x100) ? 0x100 : isSame(0x80) ? 0x80 : 0);
    }
    std::vector<uint8_t> bytes(blocks.size() * 128);
    for (size_t i = 0; i < blocks.size(); ++i)
        for (auto& [ch, byte] : blocks[i]) bytes[i * 128 + ch] = byte;
    write("uint16_t sameTable[]", sameBelow);
    write("uint8_t stableTable[]", isStable);
    write("uint16_t charTable[]", chars);
    write("uint8_t columnTable[]", columnNumbers);
    write("uint8_t blockTable[]", blockNumbers);
    write("uint8_t byteTable[]", bytes);
}

// The order of the steps matters. The properties must be read before the decompositions are
// written, which need the combining classes, and Hangul comes between the decomposition tables,
// which leave it out, and the stability flags, which need it.
int main(int argc, char** argv) {
    check(argc == 3, "usage: unicode_tables data/unicode tables.cc");
    std::string data = argv[1];
    out.open(argv[2]);
    // A const at namespace scope is local to its file unless declared extern before, so the output
    // starts with the headers that declare the tables.
    out << "#include \"pb/charset/pb_charset_single_byte_tables.h\"\n#include \"pb/unicode/pb_unicode_lookup.h\"\n"
           "namespace pb::unicode {\n";
    std::vector<Fields> cases = readRows(data + "/case.txt");
    writeCaseMapping(cases, "u", "upperCase");
    writeCaseMapping(cases, "l", "lowerCase");
    writeCaseMapping(cases, "f", "caseFold");
    Decompositions decompositions(readRows(data + "/decomposition.txt"));
    Properties properties(readRows(data + "/properties.txt"));
    decompositions.writeTables(properties.classes);
    decompositions.addHangul();
    properties.writeTables(decompositions);
    out << "}\nnamespace pb::singlebyte {\n";
    writeCharsets(readRows(data + "/charsets.txt"), decompositions, properties.classes);
    out << "}\n";
    check(outSize < 300'000, std::to_string(outSize) + " bytes of tables are too many");
    // A stream stays failed after an error, so this one check covers opening and each write. The
    // flush brings out errors of text still in the buffer.
    check(out.flush().good(), "the tables cannot be written");
}
