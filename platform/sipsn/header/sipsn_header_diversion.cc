/*
 * Keeps the Diversion entries as texts in an EntryList. Decoding a message fails only when no line
 * has the name; whether an entry is well formed shows when that entry is asked for. Appending goes
 * the other way and stores the encoded form of a diversion.
 */
#include "sipsn/header/sipsn_header_diversion.h"
#include "sipsn/header/sipsn_entry_list.h"

constexpr std::string_view headerName = "Diversion";

struct SipsnHeaderDiversion : pb::Object<SipsnHeaderDiversion, sipsn___sort_SIPSN_HEADER_DIVERSION> {
    sipsn::EntryList entries;

    // Compares texts, entry by entry, so two spellings of the same diversion are not equal.
    auto operator<=>(const SipsnHeaderDiversion&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderDiversion, sipsnHeaderDiversion, sipsn, SIPSN_HEADER_DIVERSION);

New<SipsnHeaderDiversion> sipsnHeaderDiversionCreate() { return pb::make<SipsnHeaderDiversion>(); }

int64_t sipsnHeaderDiversionDiversionsLength(SipsnHeaderDiversion* hdr) { return sipsn::entriesOf(hdr).length(); }

New<SipsnDiversion> sipsnHeaderDiversionTryDecodeDiversionAt(SipsnHeaderDiversion* hdr, int64_t index) {
    return sipsn::tryDecodeDiversion(sipsn::entriesOf(hdr).at(index));
}

void sipsnHeaderDiversionAppendDiversion(Ref<SipsnHeaderDiversion>* hdr, SipsnDiversion* diversion) {
    // The new entry goes last, after those that were decoded.
    PB_EDIT( hdr ).entries.append(sipsn::encode(diversion));
}

New<SipsnHeaderDiversion> sipsnHeaderDiversionTryDecodeFromMessage(SipsnMessage* message) {
    return sipsn::tryDecodeEntries<SipsnHeaderDiversion>(message, headerName);
}

void sipsnHeaderDiversionEncodeToMessage(SipsnHeaderDiversion* hdr, Ref<SipsnMessage>* message) {
    sipsn::entriesOf(hdr).encodeTo(message, headerName);
}
