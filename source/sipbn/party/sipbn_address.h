// One party of a call: its IRI as text, of any scheme, an optional display name, and whether it wants to stay
// anonymous. sipbn_address_header.h has the way into headers and out of them.
//
// A value: any thread may read it, and a setter first copies an address that others hold too. A null argument, and a
// text that fails the test named at its setter, end the process. Addresses are ordered by their three fields. Their
// text is for traces, not for a header.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
PB_TYPE(SipbnAddress, sipbnAddress, sipbn, SIPBN_ADDRESS);
New<SipbnAddress> sipbnAddressCreate(PbString* iri);  // sipsnIriOk
New<SipbnAddress> sipbnAddressCreateFrom(SipbnAddress* source);

// Restoring gives null without a valid IRI, and ignores an invalid display name.
New<PbStore> sipbnAddressStore(SipbnAddress* addr);
New<SipbnAddress> sipbnAddressTryRestore(PbStore* store);

New<PbString> sipbnAddressIri(SipbnAddress* addr);
void sipbnAddressSetIri(Ref<SipbnAddress>* addr, PbString* iri);  // sipsnIriOk

// Plain text, without quotes and escapes; null when absent.
New<PbString> sipbnAddressDisplayName(SipbnAddress* addr);
int sipbnAddressHasDisplayName(SipbnAddress* addr);
void sipbnAddressSetDisplayName(Ref<SipbnAddress>* addr, PbString* displayName);  // sipsnDisplayNameOk
void sipbnAddressDelDisplayName(Ref<SipbnAddress>* addr);

int sipbnAddressAnonymous(SipbnAddress* addr);
void sipbnAddressSetAnonymous(Ref<SipbnAddress>* addr, int anonymous);
}
