// Regular expressions for tests. std::regex gives false warnings when g++ 12 builds it with the address sanitizer.
#pragma once
#include <regex.h>
#include <string>

// Whether a POSIX extended expression is found anywhere in the text. "^" and "$" stand for the ends of the whole text.
inline bool hasPattern(const std::string& text, const std::string& pattern) {
    regex_t compiled;
    if (regcomp(&compiled, pattern.c_str(), REG_EXTENDED | REG_NOSUB) != 0) return false;
    bool isFound = regexec(&compiled, text.c_str(), 0, nullptr, 0) == 0;
    regfree(&compiled);
    return isFound;
}
