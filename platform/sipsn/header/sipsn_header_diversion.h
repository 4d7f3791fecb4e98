// The Diversion header (RFC 5806): the entries of all its lines, in their order. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_diversion.h"

extern "C" {
PB_TYPE(SipsnHeaderDiversion, sipsnHeaderDiversion, sipsn, SIPSN_HEADER_DIVERSION);

New<SipsnHeaderDiversion> sipsnHeaderDiversionCreate();
int64_t sipsnHeaderDiversionDiversionsLength(SipsnHeaderDiversion* hdr);
// Null when this entry is malformed. The others stay readable.
New<SipsnDiversion> sipsnHeaderDiversionTryDecodeDiversionAt(SipsnHeaderDiversion* hdr, int64_t index);
void sipsnHeaderDiversionAppendDiversion(Ref<SipsnHeaderDiversion>* hdr, SipsnDiversion* diversion);

New<SipsnHeaderDiversion> sipsnHeaderDiversionTryDecodeFromMessage(SipsnMessage* message);  // null when absent
void sipsnHeaderDiversionEncodeToMessage(SipsnHeaderDiversion* hdr, Ref<SipsnMessage>* message);
}
