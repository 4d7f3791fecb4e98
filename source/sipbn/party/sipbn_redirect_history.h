// The parties that a forwarded call has passed through, as the headers History-Info (RFC 7044) and Diversion (RFC 5806)
// list them.
//
// A value: any thread may read it, and a setter first copies a history that others hold too. A null argument ends the
// process. A history is equal only to itself.
#pragma once
#include "sipbn/party/sipbn_redirect_info.h"

struct PbVector;
struct SipsnHeaderDiversion;
struct SipsnHeaderHistoryInfo;

extern "C" {
PB_TYPE(SipbnRedirectHistory, sipbnRedirectHistory, sipbn, SIPBN_REDIRECT_HISTORY);
New<SipbnRedirectHistory> sipbnRedirectHistoryCreate();
New<SipbnRedirectHistory> sipbnRedirectHistoryCreateFrom(SipbnRedirectHistory* source);
New<PbStore> sipbnRedirectHistoryStore(SipbnRedirectHistory* history);
New<SipbnRedirectHistory> sipbnRedirectHistoryRestore(PbStore* store);  // never null

// An index outside the list ends the process, and so does a vector with objects of another sort. Insert also takes the
// length as an index; Set takes -1 to prepend and the length to append.
int64_t sipbnRedirectHistoryInfosLength(SipbnRedirectHistory* history);
New<SipbnRedirectInfo> sipbnRedirectHistoryInfoAt(SipbnRedirectHistory* history, int64_t index);
void sipbnRedirectHistorySetInfoAt(Ref<SipbnRedirectHistory>* history, int64_t index, SipbnRedirectInfo* info);
void sipbnRedirectHistoryDelInfoAt(Ref<SipbnRedirectHistory>* history, int64_t index);
void sipbnRedirectHistoryPrependInfo(Ref<SipbnRedirectHistory>* history, SipbnRedirectInfo* info);
void sipbnRedirectHistoryAppendInfo(Ref<SipbnRedirectHistory>* history, SipbnRedirectInfo* info);
void sipbnRedirectHistoryInsertInfo(Ref<SipbnRedirectHistory>* history, int64_t index, SipbnRedirectInfo* info);
void sibpnRedirectHistoryClearInfos(Ref<SipbnRedirectHistory>* history);  // callers know it by this spelling
New<PbVector> sipbnRedirectHistoryInfosVector(SipbnRedirectHistory* history);
void sipbnRedirectHistorySetInfosVector(Ref<SipbnRedirectHistory>* history, PbVector* vec);

// Only the addresses cross a header, and the history keeps that header's order: History-Info has the earliest party
// first, Diversion the latest. Decoding gives null when any entry can't be read. History-Info is ordered by the numbers
// of its indices, and of two entries with one index the later counts.
New<SipbnRedirectHistory> sipbnRedirectHistoryTryDecodeFromHeaderHistoryInfo(SipsnHeaderHistoryInfo* hdr);
New<SipbnRedirectHistory> sipbnRedirectHistoryTryDecodeFromHeaderDiversion(SipsnHeaderDiversion* hdr);

// Null for an empty history. An info without an address is left out, and its index (1, 2, 3...) with it.
New<SipsnHeaderHistoryInfo> sipbnRedirectHistoryEncodeToHeaderHistoryInfo(SipbnRedirectHistory* history);
New<SipsnHeaderDiversion> sipbnRedirectHistoryEncodeToHeaderDiversion(SipbnRedirectHistory* history);
}
