/*
 * Reads and edits parameters directly in their written text. takeParam takes one parameter from a
 * scanner, and the other functions call it in a loop, up to the end or to the first text that is
 * malformed. Changes build a new string in which untouched parameters are copied with their blanks
 * and case.
 */
#include "sipsn/text/sipsn_params.h"

static std::string_view takeValue(sipsn::Scanner& scanner, std::string_view name) {
    static constexpr sipsn::CharSet receivedChars = sipsn::tokenChars.with(":");  // IPv6 stands there without brackets
    if (scanner.isAt('"')) return scanner.takeQuoted();
    if (scanner.isAt('[')) return scanner.takeHost();
    return scanner.take(sipsn::equalsWithoutCase(name, "received") ? receivedChars : sipsn::tokenChars);
}

std::optional<sipsn::Param> sipsn::takeParam(Scanner& scanner) {
    // Works on a copy, so that each early return leaves the caller's scanner unmoved.
    Scanner ahead = scanner;
    if (!ahead.acceptSeparator(';')) return std::nullopt;
    std::string_view name = ahead.take(tokenChars);
    if (name.empty()) return std::nullopt;

    std::string_view value;
    if (ahead.acceptSeparator('=')) {
        value = takeValue(ahead, name);
        // Refuses "tag=" and an unclosed quote. A pair of quotes with nothing between them passes,
        // since the value includes the quotes.
        if (value.empty()) return std::nullopt;
    }
    std::string_view text = ahead.since(scanner.rest());
    scanner = ahead;
    return Param{text, name, value};
}

bool sipsn::areParams(std::string_view text) {
    Scanner scanner(text);
    while (!scanner.atEnd())
        if (!takeParam(scanner)) return false;
    return true;
}

std::optional<sipsn::Param> sipsn::findParam(std::string_view params, std::string_view name) {
    Scanner scanner(params);
    while (std::optional<Param> param = takeParam(scanner))
        if (equalsWithoutCase(param->name, name)) return param;
    return std::nullopt;
}

// The replacement stands for the first parameter of that name, or goes last.
static void replaceParam(std::string& params, std::string_view name, std::string_view replacement) {
    std::string result;
    sipsn::Scanner scanner(params);
    while (std::optional<sipsn::Param> param = takeParam(scanner)) {
        // The exchange empties the replacement at its first use, so later parameters of that name
        // vanish: setting tag to 3 in ";tag=1;lr;TAG=2" gives ";tag=3;lr".
        if (sipsn::equalsWithoutCase(param->name, name)) result += std::exchange(replacement, "");
        else result += param->text;
    }
    result += replacement;
    // Assigned only after the loop, because the scanner's views point into params.
    params = std::move(result);
}

void sipsn::setParam(std::string& params, std::string_view name, std::string_view value) {
    std::string param = ";";
    param += name;
    if (!value.empty()) param += '=';
    param += value;
    replaceParam(params, name, param);
}

void sipsn::deleteParam(std::string& params, std::string_view name) { replaceParam(params, name, ""); }
