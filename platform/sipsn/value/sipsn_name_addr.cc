#include "sipsn/value/sipsn_name_addr.h"
#include "sipsn/text/sipsn_escapes.h"
#include "sipsn/text/sipsn_params.h"
#include "sipsn/text/sipsn_text.h"

namespace sipsn {
// Takes the display name, if any, and the "<" behind it. Returns nothing when the address has no angle brackets.
static std::optional<std::string_view> takeNameAndBracket(Scanner& scanner) {
    Scanner ahead = scanner;
    std::string_view name = ahead.isAt('"') ? ahead.takeQuoted() : ahead.take(ahead.rest().find_first_of("\"<"));
    ahead.skipBlanks();
    if (!ahead.accept('<')) return std::nullopt;
    scanner = ahead;
    return name;
}

// A name without quotes should be tokens, but many peers leave the quotes out of any name: Müller & Co <sip:a@b>. The
// blanks between two words, a folded line among them, mean one blank.
static std::string withQuotes(std::string_view words) {
    std::string name;
    for (char ch : trimmed(words)) {
        if (!isBlank(ch)) name += ch;
        else if (!name.ends_with(' ')) name += ' ';
    }
    return name.empty() ? name : tokenOrQuoted(name);
}

bool NameAddr::decode(std::string_view text) {
    Scanner scanner(text);
    std::string_view iri;
    if (std::optional<std::string_view> name = takeNameAndBracket(scanner)) {
        iri = scanner.take(scanner.rest().find('>'));
        if (!scanner.accept('>')) return false;
        if (!name->starts_with('"')) writtenName = withQuotes(*name);
        else if (*name != "\"\"") writtenName = *name;
    } else {
        iri = trimmed(scanner.take(text.find(';')));
        if (iri.find('?') != iri.npos || iri.find(',') != iri.npos) return false;
    }
    iriText = iri;
    params = scanner.rest();
    return isIri(iri) && areParams(params);
}

std::string NameAddr::encode() const {
    std::string text;
    text.reserve(writtenName.size() + iriText.size() + params.size() + 3);
    if (hasDisplayName()) text.append(writtenName).append(" ");
    text += '<';
    appendEscapedIri(text, iriText);
    text += '>';
    text += params;
    return text;
}

void NameAddr::setIri(PbString* iri) {
    PB_CHECK( sipsnIriOk( iri ) );
    iriText = pb::text(iri);
}

New<PbString> NameAddr::displayName() const {
    if (!hasDisplayName()) return nullptr;
    return pb::string(unquoted(writtenName));
}

void NameAddr::setDisplayName(PbString* displayName) {
    PB_CHECK( sipsnDisplayNameOk( displayName ) );
    writtenName = tokenOrQuoted(pb::text(displayName));
}
}  // namespace sipsn
