/*
 * Holds the set of SRTP profile flags that a DTLS connection offers and hands it to OpenSSL. The
 * flags arrive through the setter or from a store, and leave as a colon-separated list of OpenSSL
 * names, which must be set before the connection's handshake since the offer is part of its hello
 * messages.
 */
#include "ins/srtp/ins_dtls_srtp_options.h"
#include "ins/base/ins_openssl.h"
#include "pb/base/store/pb_store.h"

struct InsDtlsSrtpOptions : pb::Object<InsDtlsSrtpOptions, ins___sort_INS_DTLS_SRTP_OPTIONS> {
    int64_t profiles = 0;
};

PB_DEFINE_TYPE(InsDtlsSrtpOptions, insDtlsSrtpOptions, ins, INS_DTLS_SRTP_OPTIONS);

New<InsDtlsSrtpOptions> insDtlsSrtpOptionsCreate() { return pb::make<InsDtlsSrtpOptions>(); }

New<InsDtlsSrtpOptions> insDtlsSrtpOptionsCreateFrom(InsDtlsSrtpOptions* source) {
    PB_CHECK( source );
    return pb::make<InsDtlsSrtpOptions>(*source);
}

New<PbStore> insDtlsSrtpOptionsStore(InsDtlsSrtpOptions* opt) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "profiles", opt->profiles, insDtlsSrtpProfilesToString);
    return store;
}

New<InsDtlsSrtpOptions> insDtlsSrtpOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InsDtlsSrtpOptions> opt = insDtlsSrtpOptionsCreate();
    pb::restore(store, "profiles", opt->profiles, insDtlsSrtpProfilesFromString);
    return opt;
}

PB_GET(insDtlsSrtpOptions, opt, Profiles, profiles);

void insDtlsSrtpOptionsSetProfiles(Ref<InsDtlsSrtpOptions>* opt, int64_t profiles) {
    PB_EDIT( opt ).profiles = insDtlsSrtpProfilesNormalize(profiles);
}

static bool tryOffer(SSL* ssl, int64_t profiles) {
    // For profiles 0x5 the list becomes SRTP_AES128_F8_SHA1_80:SRTP_AES128_CM_SHA1_80.
    std::string list;
    for (const ins::SrtpProfile& profile : ins::srtpProfiles) {
        if (!(profiles & profile.flag)) continue;
        if (!list.empty()) list += ':';
        list += profile.opensslName;
    }
    bool isTaken = SSL_set_tlsext_use_srtp(ssl, list.c_str()) == 0;  // unlike its neighbours, it returns 0 for success
    // A refused list leaves an entry in this thread's error queue, which a later SSL_get_error
    // would take for its own.
    ERR_clear_error();
    return isTaken;
}

void ins___DtlsSrtpOptionsConfigureSsl(InsDtlsSrtpOptions* opt, SSL* ssl) {
    PB_CHECK( opt );
    PB_CHECK( ssl );
    constexpr int64_t counterMode =
        INS_DTLS_SRTP_PROFILE_AES_CM_128_HMAC_SHA1_80 | INS_DTLS_SRTP_PROFILE_AES_CM_128_HMAC_SHA1_32;
    // One unknown name makes OpenSSL refuse the whole list. For 0x5 the second try is 0x5 & 0xC =
    // 0x4, SRTP_AES128_CM_SHA1_80 alone.
    if (!tryOffer(ssl, opt->profiles)) tryOffer(ssl, opt->profiles & counterMode);
}
