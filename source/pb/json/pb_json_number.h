// The grammar of JSON numbers, for bytes as well as code points. Each function returns the length of its part of a
// number at the start of the text from p to end, or 0 if the text does not begin with that part. Any thread may call.
#pragma once
#include <algorithm>
#include <cstdint>

namespace pb {
template <class Char> int64_t skipDigits(const Char* p, const Char* end) {
    return std::find_if_not(p, end, [](Char ch) { return ch >= '0' && ch <= '9'; }) - p;
}

template <class Char> int64_t skipJsonInt(const Char* p, const Char* end) {
    return p < end && *p == '0' ? 1 : skipDigits(p, end);
}

template <class Char> int64_t skipJsonFrac(const Char* p, const Char* end) {
    if (p == end || *p != '.') return 0;
    int64_t digits = skipDigits(p + 1, end);
    return digits ? 1 + digits : 0;
}

template <class Char> int64_t skipJsonExp(const Char* p, const Char* end) {
    if (p == end || (*p != 'e' && *p != 'E')) return 0;
    const Char* first = p + 1;
    if (first < end && (*first == '-' || *first == '+')) ++first;
    int64_t digits = skipDigits(first, end);
    return digits ? first - p + digits : 0;
}

template <class Char> int64_t skipJsonNumber(const Char* p, const Char* end) {
    const Char* at = p;
    if (at < end && *at == '-') ++at;
    int64_t length = skipJsonInt(at, end);
    if (!length) return 0;
    at += length;
    at += skipJsonFrac(at, end);
    at += skipJsonExp(at, end);
    return at - p;
}
}  // namespace pb
