// The History-Info header (RFC 7044): the entries of all its lines, in their order. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_history_info.h"

extern "C" {
PB_TYPE(SipsnHeaderHistoryInfo, sipsnHeaderHistoryInfo, sipsn, SIPSN_HEADER_HISTORY_INFO);

New<SipsnHeaderHistoryInfo> sipsnHeaderHistoryInfoCreate();
int64_t sipsnHeaderHistoryInfoHistoryInfosLength(SipsnHeaderHistoryInfo* hdr);
// Null when this entry is malformed. The others stay readable.
New<SipsnHistoryInfo> sipsnHeaderHistoryInfoTryDecodeHistoryInfoAt(SipsnHeaderHistoryInfo* hdr, int64_t index);
void sipsnHeaderHistoryInfoAppendHistoryInfo(Ref<SipsnHeaderHistoryInfo>* hdr, SipsnHistoryInfo* historyInfo);

New<SipsnHeaderHistoryInfo> sipsnHeaderHistoryInfoTryDecodeFromMessage(SipsnMessage* message);  // null when absent
void sipsnHeaderHistoryInfoEncodeToMessage(SipsnHeaderHistoryInfo* hdr, Ref<SipsnMessage>* message);
}
