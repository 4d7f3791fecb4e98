/*
 * Keeps the Via header as a list of entries, apart from any message. One entry is decoded on
 * request, replaced by index or put before the others. Such changes reach a message when the
 * header is encoded to it.
 */
#include "sipsn/header/sipsn_header_via.h"
#include "sipsn/header/sipsn_entry_list.h"

constexpr std::string_view headerName = "Via";

struct SipsnHeaderVia : pb::Object<SipsnHeaderVia, sipsn___sort_SIPSN_HEADER_VIA> {
    sipsn::EntryList entries;

    auto operator<=>(const SipsnHeaderVia&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderVia, sipsnHeaderVia, sipsn, SIPSN_HEADER_VIA);

New<SipsnHeaderVia> sipsnHeaderViaCreate() { return pb::make<SipsnHeaderVia>(); }

int64_t sipsnHeaderViaViasLength(SipsnHeaderVia* hdrVia) { return sipsn::entriesOf(hdrVia).length(); }

New<SipsnVia> sipsnHeaderViaTryDecodeViaAt(SipsnHeaderVia* hdrVia, int64_t index) {
    return sipsn::tryDecodeVia(sipsn::entriesOf(hdrVia).at(index));
}

void sipsnHeaderViaSetViaAt(Ref<SipsnHeaderVia>* hdrVia, int64_t index, SipsnVia* via) {
    PB_EDIT( hdrVia ).entries.setAt(index, sipsn::encode(via));
}

void sipsnHeaderViaPrependVia(Ref<SipsnHeaderVia>* hdrVia, SipsnVia* via) {
    // In SIP a response goes back by the topmost Via, so a new hop must come first. This shifts
    // the indexes: the entry that was at 0 is then at 1.
    PB_EDIT( hdrVia ).entries.prepend(sipsn::encode(via));
}

New<SipsnHeaderVia> sipsnHeaderViaTryDecodeFromMessage(SipsnMessage* message) {
    return sipsn::tryDecodeEntries<SipsnHeaderVia>(message, headerName);
}

void sipsnHeaderViaEncodeToMessage(SipsnHeaderVia* hdrVia, Ref<SipsnMessage>* message) {
    sipsn::entriesOf(hdrVia).encodeTo(message, headerName);
}
