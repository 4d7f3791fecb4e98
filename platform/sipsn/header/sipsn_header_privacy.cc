/*
 * Holds the header's tokens as a word list made for privacy values. Reading is lenient and writing
 * is strict: the tokens are gathered whatever divides them, and go out in a single line.
 */
#include "sipsn/header/sipsn_header_privacy.h"
#include "sipsn/header/sipsn_word_list.h"

constexpr std::string_view headerName = "Privacy";

struct SipsnHeaderPrivacy : pb::Object<SipsnHeaderPrivacy, sipsn___sort_SIPSN_HEADER_PRIVACY> {
    // The initializer gives each new object its kind of word, so Create and decoding begin with
    // the same empty list.
    sipsn::WordList words{sipsn::privValues};

    auto operator<=>(const SipsnHeaderPrivacy&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderPrivacy, sipsnHeaderPrivacy, sipsn, SIPSN_HEADER_PRIVACY);

New<SipsnHeaderPrivacy> sipsnHeaderPrivacyCreate() { return pb::make<SipsnHeaderPrivacy>(); }

int sipsnHeaderPrivacyHasPrivValue(SipsnHeaderPrivacy* hdrPriv, PbString* privValue) {
    return sipsn::wordsOf(hdrPriv).has(privValue);
}

void sipsnHeaderPrivacySetPrivValue(Ref<SipsnHeaderPrivacy>* hdrPriv, PbString* privValue) {
    PB_EDIT( hdrPriv ).words.appendIfNew(privValue);
}

New<SipsnHeaderPrivacy> sipsnHeaderPrivacyTryDecodeFromMessage(SipsnMessage* message) {
    Ref<SipsnHeaderPrivacy> header = pb::make<SipsnHeaderPrivacy>();
    // tryDecodeWords, which similar headers use, would refuse the whole header for one malformed
    // word. This call takes the tokens it finds, so "id, user" gives both "id" and "user". The new
    // object is dropped when the call fails.
    if (!header->words.decodeAllTokens(sipsn::linesOf(message), headerName)) return nullptr;
    return header;
}

void sipsnHeaderPrivacyEncodeToMessage(SipsnHeaderPrivacy* hdrPriv, Ref<SipsnMessage>* message) {
    sipsn::wordsOf(hdrPriv).encodeInOneLineTo(message, headerName);
}
