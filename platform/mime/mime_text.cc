#include <algorithm>
#include "mime/mime_inner.h"

mime::Line mime::takeLine(std::string_view& rest) {
    size_t feed = std::min(rest.find('\n'), rest.size());
    size_t length = feed < rest.size() && feed > 0 && rest[feed - 1] == '\r' ? feed - 1 : feed;
    size_t next = std::min(feed + 1, rest.size());
    Line line{rest.substr(0, length), rest.substr(length, next - length)};
    rest.remove_prefix(next);
    return line;
}

bool mime::isBlank(char c) { return c == ' ' || c == '\t'; }

std::string_view mime::trim(std::string_view text) {
    while (!text.empty() && isBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && isBlank(text.back())) text.remove_suffix(1);
    return text;
}

std::string mime::toLower(std::string_view ascii) {
    std::string lower(ascii);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return lower;
}
