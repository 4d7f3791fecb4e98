/*
 * Keeps the reasons as a list of encoded entries and turns one into a SipsnReason when a caller
 * asks for it. Appending goes the other way and encodes at once, so read and added entries are
 * held in the same form.
 */
#include "sipsn/header/sipsn_header_reason.h"
#include "sipsn/header/sipsn_entry_list.h"

constexpr std::string_view headerName = "Reason";

struct SipsnHeaderReason : pb::Object<SipsnHeaderReason, sipsn___sort_SIPSN_HEADER_REASON> {
    sipsn::EntryList entries;

    auto operator<=>(const SipsnHeaderReason&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderReason, sipsnHeaderReason, sipsn, SIPSN_HEADER_REASON);

New<SipsnHeaderReason> sipsnHeaderReasonCreate() { return pb::make<SipsnHeaderReason>(); }

// Malformed entries count too, so a loop up to this length has to expect null from
// sipsnHeaderReasonTryDecodeReasonAt at any index.
int64_t sipsnHeaderReasonReasonsLength(SipsnHeaderReason* hdrReason) { return sipsn::entriesOf(hdrReason).length(); }

New<SipsnReason> sipsnHeaderReasonTryDecodeReasonAt(SipsnHeaderReason* hdrReason, int64_t index) {
    return sipsn::tryDecodeReason(sipsn::entriesOf(hdrReason).at(index));
}

void sipsnHeaderReasonAppendReason(Ref<SipsnHeaderReason>* hdrReason, SipsnReason* reason) {
    PB_EDIT( hdrReason ).entries.append(sipsn::encode(reason));
}

New<SipsnHeaderReason> sipsnHeaderReasonTryDecodeFromMessage(SipsnMessage* message) {
    // The entries are not checked here. With one good and one malformed entry the header still
    // decodes, and the fault shows when that entry is read.
    return sipsn::tryDecodeEntries<SipsnHeaderReason>(message, headerName);
}

void sipsnHeaderReasonEncodeToMessage(SipsnHeaderReason* hdrReason, Ref<SipsnMessage>* message) {
    sipsn::entriesOf(hdrReason).encodeTo(message, headerName);
}
