/*
 * Holds the option tags a message lists as supported, without repeats and in the order they were
 * added. The work is done by sipsn::WordList, which the optionTags kind tells what a valid word
 * is.
 */
#include "sipsn/header/sipsn_header_supported.h"
#include "sipsn/header/sipsn_word_list.h"

constexpr std::string_view headerName = "Supported";

struct SipsnHeaderSupported : pb::Object<SipsnHeaderSupported, sipsn___sort_SIPSN_HEADER_SUPPORTED> {
    sipsn::WordList words{sipsn::optionTags};

    auto operator<=>(const SipsnHeaderSupported&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderSupported, sipsnHeaderSupported, sipsn, SIPSN_HEADER_SUPPORTED);

New<SipsnHeaderSupported> sipsnHeaderSupportedCreate() { return pb::make<SipsnHeaderSupported>(); }

int64_t sipsnHeaderSupportedOptionTagsLength(SipsnHeaderSupported* hdrSupported) {
    return sipsn::wordsOf(hdrSupported).length();
}

// Valid indexes run from 0 to the length less one. An empty header has length 0 and so no valid
// index.
New<PbString> sipsnHeaderSupportedOptionTagAt(SipsnHeaderSupported* hdrSupported, int64_t index) {
    return sipsn::wordsOf(hdrSupported).at(index);
}

int sipsnHeaderSupportedHasOptionTag(SipsnHeaderSupported* hdrSupported, PbString* optionTag) {
    return sipsn::wordsOf(hdrSupported).has(optionTag);
}

void sipsnHeaderSupportedSetOptionTag(Ref<SipsnHeaderSupported>* hdrSupported, PbString* optionTag) {
    PB_EDIT( hdrSupported ).words.appendIfNew(optionTag);
}

New<SipsnHeaderSupported> sipsnHeaderSupportedTryDecodeFromMessage(SipsnMessage* message) {
    // Null covers both an absent header and a malformed tag, and there is no separate test for
    // presence here. A header without tags is neither: it gives an object of length 0.
    return sipsn::tryDecodeWords<SipsnHeaderSupported>(message, headerName);
}

void sipsnHeaderSupportedEncodeToMessage(SipsnHeaderSupported* hdrSupported, Ref<SipsnMessage>* message) {
    sipsn::wordsOf(hdrSupported).encodeTo(message, headerName);
}
