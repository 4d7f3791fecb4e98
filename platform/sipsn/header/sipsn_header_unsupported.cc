/*
 * Holds the option tags that a message names as unsupported, with the same list and the same rules
 * as Require and Supported. It differs in how it is written: the tags share one line, which keeps
 * the message short however many there are.
 */
#include "sipsn/header/sipsn_header_unsupported.h"
#include "sipsn/header/sipsn_word_list.h"

constexpr std::string_view headerName = "Unsupported";

struct SipsnHeaderUnsupported : pb::Object<SipsnHeaderUnsupported, sipsn___sort_SIPSN_HEADER_UNSUPPORTED> {
    sipsn::WordList words{sipsn::optionTags};

    auto operator<=>(const SipsnHeaderUnsupported&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderUnsupported, sipsnHeaderUnsupported, sipsn, SIPSN_HEADER_UNSUPPORTED);

New<SipsnHeaderUnsupported> sipsnHeaderUnsupportedCreate() { return pb::make<SipsnHeaderUnsupported>(); }

int64_t sipsnHeaderUnsupportedOptionTagsLength(SipsnHeaderUnsupported* hdrUnsupported) {
    return sipsn::wordsOf(hdrUnsupported).length();
}

New<PbString> sipsnHeaderUnsupportedOptionTagAt(SipsnHeaderUnsupported* hdrUnsupported, int64_t index) {
    return sipsn::wordsOf(hdrUnsupported).at(index);
}

int sipsnHeaderUnsupportedHasOptionTag(SipsnHeaderUnsupported* hdrUnsupported, PbString* optionTag) {
    return sipsn::wordsOf(hdrUnsupported).has(optionTag);
}

// Because a known tag is not added again, a caller can pass on tags from a request without sorting
// out repeats: "foo", "FOO" and "foo" leave one.
void sipsnHeaderUnsupportedSetOptionTag(Ref<SipsnHeaderUnsupported>* hdrUnsupported, PbString* optionTag) {
    PB_EDIT( hdrUnsupported ).words.appendIfNew(optionTag);
}

New<SipsnHeaderUnsupported> sipsnHeaderUnsupportedTryDecodeFromMessage(SipsnMessage* message) {
    // The same strict decoding as for the other option tag headers, so one malformed tag makes the
    // result null.
    return sipsn::tryDecodeWords<SipsnHeaderUnsupported>(message, headerName);
}

// The tags are a stranger's. With a line for each, the answer could be several times as long as the request.
void sipsnHeaderUnsupportedEncodeToMessage(SipsnHeaderUnsupported* hdrUnsupported, Ref<SipsnMessage>* message) {
    // encodeTo, as Require and Supported use it, would repeat the header's name for each tag. For
    // tags of one letter the name "Unsupported", with 11 letters, would make up most of the text.
    sipsn::wordsOf(hdrUnsupported).encodeInOneLineTo(message, headerName);
}
