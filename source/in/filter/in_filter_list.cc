// A slow reader may be in a table while that is filled anew. So all its words are atomic, and the reader asks again
// when the generation has changed meanwhile.
#include "in/filter/in_filter_list.h"
#include <algorithm>
#include <array>
#include <cstring>

namespace in {
// The bytes of an address or a mask, filled up with zeros.
using Words = std::array<uint64_t, 2>;

static Words wordsOf(std::span<const uint8_t> address) {
    Words words = {};
    if (address.size() == 4) memcpy(words.data(), address.data(), 4);
    else memcpy(words.data(), address.data(), 16);
    return words;
}

static Words maskOf(int64_t leadingBits) {
    uint8_t bytes[sizeof(Words)] = {};
    for (int64_t bit = 0; bit < leadingBits; ++bit) bytes[bit / 8] |= 0x80 >> bit % 8;
    Words words;
    memcpy(words.data(), bytes, sizeof bytes);
    return words;
}

struct FilterList::Table {
    struct Row {
        std::atomic<int64_t> version;
        std::atomic<uint64_t> value[2];  // masked
        std::atomic<uint64_t> mask[2];

        void set(InAddress* address, int64_t matchingBits) {
            Words words = wordsOf(bytes(address));
            Words maskWords = maskOf(matchingBits);
            version = inAddressVersion(address);
            for (size_t i = 0; i < words.size(); ++i) {
                value[i] = words[i] & maskWords[i];
                mask[i] = maskWords[i];
            }
        }

        bool admits(int64_t addressVersion, Words words) const {
            return (words[0] & mask[0]) == value[0] && (words[1] & mask[1]) == value[1] && version == addressVersion;
        }
    };

    std::vector<Row> rows;  // never resized
    std::atomic<size_t> usedRows = 0;

    explicit Table(size_t capacity) : rows(capacity) {}

    void fill(const std::vector<FilterRule>& rules) {
        size_t count = 0;
        for (const FilterRule& rule : rules) {
            int64_t allBits = 8 * inAddressLength(rule.address);
            if (rule.matchingBits > allBits) continue;  // no address has so many equal bits
            rows[count++].set(rule.address, rule.matchingBits == -1 ? allBits : rule.matchingBits);
        }
        usedRows = count;
    }

    bool admits(int64_t version, Words words) const {
        for (const Row& row : std::span(rows).first(usedRows))
            if (row.admits(version, words)) return true;
        return false;
    }
};

FilterList::FilterList() {
    for (std::atomic<Table*>& table : tables) table = allTables.emplace_back(std::make_unique<Table>(0)).get();
}

FilterList::~FilterList() = default;

bool FilterList::admits(std::span<const uint8_t> address) const {
    int64_t version = address.size() == 4 ? IN_ADDRESS_VERSION_4 : IN_ADDRESS_VERSION_6;
    Words words = wordsOf(address);
    while (true) {
        uint64_t before = generation;
        bool isAdmitted = tables[before % 2].load()->admits(version, words);
        if (generation == before) return isAdmitted;
    }
}

void FilterList::publish(const std::vector<FilterRule>& rules) {
    std::atomic<Table*>& spare = tables[(generation + 1) % 2];
    if (spare.load()->rows.size() < rules.size())
        spare = allTables.emplace_back(std::make_unique<Table>(2 * rules.size())).get();
    spare.load()->fill(rules);
    ++generation;
}
}  // namespace in
