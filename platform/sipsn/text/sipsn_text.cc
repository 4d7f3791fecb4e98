/*
 * Tests texts against the character sets and grammar of this module, and turns display names and
 * reason phrases into their written form and back. The tests only give a verdict and leave the
 * reaction to the caller. Both encoders run the matching test first, so a setter and an encoder
 * agree on what is allowed.
 */
#include "sipsn/text/sipsn_text.h"
#include "sipsn/text/sipsn_escapes.h"
#include "sipsn/text/sipsn_grammar.h"

// An empty text passes, as it has no character that could fail.
static bool isOneLine(PbString* text) {
    return std::ranges::none_of(pb::chars(text), [](uint32_t ch) { return ch == '\r' || ch == '\n'; });
}

// A surrogate has no UTF-8 form, so the text that would be tested and sent is another one.
static bool hasSurrogate(PbString* text) {
    return std::ranges::any_of(pb::chars(text), [](uint32_t ch) { return ch >= 0xD800 && ch <= 0xDFFF; });
}

int sipsnVersionIsSip(PbString* version) { return !hasSurrogate(version) && sipsn::isSipVersion(pb::text(version)); }

int sipsnTransportOk(PbString* transport) { return sipsn::tokenChars.spells(pb::chars(transport)); }

int sipsnBranchOk(PbString* branch) { return sipsn::tokenChars.spells(pb::chars(branch)); }

int sipsnEpidOk(PbString* epid) { return pbStringLength(epid) <= 16 && sipsn::alphanumChars.spells(pb::chars(epid)); }

int sipsnIriOk(PbString* iri) { return !hasSurrogate(iri) && sipsn::isIri(pb::text(iri)); }

int sipsnDisplayNameOk(PbString* displayName) { return isOneLine(displayName); }

int sipsnReasonPhraseOk(PbString* reasonPhrase) { return isOneLine(reasonPhrase); }

int sipsnReasonTextOk(PbString* text) { return isOneLine(text); }

New<PbString> sipsn___DisplayNameEncode(PbString* displayName) {
    // A CR or LF would split the header line even inside quotes, so it must be stopped before the
    // name is written.
    PB_CHECK( sipsnDisplayNameOk( displayName ) );
    return pb::string(sipsn::tokenOrQuoted(pb::text(displayName)));
}

New<PbString> sipsn___ReasonPhraseEncode(PbString* reasonPhrase) {
    PB_CHECK( sipsnReasonPhraseOk( reasonPhrase ) );
    return pb::string(sipsn::escapedPhrase(pb::text(reasonPhrase)));
}

New<PbString> sipsn___ReasonPhraseDecode(PbString* text) { return pb::string(sipsn::unescapedPhrase(pb::text(text))); }

New<PbString> sipsn::versionOrMethod(std::string_view text) {
    static constexpr std::string_view usual[] = {"SIP/2.0",  "INVITE", "ACK",    "BYE",      "OPTIONS",
                                                 "REGISTER", "CANCEL", "NOTIFY", "SUBSCRIBE"};
    // Filled on the first call. C++ lets one thread do this while others wait, and after that the
    // array is only read.
    static const auto shared = [] {
        std::array<PbString*, std::size(usual)> strings;
        // Keeps the order of the list above, so that a position found there is also the position
        // here.
        for (size_t i = 0; i < strings.size(); ++i) strings[i] = pb::makeImmortal(pb::string(usual[i]));
        return strings;
    }();
    // Case counts: "BYE" is found at position 3 and gives shared[3], while "bye" gets a new
    // string.
    auto found = std::ranges::find(usual, text);
    return found == std::end(usual) ? pb::string(text) : New(shared[size_t(found - usual)]);
}
