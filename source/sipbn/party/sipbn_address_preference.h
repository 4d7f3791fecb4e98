// Which kind of IRI to take when a header names a party in several ways. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct SipbnAddress;

constexpr int64_t SIPBN_ADDRESS_PREFERENCE_NONE = 0;
constexpr int64_t SIPBN_ADDRESS_PREFERENCE_SIP = 1;  // "sip" or "sips"
constexpr int64_t SIPBN_ADDRESS_PREFERENCE_TEL = 2;

constexpr bool SIPBN_ADDRESS_PREFERENCE_OK(int64_t pref) {
    return pref >= SIPBN_ADDRESS_PREFERENCE_NONE && pref <= SIPBN_ADDRESS_PREFERENCE_TEL;
}

extern "C" {
void sipbn___AddressPreferenceStartup();
void sipbn___AddressPreferenceShutdown();

// The name of the constant, for stores and traces. An unknown name gives -1; an invalid value ends the process.
int64_t sipbnAddressPreferenceFromString(PbString* pbs);
New<PbString> sipbnAddressPreferenceToString(int64_t pref);

// The first address, unless only the second is of the preferred kind.
New<SipbnAddress> sipbn___AddressPreferencePreferredAddress(int64_t pref, SipbnAddress* addrA, SipbnAddress* addrB);
}
