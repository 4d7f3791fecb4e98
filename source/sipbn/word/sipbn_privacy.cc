/*
 * Converts privacy wishes between a flag set and the Privacy header. One table of tokens serves
 * both directions, so a flag needs a single row there to be written and read. Normalizing is a
 * separate step that neither direction takes.
 */
#include "sipbn/word/sipbn_privacy.h"
#include "pb/base/value/pb_flagset.h"
#include "sipsn/sipsn.h"

// In the order in which they are written.
static constexpr pb::Name tokens[] = {
    {"user", SIPBN_PRIVACY_RFC3323_USER},         {"header", SIPBN_PRIVACY_RFC3323_HEADER},
    {"session", SIPBN_PRIVACY_RFC3323_SESSION},   {"none", SIPBN_PRIVACY_RFC3323_NONE},
    {"critical", SIPBN_PRIVACY_RFC3323_CRITICAL}, {"id", SIPBN_PRIVACY_RFC3325_ID},
    {"history", SIPBN_PRIVACY_RFC7044_HISTORY},
};

PB_DEFINE_FLAGS(sipbn, Privacy, PB_NAME(SIPBN_PRIVACY_RFC3323_USER), PB_NAME(SIPBN_PRIVACY_RFC3323_HEADER),
                PB_NAME(SIPBN_PRIVACY_RFC3323_SESSION), PB_NAME(SIPBN_PRIVACY_RFC3323_NONE),
                PB_NAME(SIPBN_PRIVACY_RFC3323_CRITICAL), PB_NAME(SIPBN_PRIVACY_RFC3325_ID),
                PB_NAME(SIPBN_PRIVACY_RFC7044_HISTORY));

int64_t sipbnPrivacyNormalize(int64_t privacy) {
    // The sum of the seven flags, 1 to 64; a new flag must be added here too, or it is dropped.
    constexpr int64_t allFlags = 0x7F;
    int64_t known = privacy & allFlags;
    int64_t hidden = known & ~SIPBN_PRIVACY_RFC3323_NONE;
    // NONE contradicts a wish to hide something, so it survives only alone: 9 (USER and NONE)
    // becomes 1, 8 stays 8, and 128 becomes 0.
    return hidden ? hidden : known;
}

New<SipsnHeaderPrivacy> sipbnPrivacyEncodeToHeaderPrivacy(int64_t privacy) {
    Ref<SipsnHeaderPrivacy> header = sipsnHeaderPrivacyCreate();
    // The flags are taken as they come: 9 writes both "user" and "none".
    for (auto [token, flag] : tokens)
        if (privacy & flag) sipsnHeaderPrivacySetPrivValue(&header, Ref(pb::string(token)));
    return header;
}

int64_t sipbnPrivacyDecodeFromHeaderPrivacy(SipsnHeaderPrivacy* hdrPriv) {
    PB_CHECK( hdrPriv );
    int64_t privacy = 0;
    for (auto [token, flag] : tokens)
        if (sipsnHeaderPrivacyHasPrivValue(hdrPriv, Ref(pb::string(token)))) privacy |= flag;
    return privacy;
}

void sipbnPrivacyEncodeToMessage(int64_t privacy, Ref<SipsnMessage>* message) {
    PB_CHECK( message );
    PB_CHECK( *message );
    sipsnHeaderPrivacyEncodeToMessage(Ref(sipbnPrivacyEncodeToHeaderPrivacy(privacy)), message);
}

int64_t sipbnPrivacyDecodeFromMessage(SipsnMessage* message) {
    PB_CHECK( message );
    Ref<SipsnHeaderPrivacy> header = sipsnHeaderPrivacyTryDecodeFromMessage(message);
    // No header and a header without known words both give 0.
    return header ? sipbnPrivacyDecodeFromHeaderPrivacy(header) : 0;
}
