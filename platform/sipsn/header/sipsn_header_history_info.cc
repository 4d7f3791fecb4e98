/*
 * Keeps the History-Info entries as texts, in the order of the message. Decoding divides the
 * lines, and each entry is parsed only on request, so one malformed entry does not hide the rest
 * of the history. Encoding hands the texts over as they are.
 */
#include "sipsn/header/sipsn_header_history_info.h"
#include "sipsn/header/sipsn_entry_list.h"

constexpr std::string_view headerName = "History-Info";

struct SipsnHeaderHistoryInfo : pb::Object<SipsnHeaderHistoryInfo, sipsn___sort_SIPSN_HEADER_HISTORY_INFO> {
    // Starts empty, which tryDecodeEntries relies on: it makes a default record and then fills
    // this list.
    sipsn::EntryList entries;

    auto operator<=>(const SipsnHeaderHistoryInfo&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderHistoryInfo, sipsnHeaderHistoryInfo, sipsn, SIPSN_HEADER_HISTORY_INFO);

New<SipsnHeaderHistoryInfo> sipsnHeaderHistoryInfoCreate() { return pb::make<SipsnHeaderHistoryInfo>(); }

int64_t sipsnHeaderHistoryInfoHistoryInfosLength(SipsnHeaderHistoryInfo* hdr) { return sipsn::entriesOf(hdr).length(); }

New<SipsnHistoryInfo> sipsnHeaderHistoryInfoTryDecodeHistoryInfoAt(SipsnHeaderHistoryInfo* hdr, int64_t index) {
    return sipsn::tryDecodeHistoryInfo(sipsn::entriesOf(hdr).at(index));
}

// Adds the entry at the end and neither looks at nor changes the earlier ones.
void sipsnHeaderHistoryInfoAppendHistoryInfo(Ref<SipsnHeaderHistoryInfo>* hdr, SipsnHistoryInfo* historyInfo) {
    PB_EDIT( hdr ).entries.append(sipsn::encode(historyInfo));
}

New<SipsnHeaderHistoryInfo> sipsnHeaderHistoryInfoTryDecodeFromMessage(SipsnMessage* message) {
    return sipsn::tryDecodeEntries<SipsnHeaderHistoryInfo>(message, headerName);
}

void sipsnHeaderHistoryInfoEncodeToMessage(SipsnHeaderHistoryInfo* hdr, Ref<SipsnMessage>* message) {
    sipsn::entriesOf(hdr).encodeTo(message, headerName);
}
