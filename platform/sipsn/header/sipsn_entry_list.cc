/*
 * Splits the lines of a list header into entry texts without parsing them. EntryList::decode walks
 * all lines of one name and has firstEntryLength measure each entry in turn, so that a comma in a
 * quoted name or a bracketed address divides nothing.
 */
#include "sipsn/header/sipsn_entry_list.h"
#include "sipsn/text/sipsn_scanner.h"

namespace sipsn {
size_t firstEntryLength(std::string_view line) {
    if (line.find(',') == line.npos) return line.size();
    char closer = 0;  // what ends the quotes or brackets that are open
    for (size_t i = 0; i < line.size(); ++i) {
        char ch = line[i];
        // Steps over the escaped character, since \" must not close the quotes.
        if (closer == '"' && ch == '\\') ++i;
        else if (closer != 0) closer = ch == closer ? '\0' : closer;
        else if (ch == '"') closer = '"';
        else if (ch == '<') closer = '>';
        else if (ch == ',') return i;
    }
    // Quotes or brackets that never close take the rest of the line.
    return line.size();
}

bool EntryList::decode(const HeaderLines& lines, std::string_view name) {
    size_t first = lines.find(name);
    for (size_t i = first; i != lines.none; i = lines.findNext(i)) {
        Scanner scanner(trimmed(lines.valueAt(i)));
        if (scanner.atEnd()) continue;
        // The body runs once more after each comma, so "a,,b" gives "a", "" and "b", and "a,"
        // gives "a" and "".
        do {
            texts.emplace_back(trimmed(scanner.take(firstEntryLength(scanner.rest()))));
        } while (scanner.accept(','));
    }
    return first != lines.none;
}

std::string_view EntryList::at(int64_t index) const {
    PB_CHECK( index >= 0 && index < length() );
    return texts[size_t(index)];
}

void EntryList::setAt(int64_t index, std::string text) {
    PB_CHECK( index >= 0 && index < length() );
    texts[size_t(index)] = std::move(text);
}
}  // namespace sipsn
