// The header lines of a message or fragment, for this module only: one block of bytes, and for each line the places of
// its name and its value in it. A change appends its text to the block and points there; text that nothing points to
// any more is left behind when the block has to grow.
//
// Every name is a token, and every value is strict UTF-8 without CR and LF. What the getters return is lent until the
// next change. A name is looked up in any of its spellings.
#pragma once
#include <bitset>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <vector>
#include "sipsn/message/sipsn_header_name.h"

namespace sipsn {
class HeaderLines {
public:
    static constexpr size_t none = size_t(-1);

    HeaderLines() = default;
    HeaderLines(const HeaderLines& other);

    // Reads a stranger's lines, up to and including the empty one, into an object that has none yet. Bytes in a value
    // that are not UTF-8 are read as Latin-1. Returns how many bytes the lines were, or 0 when they are malformed or
    // the empty line is missing.
    size_t decode(std::string_view text);

    size_t size() const { return lines.size(); }

    std::string_view nameAt(size_t index) const { return fullName(textAt(lines[index].name)); }

    std::string_view valueAt(size_t index) const { return textAt(lines[index].value); }

    // The index of the first line of that name, and of the next line with the name of a given one; or none.
    size_t find(const HeaderName& name) const { return presentKeys[name.key] ? search(name, 0) : none; }

    size_t findNext(size_t index) const {
        return repeatedKeys[lines[index].key] ? search(nameAt(index), index + 1) : none;
    }

    bool has(const HeaderName& name) const { return find(name) != none; }

    // These replace all lines of the name, at the place of the first. A new Via goes first, other new names last.
    void set(std::string_view name, std::string_view value);
    void set(std::string_view name, std::span<const std::string> values);
    void copyFrom(const HeaderLines& source, const HeaderName& name);  // the source is another object

    void remove(const HeaderName& name) { replace(name, 0); }

    // The new value is the pieces one after the other. They may be lent by this object.
    void setValueAt(size_t index, std::initializer_list<std::string_view> pieces);

private:
    struct Place {
        uint32_t offset = 0;
        uint32_t length = 0;
    };

    struct Line {
        Place name;
        Place value;
        uint32_t key = 0;  // of the name
    };

    std::string bytes;  // empty, or on the heap: a lent text stays where it is when the string is moved
    std::vector<Line> lines;

    // The keys that one line, and that two lines have or once had. They spare most searches.
    std::bitset<HeaderName::keyCount> presentKeys;
    std::bitset<HeaderName::keyCount> repeatedKeys;

    std::string_view textAt(Place place) const { return {bytes.data() + place.offset, place.length}; }

    size_t search(const HeaderName& name, size_t from) const;
    void noteKey(uint32_t key);
    [[nodiscard]] std::string makeRoom(size_t count);
    std::string moveToNewBlock(size_t room);
    Place append(std::string_view text);
    std::span<Line> replace(const HeaderName& name, size_t count);
    void copyAsUtf8(std::string_view text);
    void unfold(Place& value);
};
}  // namespace sipsn
