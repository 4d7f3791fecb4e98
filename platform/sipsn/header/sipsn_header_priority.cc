/*
 * Keeps the header's value as one word and moves it between an object and the header lines of a
 * message. The four fixed values and a decoded word share one type, so a word with no function of
 * its own here still decodes, encodes and compares. Callers ask which value they hold through the
 * Is functions, which all go through says().
 */
#include "sipsn/header/sipsn_header_priority.h"
#include "sipsn/message/sipsn_message_record.h"
#include "sipsn/text/sipsn_grammar.h"

constexpr std::string_view headerName = "Priority";

struct SipsnHeaderPriority : pb::Object<SipsnHeaderPriority, sipsn___sort_SIPSN_HEADER_PRIORITY> {
    // The case is kept as received. "Urgent" therefore passes sipsnHeaderPriorityIsUrgent, yet the
    // comparison below tells it apart from "urgent", since std::string compares by exact
    // characters.
    std::string word;

    explicit SipsnHeaderPriority(std::string_view word) : word(word) {}

    auto operator<=>(const SipsnHeaderPriority&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderPriority, sipsnHeaderPriority, sipsn, SIPSN_HEADER_PRIORITY);

New<SipsnHeaderPriority> sipsnHeaderPriorityCreateNonUrgent() { return pb::make<SipsnHeaderPriority>("non-urgent"); }

New<SipsnHeaderPriority> sipsnHeaderPriorityCreateNormal() { return pb::make<SipsnHeaderPriority>("normal"); }

New<SipsnHeaderPriority> sipsnHeaderPriorityCreateUrgent() { return pb::make<SipsnHeaderPriority>("urgent"); }

New<SipsnHeaderPriority> sipsnHeaderPriorityCreateEmergency() { return pb::make<SipsnHeaderPriority>("emergency"); }

// The int functions below return this bool, so callers in C get 0 or 1. For a word such as "low"
// all four give 0.
static bool says(SipsnHeaderPriority* hdrPrio, std::string_view word) {
    PB_CHECK( hdrPrio );
    return sipsn::equalsWithoutCase(hdrPrio->word, word);
}

int sipsnHeaderPriorityIsNonUrgent(SipsnHeaderPriority* hdrPrio) { return says(hdrPrio, "non-urgent"); }

int sipsnHeaderPriorityIsNormal(SipsnHeaderPriority* hdrPrio) { return says(hdrPrio, "normal"); }

int sipsnHeaderPriorityIsUrgent(SipsnHeaderPriority* hdrPrio) { return says(hdrPrio, "urgent"); }

int sipsnHeaderPriorityIsEmergency(SipsnHeaderPriority* hdrPrio) { return says(hdrPrio, "emergency"); }

New<SipsnHeaderPriority> sipsnHeaderPriorityTryDecodeFromMessage(SipsnMessage* message) {
    std::string_view word = sipsn___MessageOnlyLine(message, headerName);
    // An absent or repeated header also ends here as null, because what sipsn___MessageOnlyLine
    // gives then is no token. The constructor copies the view into a std::string, so the new
    // object does not depend on the message's text.
    return sipsn::isToken(word) ? pb::make<SipsnHeaderPriority>(word) : nullptr;
}

void sipsnHeaderPriorityEncodeToMessage(SipsnHeaderPriority* hdrPrio, Ref<SipsnMessage>* message) {
    PB_CHECK( hdrPrio );
    sipsn::editLines(message).set(headerName, hdrPrio->word);
}
