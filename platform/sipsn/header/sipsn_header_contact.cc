/*
 * Keeps the Contact entries as texts. Decoding a message only divides its lines, an entry is
 * parsed each time it is asked for, and an appended contact is turned into text at once. A
 * malformed entry therefore still counts in the length and is passed on when the header is
 * encoded.
 */
#include "sipsn/header/sipsn_header_contact.h"
#include "sipsn/header/sipsn_entry_list.h"

constexpr std::string_view headerName = "Contact";

struct SipsnHeaderContact : pb::Object<SipsnHeaderContact, sipsn___sort_SIPSN_HEADER_CONTACT> {
    // The name is fixed, since entriesOf and tryDecodeEntries reach for header->entries.
    sipsn::EntryList entries;

    auto operator<=>(const SipsnHeaderContact&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderContact, sipsnHeaderContact, sipsn, SIPSN_HEADER_CONTACT);

New<SipsnHeaderContact> sipsnHeaderContactCreate() { return pb::make<SipsnHeaderContact>(); }

int64_t sipsnHeaderContactContactsLength(SipsnHeaderContact* hdrContact) {
    return sipsn::entriesOf(hdrContact).length();
}

// An index outside the list fails a check; null only tells of a malformed text.
New<SipsnContact> sipsnHeaderContactTryDecodeContactAt(SipsnHeaderContact* hdrContact, int64_t index) {
    return sipsn::tryDecodeContact(sipsn::entriesOf(hdrContact).at(index));
}

void sipsnHeaderContactAppendContact(Ref<SipsnHeaderContact>* hdrContact, SipsnContact* contact) {
    PB_EDIT( hdrContact ).entries.append(sipsn::encode(contact));
}

New<SipsnHeaderContact> sipsnHeaderContactTryDecodeFromMessage(SipsnMessage* message) {
    return sipsn::tryDecodeEntries<SipsnHeaderContact>(message, headerName);
}

void sipsnHeaderContactEncodeToMessage(SipsnHeaderContact* hdrContact, Ref<SipsnMessage>* message) {
    sipsn::entriesOf(hdrContact).encodeTo(message, headerName);
}
