// Addresses into the headers that name a party, and out of them. Any thread may call.
//
// Only the IRI and the display name cross: a tag or another parameter is the caller's to add, and no header shows or
// sets the mark "anonymous". A null argument ends the process. Only the Try functions give null.
#pragma once
#include "sipbn/party/sipbn_address.h"
#include "sipbn/party/sipbn_address_preference.h"

struct SipsnContact;
struct SipsnDiversion;
struct SipsnHeaderContact;
struct SipsnHeaderFrom;
struct SipsnHeaderPAssertedIdentity;
struct SipsnHeaderPCalledPartyId;
struct SipsnHeaderPPreferredIdentity;
struct SipsnHeaderReferTo;
struct SipsnHeaderReferredBy;
struct SipsnHeaderRemotePartyId;
struct SipsnHeaderTo;
struct SipsnHistoryInfo;
struct SipsnIdentityValue;
struct SipsnMessage;

extern "C" {
// The Request-URI. A response ends the process.
New<SipbnAddress> sipbnAddressDecodeFromRequestIri(SipsnMessage* request);

// Headers with one address.
New<SipsnHeaderFrom> sipbnAddressEncodeToHeaderFrom(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressDecodeFromHeaderFrom(SipsnHeaderFrom* hdrFrom);
New<SipsnHeaderTo> sipbnAddressEncodeToHeaderTo(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressDecodeFromHeaderTo(SipsnHeaderTo* hdrTo);
New<SipsnHeaderPCalledPartyId> sipbnAddressEncodeToHeaderPCalledPartyId(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressDecodeFromHeaderPCalledPartyId(SipsnHeaderPCalledPartyId* hdrPCPI);
New<SipsnHeaderReferTo> sipbnAddressEncodeToHeaderReferTo(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressDecodeFromHeaderReferTo(SipsnHeaderReferTo* hdrReferTo);
New<SipsnHeaderReferredBy> sipbnAddressEncodeToHeaderReferredBy(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressDecodeFromHeaderReferredBy(SipsnHeaderReferredBy* hdrReferredBy);
New<SipsnHeaderRemotePartyId> sipbnAddressEncodeToHeaderRemotePartyId(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressDecodeFromHeaderRemotePartyId(SipsnHeaderRemotePartyId* hdrRPI);

// Entries of lists.
New<SipsnContact> sipbnAddressEncodeToContact(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressDecodeFromContact(SipsnContact* contact);
New<SipsnDiversion> sipbnAddressEncodeToDiversion(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressDecodeFromDiversion(SipsnDiversion* diversion);
New<SipsnHistoryInfo> sipbnAddressEncodeToHistoryInfo(SipbnAddress* addr, PbString* index);
New<SipbnAddress> sipbnAddressDecodeFromHistoryInfo(SipsnHistoryInfo* historyInfo);
New<SipsnIdentityValue> sipbnAddressEncodeToIdentityValue(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressDecodeFromIdentityValue(SipsnIdentityValue* identityValue);

// Lists, which are written with one entry. Of a Contact header only the first entry counts: null when there is none or
// it can't be read.
New<SipsnHeaderContact> sipbnAddressEncodeToHeaderContact(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressTryDecodeFromHeaderContact(SipsnHeaderContact* hdrContact);

// Of several identities the first of the preferred kind is taken, else the first that can be read, else null.
New<SipsnHeaderPAssertedIdentity> sipbnAddressEncodeToHeaderPAssertedIdentity(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressTryDecodeFromHeaderPAssertedIdentity(SipsnHeaderPAssertedIdentity* hdrPAI, int64_t pref);
New<SipsnHeaderPPreferredIdentity> sipbnAddressEncodeToHeaderPPreferredIdentity(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressTryDecodeFromHeaderPPreferredIdentity(SipsnHeaderPPreferredIdentity* hdrPPI,
                                                                    int64_t pref);
}
