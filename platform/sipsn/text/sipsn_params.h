// Parameters in their written form, such as ";tag=1;lr", for this module only. Keeping them so costs nothing for those
// that nobody asks for, and repeats unknown ones exactly. Names are compared without case.
#pragma once
#include <optional>
#include "sipsn/text/sipsn_scanner.h"

namespace sipsn {
struct Param {
    std::string_view text;  // all of it, with the ";" and the blanks before that
    std::string_view name;
    std::string_view value;  // a token, a host or a quoted string with its quotes; empty when there is none
};

// Returns nothing, and leaves the scanner where it is, unless a well-formed parameter comes next.
std::optional<Param> takeParam(Scanner& scanner);

// Whether the text is nothing but parameters. The functions below need such a text.
bool areParams(std::string_view text);

std::optional<Param> findParam(std::string_view params, std::string_view name);  // the first of that name

// The value is in its written form, or empty for none. The parameter takes the place of the first of its name, or the
// last place, and others of its name are deleted.
void setParam(std::string& params, std::string_view name, std::string_view value);
void deleteParam(std::string& params, std::string_view name);
}  // namespace sipsn
