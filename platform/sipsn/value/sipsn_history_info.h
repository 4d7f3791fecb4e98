// One entry of a History-Info header (RFC 7044): an IRI with an index, an optional display name and parameters. The
// contracts of sipsn.h hold.
#pragma once
#include "sipsn/value/sipsn_generic_params.h"

extern "C" {
PB_TYPE(SipsnHistoryInfo, sipsnHistoryInfo, sipsn, SIPSN_HISTORY_INFO);

// The index is numbers with "." between them. An entry without such an index does not decode.
New<SipsnHistoryInfo> sipsnHistoryInfoCreate(PbString* iri, PbString* index);
New<PbString> sipsnHistoryInfoIndex(SipsnHistoryInfo* historyInfo);
New<PbString> sipsnHistoryInfoIri(SipsnHistoryInfo* historyInfo);

int sipsnHistoryInfoHasDisplayName(SipsnHistoryInfo* historyInfo);
New<PbString> sipsnHistoryInfoDisplayName(SipsnHistoryInfo* historyInfo);  // without quotes; null when absent
void sipsnHistoryInfoSetDisplayName(Ref<SipsnHistoryInfo>* historyInfo, PbString* displayName);

// The parameters other than the index.
New<SipsnGenericParams> sipsnHistoryInfoGenericParams(SipsnHistoryInfo* historyInfo);  // never null
void sipsnHistoryInfoSetGenericParams(Ref<SipsnHistoryInfo>* historyInfo, SipsnGenericParams* params);
}

namespace sipsn {  // for this module only
New<SipsnHistoryInfo> tryDecodeHistoryInfo(std::string_view text);
std::string encode(SipsnHistoryInfo* historyInfo);
}  // namespace sipsn
