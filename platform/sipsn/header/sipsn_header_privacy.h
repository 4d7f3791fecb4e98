// The Privacy header (RFC 3323): tokens, which are compared without case and sent in one line with ";" between them.
// The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"

extern "C" {
PB_TYPE(SipsnHeaderPrivacy, sipsnHeaderPrivacy, sipsn, SIPSN_HEADER_PRIVACY);

New<SipsnHeaderPrivacy> sipsnHeaderPrivacyCreate();
int sipsnHeaderPrivacyHasPrivValue(SipsnHeaderPrivacy* hdrPriv, PbString* privValue);
void sipsnHeaderPrivacySetPrivValue(Ref<SipsnHeaderPrivacy>* hdrPriv,
                                    PbString* privValue);  // appends it unless it is there

// Null when the header is absent. All tokens in it count, whatever divides them: "id, user" must not show an identity.
New<SipsnHeaderPrivacy> sipsnHeaderPrivacyTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderPrivacyEncodeToMessage(SipsnHeaderPrivacy* hdrPriv, Ref<SipsnMessage>* message);
}
