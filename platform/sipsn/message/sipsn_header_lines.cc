#include "sipsn/message/sipsn_header_lines.h"
#include "pb/sys/pb_utf8_strict.h"
#include "sipsn/text/sipsn_escapes.h"
#include "sipsn/text/sipsn_scanner.h"

namespace sipsn {
// What a block and the table begin with: enough for a usual response, and for the changes to a received request.
constexpr size_t usualBlockSize = 768;
constexpr size_t roomForChanges = 192;
constexpr size_t usualLineCount = 24;

// A block that has to grow gets twice the size that it needs, but a larger one than this only a little more: thousands
// of such messages may wait for peers that don't read.
constexpr size_t largeBlockSize = 4096;

HeaderLines::HeaderLines(const HeaderLines& other)
    : lines(other.lines), presentKeys(other.presentKeys), repeatedKeys(other.repeatedKeys) {
    bytes.reserve(other.bytes.size() + roomForChanges);
    bytes = other.bytes;
}

// The length of the header line that the text begins with, its continuation lines included and its last CRLF not.
// None when that CRLF is missing, or a CR or LF stands alone.
static size_t lineLength(std::string_view text, bool& isFolded) {
    size_t begin = 0;
    while (true) {
        size_t end = text.find('\r', begin);
        if (end == text.npos || text.find('\n', begin) != end + 1) return HeaderLines::none;
        begin = end + 2;
        if (begin == text.size() || !isBlank(text[begin])) return end;
        isFolded = true;
    }
}

size_t HeaderLines::decode(std::string_view text) {
    auto placeOf = [text](std::string_view part) {
        return Place{uint32_t(part.data() - text.data()), uint32_t(part.size())};
    };
    lines.reserve(usualLineCount);
    bool isFolded = false;
    std::string_view rest = text;
    while (!rest.starts_with("\r\n")) {
        size_t length = lineLength(rest, isFolded);
        if (length == none) return 0;
        Scanner scanner(rest.substr(0, length));
        std::string_view name = scanner.take(tokenChars);
        if (name.empty() || !scanner.acceptSeparator(':')) return 0;
        lines.push_back({placeOf(name), placeOf(trimmed(scanner.rest())), HeaderName(name).key});
        noteKey(lines.back().key);
        rest.remove_prefix(length + 2);
    }

    std::string_view all = text.substr(0, text.size() - rest.size());
    bytes.reserve(all.size() + roomForChanges);
    if (pb::isStrictUtf8(all)) bytes = all;
    else copyAsUtf8(all);
    if (isFolded)
        for (Line& line : lines) unfold(line.value);
    return all.size() + 2;
}

// Copies the names and values from the text in which their places are.
void HeaderLines::copyAsUtf8(std::string_view text) {
    for (Line& line : lines) {
        line.name = append(text.substr(line.name.offset, line.name.length));
        size_t begin = bytes.size();
        appendUtf8OrLatin1(bytes, text.substr(line.value.offset, line.value.length));
        line.value = {uint32_t(begin), uint32_t(bytes.size() - begin)};
    }
}

// Overwrites the line breaks in a value with blanks, so that nothing behind them moves.
void HeaderLines::unfold(Place& value) {
    for (char& ch : std::span(bytes).subspan(value.offset, value.length))
        if (ch == '\r' || ch == '\n') ch = ' ';
    std::string_view text = trimmed(textAt(value));
    value = {uint32_t(text.data() - bytes.data()), uint32_t(text.size())};
}

size_t HeaderLines::search(const HeaderName& name, size_t from) const {
    for (const Line& line : std::span(lines).subspan(from)) {
        if (line.key != name.key) continue;
        std::string_view full = fullName(textAt(line.name));
        if (full == name.full || equalsWithoutCase(full, name.full)) return size_t(&line - lines.data());
    }
    return none;
}

// Called for each new line.
void HeaderLines::noteKey(uint32_t key) {
    if (presentKeys[key]) repeatedKeys[key] = true;
    presentKeys[key] = true;
}

// Makes sure that so many bytes can be appended without moving the block. When that takes a new block, the old one is
// returned: the caller keeps it for as long as it reads texts that were lent from it.
std::string HeaderLines::makeRoom(size_t count) {
    if (!bytes.empty() && bytes.capacity() - bytes.size() >= count) return {};
    return moveToNewBlock(count);
}

std::string HeaderLines::moveToNewBlock(size_t room) {
    size_t needed = room;
    for (const Line& line : lines) needed += size_t(line.name.length) + line.value.length;
    PB_CHECK_MESSAGE("header too long", needed < UINT32_MAX / 4);

    std::string old = std::exchange(bytes, {});
    size_t roomToGrow = needed < largeBlockSize ? needed : needed / 32;
    bytes.reserve(std::max(needed + roomToGrow, usualBlockSize));
    for (Line& line : lines) {
        line.name = append({old.data() + line.name.offset, line.name.length});
        line.value = append({old.data() + line.value.offset, line.value.length});
    }
    return old;
}

HeaderLines::Place HeaderLines::append(std::string_view text) {
    Place place = {uint32_t(bytes.size()), uint32_t(text.size())};
    bytes += text;
    return place;
}

// Removes the lines of the name, and returns new ones in their place. The caller fills in their name and value.
std::span<HeaderLines::Line> HeaderLines::replace(const HeaderName& name, size_t count) {
    size_t index = find(name);
    if (index == none) {
        index = equalsWithoutCase(name.full, "Via") ? 0 : lines.size();
    } else if (count == 1 && findNext(index) == none) {
        return std::span(lines).subspan(index, 1);
    } else {
        auto hasName = [&](const Line& line) { return equalsWithoutCase(fullName(textAt(line.name)), name.full); };
        lines.erase(std::remove_if(lines.begin() + ptrdiff_t(index), lines.end(), hasName), lines.end());
    }

    Line line = {{}, {}, name.key};
    if (lines.empty()) lines.reserve(usualLineCount);
    if (count == 1 && index == lines.size()) lines.push_back(line);  // as a response is built
    else lines.insert(lines.begin() + ptrdiff_t(index), count, line);
    for (size_t i = 0; i < count; ++i) noteKey(name.key);
    return std::span(lines).subspan(index, count);
}

void HeaderLines::set(std::string_view name, std::string_view value) {
    std::string old = makeRoom(name.size() + value.size());
    Line& line = replace(name, 1)[0];
    line.name = append(name);
    line.value = append(value);
}

void HeaderLines::set(std::string_view name, std::span<const std::string> values) {
    size_t byteCount = name.size();
    for (const std::string& value : values) byteCount += value.size();
    std::string old = makeRoom(byteCount);

    Place namePlace = append(name);
    auto value = values.begin();
    for (Line& line : replace(name, values.size())) {
        line.name = namePlace;
        line.value = append(*value++);
    }
}

void HeaderLines::copyFrom(const HeaderLines& source, const HeaderName& name) {
    size_t from = source.find(name);
    if (from == none) return;
    size_t lineCount = 0;
    size_t byteCount = source.nameAt(from).size();
    for (size_t i = from; i != none; i = source.findNext(i)) {
        ++lineCount;
        byteCount += source.valueAt(i).size();
    }
    std::string old = makeRoom(byteCount);

    Place namePlace = append(source.nameAt(from));
    for (Line& line : replace(name, lineCount)) {
        line.name = namePlace;
        line.value = append(source.valueAt(from));
        from = source.findNext(from);
    }
}

void HeaderLines::setValueAt(size_t index, std::initializer_list<std::string_view> pieces) {
    size_t length = 0;
    for (std::string_view piece : pieces) length += piece.size();
    std::string old = makeRoom(length);

    lines[index].value = {uint32_t(bytes.size()), uint32_t(length)};
    for (std::string_view piece : pieces) bytes += piece;
}
}  // namespace sipsn
