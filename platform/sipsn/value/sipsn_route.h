// One entry of a Route header. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/value/sipsn_generic_params.h"

extern "C" {
PB_TYPE(SipsnRoute, sipsnRoute, sipsn, SIPSN_ROUTE);

New<PbString> sipsnRouteIri(SipsnRoute* route);
}

namespace sipsn {  // for this module only
New<SipsnRoute> tryDecodeRoute(std::string_view text);
}  // namespace sipsn
