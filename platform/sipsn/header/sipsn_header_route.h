// The Route header: the entries of all its lines, in their order. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_route.h"

extern "C" {
PB_TYPE(SipsnHeaderRoute, sipsnHeaderRoute, sipsn, SIPSN_HEADER_ROUTE);

int64_t sipsnHeaderRouteRoutesLength(SipsnHeaderRoute* hdrRoute);
// Null when this entry is malformed. The others stay readable.
New<SipsnRoute> sipsnHeaderRouteTryDecodeRouteAt(SipsnHeaderRoute* hdrRoute, int64_t index);

New<SipsnHeaderRoute> sipsnHeaderRouteTryDecodeFromMessage(SipsnMessage* message);  // null when absent
}
