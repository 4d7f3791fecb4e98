/*
 * Keeps the words of one Accept-Resource-Priority header in a WordList, which does the work behind
 * each function here. A record starts empty or is decoded from a message, takes further words at
 * its end, and is written to a message under the same name. Unlike the entry lists of other
 * headers, the words are checked while decoding, so one malformed word costs the whole header.
 */
#include "sipsn/header/sipsn_header_accept_resource_priority.h"
#include "sipsn/header/sipsn_word_list.h"

constexpr std::string_view headerName = "Accept-Resource-Priority";

struct SipsnHeaderAcceptResourcePriority
    : pb::Object<SipsnHeaderAcceptResourcePriority, sipsn___sort_SIPSN_HEADER_ACCEPT_RESOURCE_PRIORITY> {
    // The list is built with the grammar of its words, so the functions below need not name it.
    sipsn::WordList words{sipsn::rvalues};

    auto operator<=>(const SipsnHeaderAcceptResourcePriority&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderAcceptResourcePriority, sipsnHeaderAcceptResourcePriority, sipsn,
               SIPSN_HEADER_ACCEPT_RESOURCE_PRIORITY);

New<SipsnHeaderAcceptResourcePriority> sipsnHeaderAcceptResourcePriorityCreate() {
    return pb::make<SipsnHeaderAcceptResourcePriority>();
}

int64_t sipsnHeaderAcceptResourcePriorityRvaluesLength(SipsnHeaderAcceptResourcePriority* hdrAcceptResourcePriority) {
    return sipsn::wordsOf(hdrAcceptResourcePriority).length();
}

New<PbString> sipsnHeaderAcceptResourcePriorityRvalueAt(SipsnHeaderAcceptResourcePriority* hdrAcceptResourcePriority,
                                                        int64_t index) {
    return sipsn::wordsOf(hdrAcceptResourcePriority).at(index);
}

void sipsnHeaderAcceptResourcePriorityAppendRvalue(Ref<SipsnHeaderAcceptResourcePriority>* hdrAcceptResourcePriority,
                                                   PbString* rvalue) {
    // The edit goes through the caller's reference and not through a plain pointer as in the
    // getters, because PB_EDIT needs the reference itself.
    PB_EDIT( hdrAcceptResourcePriority ).words.append(rvalue);
}

New<SipsnHeaderAcceptResourcePriority> sipsnHeaderAcceptResourcePriorityTryDecodeFromMessage(SipsnMessage* message) {
    return sipsn::tryDecodeWords<SipsnHeaderAcceptResourcePriority>(message, headerName);
}

void sipsnHeaderAcceptResourcePriorityEncodeToMessage(SipsnHeaderAcceptResourcePriority* hdrAcceptResourcePriority,
                                                      Ref<SipsnMessage>* message) {
    sipsn::wordsOf(hdrAcceptResourcePriority).encodeTo(message, headerName);
}
