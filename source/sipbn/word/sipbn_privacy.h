// What a party wants hidden: the values of the Privacy header, as a flag set. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct SipsnHeaderPrivacy;
struct SipsnMessage;

constexpr int64_t SIPBN_PRIVACY_RFC3323_USER = 1;
constexpr int64_t SIPBN_PRIVACY_RFC3323_HEADER = 2;
constexpr int64_t SIPBN_PRIVACY_RFC3323_SESSION = 4;
constexpr int64_t SIPBN_PRIVACY_RFC3323_NONE = 8;
constexpr int64_t SIPBN_PRIVACY_RFC3323_CRITICAL = 16;
constexpr int64_t SIPBN_PRIVACY_RFC3325_ID = 32;
constexpr int64_t SIPBN_PRIVACY_RFC7044_HISTORY = 64;

extern "C" {
void sipbn___PrivacyStartup();
void sipbn___PrivacyShutdown();

// Drops unknown bits, and NONE unless it stands alone. The names, for stores and traces, are those of the normal form.
int64_t sipbnPrivacyNormalize(int64_t privacy);
int64_t sipbnPrivacyFromString(PbString* pbs);
New<PbString> sipbnPrivacyToString(int64_t privacy);

// The header shows the flags as they are, not their normal form. Unknown bits and unknown words are ignored.
New<SipsnHeaderPrivacy> sipbnPrivacyEncodeToHeaderPrivacy(int64_t privacy);
int64_t sipbnPrivacyDecodeFromHeaderPrivacy(SipsnHeaderPrivacy* hdrPriv);

// Encoding 0 removes the message's header. A message without the header gives 0.
void sipbnPrivacyEncodeToMessage(int64_t privacy, Ref<SipsnMessage>* message);
int64_t sipbnPrivacyDecodeFromMessage(SipsnMessage* message);
}
