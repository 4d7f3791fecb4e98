/*
 * Decides between two addresses by the scheme of their IRIs, and defines the functions of the
 * enum. chooseIdentity in sipbn_address_header.cc calls it for each further readable entry, with
 * its current choice as addrA.
 */
#include "sipbn/party/sipbn_address_preference.h"
#include "pb/base/value/pb_enum.h"
#include "sipbn/party/sipbn_address.h"
#include "sipbn/word/sipbn_scheme.h"

PB_DEFINE_ENUM(sipbn, AddressPreference, pref, SIPBN_ADDRESS_PREFERENCE_OK( pref ),
               PB_NAME(SIPBN_ADDRESS_PREFERENCE_NONE), PB_NAME(SIPBN_ADDRESS_PREFERENCE_SIP),
               PB_NAME(SIPBN_ADDRESS_PREFERENCE_TEL));

static bool isPreferred(int64_t pref, SipbnAddress* addr) {
    int64_t scheme = sipbnSchemeFromIri(Ref(sipbnAddressIri(addr)));
    if (pref == SIPBN_ADDRESS_PREFERENCE_SIP) return scheme == SIPBN_SCHEME_SIP || scheme == SIPBN_SCHEME_SIPS;
    // With NONE no scheme matches, so neither address is preferred and addrA wins.
    return pref == SIPBN_ADDRESS_PREFERENCE_TEL && scheme == SIPBN_SCHEME_TEL;
}

New<SipbnAddress> sipbn___AddressPreferencePreferredAddress(int64_t pref, SipbnAddress* addrA, SipbnAddress* addrB) {
    PB_CHECK( SIPBN_ADDRESS_PREFERENCE_OK( pref ) );
    PB_CHECK( addrA );
    PB_CHECK( addrB );
    bool isSecondBetter = isPreferred(pref, addrB) && !isPreferred(pref, addrA);
    // The result is a further reference to one of the arguments, not a copy.
    return sipbnAddressRetain(isSecondBetter ? addrB : addrA);
}
