// The P-Preferred-Identity header (RFC 3325): the entries of all its lines, in their order. The contracts of sipsn.h
// hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_identity_value.h"

extern "C" {
PB_TYPE(SipsnHeaderPPreferredIdentity, sipsnHeaderPPreferredIdentity, sipsn, SIPSN_HEADER_P_PREFERRED_IDENTITY);

New<SipsnHeaderPPreferredIdentity> sipsnHeaderPPreferredIdentityCreate();
int64_t sipsnHeaderPPreferredIdentityIdentityValuesLength(SipsnHeaderPPreferredIdentity* hdrPPI);
// Null when this entry is malformed. The others stay readable.
New<SipsnIdentityValue> sipsnHeaderPPreferredIdentityTryDecodeIdentityValueAt(SipsnHeaderPPreferredIdentity* hdrPPI,
                                                                              int64_t index);
void sipsnHeaderPPreferredIdentityAppendIdentityValue(Ref<SipsnHeaderPPreferredIdentity>* hdrPPI,
                                                      SipsnIdentityValue* identityValue);

New<SipsnHeaderPPreferredIdentity> sipsnHeaderPPreferredIdentityTryDecodeFromMessage(
    SipsnMessage* message);  // null when absent
void sipsnHeaderPPreferredIdentityEncodeToMessage(SipsnHeaderPPreferredIdentity* hdrPPI, Ref<SipsnMessage>* message);
}
