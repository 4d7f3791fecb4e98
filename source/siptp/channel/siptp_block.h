// Messages as they cross from one thread to another: their bytes lie one behind the other, and an entry for each says
// how long it is (size) and whatever else the other thread needs to know.
#pragma once
#include <string>
#include <vector>

namespace siptp {
template <class Entry> struct Block {
    std::string bytes;
    std::vector<Entry> entries;

    void add(Entry entry, std::string_view message) {
        entries.push_back(std::move(entry));
        bytes.append(message);
    }

    // Keeps the memory for the next round, unless a burst has made it large.
    void clear() {
        constexpr size_t mostBytesKept = 1024 * 1024;
        bytes.clear();
        entries.clear();
        if (bytes.capacity() + entries.capacity() * sizeof(Entry) <= mostBytesKept) return;
        bytes.shrink_to_fit();
        entries.shrink_to_fit();
    }
};
}  // namespace siptp
