/*
 * Decodes an entry with NameAddr and gives out its IRI. A display name and parameters must still
 * be well formed, and they count in comparisons.
 */
#include "sipsn/value/sipsn_route.h"
#include "sipsn/value/sipsn_name_addr.h"

struct SipsnRoute : pb::Object<SipsnRoute, sipsn___sort_SIPSN_ROUTE> {
    sipsn::NameAddr address;

    auto operator<=>(const SipsnRoute&) const = default;
};

PB_DEFINE_TYPE(SipsnRoute, sipsnRoute, sipsn, SIPSN_ROUTE);

New<PbString> sipsnRouteIri(SipsnRoute* route) { return sipsn::addressOf(route).iri(); }

New<SipsnRoute> sipsn::tryDecodeRoute(std::string_view text) { return tryDecodeAddress<SipsnRoute>(text); }
