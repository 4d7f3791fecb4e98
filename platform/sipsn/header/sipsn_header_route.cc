/*
 * Gives read access to the routes of a message, and has no way to create, change or write them.
 * The entries are collected first, and each is parsed when it is asked for.
 */
#include "sipsn/header/sipsn_header_route.h"
#include "sipsn/header/sipsn_entry_list.h"

constexpr std::string_view headerName = "Route";

struct SipsnHeaderRoute : pb::Object<SipsnHeaderRoute, sipsn___sort_SIPSN_HEADER_ROUTE> {
    sipsn::EntryList entries;

    auto operator<=>(const SipsnHeaderRoute&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderRoute, sipsnHeaderRoute, sipsn, SIPSN_HEADER_ROUTE);

int64_t sipsnHeaderRouteRoutesLength(SipsnHeaderRoute* hdrRoute) { return sipsn::entriesOf(hdrRoute).length(); }

New<SipsnRoute> sipsnHeaderRouteTryDecodeRouteAt(SipsnHeaderRoute* hdrRoute, int64_t index) {
    // Parses anew at each call, so a caller that needs a route repeatedly should keep the result.
    return sipsn::tryDecodeRoute(sipsn::entriesOf(hdrRoute).at(index));
}

New<SipsnHeaderRoute> sipsnHeaderRouteTryDecodeFromMessage(SipsnMessage* message) {
    return sipsn::tryDecodeEntries<SipsnHeaderRoute>(message, headerName);
}
