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

// Null when the header is absent or one of its words is malformed. An empty header decodes.
New<SipsnHeaderPrivacy> sipsnHeaderPrivacyTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderPrivacyEncodeToMessage(SipsnHeaderPrivacy* hdrPriv, Ref<SipsnMessage>* message);
}
