// The spellings of a header's name, for this module only.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace sipsn {
std::string_view nameOfShortForm(std::string_view letter);  // the letter itself when it stands for nothing

// The name with a short form written out. Two such names mean the same header when they differ only in case.
inline std::string_view fullName(std::string_view name) { return name.size() == 1 ? nameOfShortForm(name) : name; }

std::string normalName(std::string_view name);

// A name that is to be looked up. Its text is lent.
struct HeaderName {
    static constexpr uint32_t keyCount = 64;

    std::string_view full;

    // The same for all spellings of a name. Its factors were chosen so that the usual names get different keys.
    uint32_t key = 0;

    HeaderName(std::string_view name) : full(fullName(name)) {
        constexpr uint32_t caseBit = 0x20;
        if (full.empty()) return;
        uint32_t first = uint8_t(full.front()) | caseBit;
        uint32_t last = uint8_t(full.back()) | caseBit;
        key = (5 * first + 18 * last + uint32_t(full.size())) % keyCount;
    }

    HeaderName(const char* name) : HeaderName(std::string_view(name)) {}

    HeaderName(const std::string& name) : HeaderName(std::string_view(name)) {}
};
}  // namespace sipsn
