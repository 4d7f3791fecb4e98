/*
 * Keeps priority values as an ordered list of words that can be read by index and appended to.
 * Unlike the option tag headers it has no lookup and no test for duplicates, so comparing and
 * ranking the values is left to the caller.
 */
#include "sipsn/header/sipsn_header_resource_priority.h"
#include "sipsn/header/sipsn_word_list.h"

constexpr std::string_view headerName = "Resource-Priority";

struct SipsnHeaderResourcePriority
    : pb::Object<SipsnHeaderResourcePriority, sipsn___sort_SIPSN_HEADER_RESOURCE_PRIORITY> {
    // The rvalues kind sets which words are well formed: "wps.3" is, while "wps" without a dot and
    // a priority is not.
    sipsn::WordList words{sipsn::rvalues};

    auto operator<=>(const SipsnHeaderResourcePriority&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderResourcePriority, sipsnHeaderResourcePriority, sipsn, SIPSN_HEADER_RESOURCE_PRIORITY);

New<SipsnHeaderResourcePriority> sipsnHeaderResourcePriorityCreate() { return pb::make<SipsnHeaderResourcePriority>(); }

int64_t sipsnHeaderResourcePriorityRvaluesLength(SipsnHeaderResourcePriority* hdrResourcePriority) {
    return sipsn::wordsOf(hdrResourcePriority).length();
}

New<PbString> sipsnHeaderResourcePriorityRvalueAt(SipsnHeaderResourcePriority* hdrResourcePriority, int64_t index) {
    return sipsn::wordsOf(hdrResourcePriority).at(index);
}

void sipsnHeaderResourcePriorityAppendRvalue(Ref<SipsnHeaderResourcePriority>* hdrResourcePriority, PbString* rvalue) {
    // Uses append and not appendIfNew, so a value that is already in the list is added again.
    PB_EDIT( hdrResourcePriority ).words.append(rvalue);
}

New<SipsnHeaderResourcePriority> sipsnHeaderResourcePriorityTryDecodeFromMessage(SipsnMessage* message) {
    // One bad word spoils the header: "wps.3, wps" gives null, not a list with one value.
    return sipsn::tryDecodeWords<SipsnHeaderResourcePriority>(message, headerName);
}

void sipsnHeaderResourcePriorityEncodeToMessage(SipsnHeaderResourcePriority* hdrResourcePriority,
                                                Ref<SipsnMessage>* message) {
    sipsn::wordsOf(hdrResourcePriority).encodeTo(message, headerName);
}
