// The Via header: the entries of all its lines, in their order. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_via.h"

extern "C" {
PB_TYPE(SipsnHeaderVia, sipsnHeaderVia, sipsn, SIPSN_HEADER_VIA);

New<SipsnHeaderVia> sipsnHeaderViaCreate();
int64_t sipsnHeaderViaViasLength(SipsnHeaderVia* hdrVia);
// Null when this entry is malformed. The others stay readable.
New<SipsnVia> sipsnHeaderViaTryDecodeViaAt(SipsnHeaderVia* hdrVia, int64_t index);
void sipsnHeaderViaSetViaAt(Ref<SipsnHeaderVia>* hdrVia, int64_t index, SipsnVia* via);
void sipsnHeaderViaPrependVia(Ref<SipsnHeaderVia>* hdrVia, SipsnVia* via);

New<SipsnHeaderVia> sipsnHeaderViaTryDecodeFromMessage(SipsnMessage* message);  // null when absent
void sipsnHeaderViaEncodeToMessage(SipsnHeaderVia* hdrVia, Ref<SipsnMessage>* message);
}
