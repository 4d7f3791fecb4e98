// The spellings of a header's name, for this module only.
#pragma once
#include <string>
#include <string_view>

namespace sipsn {
std::string_view nameOfShortForm(std::string_view letter);  // the letter itself when it stands for nothing

// The name with a short form written out. Two such names mean the same header when they differ only in case.
inline std::string_view fullName(std::string_view name) { return name.size() == 1 ? nameOfShortForm(name) : name; }

std::string normalName(std::string_view name);
}  // namespace sipsn
