// Damaged data for decoders, which must end in a value or an error, and soon. Each file beside this one adds a target.
#pragma once
#include <string>
#include <vector>

namespace fuzz {
struct Target {
    const char* name;
    std::vector<std::string> (*samples)();  // good input, to be damaged; called when all modules are loaded
    std::vector<std::string> tokens;        // what is worth more than "x" in this syntax; a NUL byte is always one
    std::vector<std::string> beginnings;    // each is fed with 100,000 bytes of each token behind it
    void (*feed)(std::string_view data);
};

bool add(Target target);                                // returns true, for a static initialiser
std::vector<std::string> split(std::string_view list);  // at each "|"

// Shows the input and ends the program.
[[noreturn]] void fail(const char* what, std::string_view data);
}  // namespace fuzz
