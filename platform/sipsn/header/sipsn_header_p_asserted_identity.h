// The P-Asserted-Identity header (RFC 3325): the entries of all its lines, in their order. The contracts of sipsn.h
// hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_identity_value.h"

extern "C" {
PB_TYPE(SipsnHeaderPAssertedIdentity, sipsnHeaderPAssertedIdentity, sipsn, SIPSN_HEADER_P_ASSERTED_IDENTITY);

New<SipsnHeaderPAssertedIdentity> sipsnHeaderPAssertedIdentityCreate();
int64_t sipsnHeaderPAssertedIdentityIdentityValuesLength(SipsnHeaderPAssertedIdentity* hdrPAI);
// Null when this entry is malformed. The others stay readable.
New<SipsnIdentityValue> sipsnHeaderPAssertedIdentityTryDecodeIdentityValueAt(SipsnHeaderPAssertedIdentity* hdrPAI,
                                                                             int64_t index);
void sipsnHeaderPAssertedIdentityAppendIdentityValue(Ref<SipsnHeaderPAssertedIdentity>* hdrPAI,
                                                     SipsnIdentityValue* identityValue);

New<SipsnHeaderPAssertedIdentity> sipsnHeaderPAssertedIdentityTryDecodeFromMessage(
    SipsnMessage* message);  // null when absent
void sipsnHeaderPAssertedIdentityEncodeToMessage(SipsnHeaderPAssertedIdentity* hdrPAI, Ref<SipsnMessage>* message);
}
