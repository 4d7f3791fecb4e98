/*
 * Holds option tags as a set that keeps its order: a tag is appended when it is new, and can be
 * read by index or looked up. Decoding fails as a whole for one malformed tag, so presence in the
 * message has a test of its own.
 */
#include "sipsn/header/sipsn_header_require.h"
#include "sipsn/header/sipsn_word_list.h"

constexpr std::string_view headerName = "Require";

struct SipsnHeaderRequire : pb::Object<SipsnHeaderRequire, sipsn___sort_SIPSN_HEADER_REQUIRE> {
    sipsn::WordList words{sipsn::optionTags};

    auto operator<=>(const SipsnHeaderRequire&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderRequire, sipsnHeaderRequire, sipsn, SIPSN_HEADER_REQUIRE);

New<SipsnHeaderRequire> sipsnHeaderRequireCreate() { return pb::make<SipsnHeaderRequire>(); }

int64_t sipsnHeaderRequireOptionTagsLength(SipsnHeaderRequire* hdrRequire) {
    return sipsn::wordsOf(hdrRequire).length();
}

New<PbString> sipsnHeaderRequireOptionTagAt(SipsnHeaderRequire* hdrRequire, int64_t index) {
    return sipsn::wordsOf(hdrRequire).at(index);
}

int sipsnHeaderRequireHasOptionTag(SipsnHeaderRequire* hdrRequire, PbString* optionTag) {
    return sipsn::wordsOf(hdrRequire).has(optionTag);
}

void sipsnHeaderRequireSetOptionTag(Ref<SipsnHeaderRequire>* hdrRequire, PbString* optionTag) {
    // Setting "100rel" and then "100REL" leaves one tag, as the case does not count.
    PB_EDIT( hdrRequire ).words.appendIfNew(optionTag);
}

// Needed beside decoding, whose null stands for both absent and malformed. If this gives 1 and
// decoding gives null, the peer did require something, but it can't be read.
int sipsnHeaderRequirePresentInMessage(SipsnMessage* message) { return sipsn::linesOf(message).has(headerName); }

New<SipsnHeaderRequire> sipsnHeaderRequireTryDecodeFromMessage(SipsnMessage* message) {
    return sipsn::tryDecodeWords<SipsnHeaderRequire>(message, headerName);
}

void sipsnHeaderRequireEncodeToMessage(SipsnHeaderRequire* hdrRequire, Ref<SipsnMessage>* message) {
    sipsn::wordsOf(hdrRequire).encodeTo(message, headerName);
}
