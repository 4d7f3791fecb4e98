/*
 * Carries the result of a DTLS handshake over to SRTP: one profile, and a key with its salt for
 * each direction. After the handshake the agreed profile is looked up, the keying material is
 * exported from the connection, and the mode decides which half is for sending. The same values
 * can be given directly or come from a store, and there too exactly one profile bit is required.
 */
#include "ins/srtp/ins_dtls_srtp_setup.h"
#include <algorithm>
#include "ins/base/ins_mode.h"
#include "ins/base/ins_openssl.h"
#include "pb/base/store/pb_store.h"
#include "pb/sys/pb_int.h"
#include "rfc/rfc_base.h"

struct InsDtlsSrtpSetup : pb::Object<InsDtlsSrtpSetup, ins___sort_INS_DTLS_SRTP_SETUP> {
    int64_t profile = 0;
    Ref<PbBuffer> keySaltSend;
    Ref<PbBuffer> keySaltReceive;
};

PB_DEFINE_TYPE(InsDtlsSrtpSetup, insDtlsSrtpSetup, ins, INS_DTLS_SRTP_SETUP);

New<InsDtlsSrtpSetup> insDtlsSrtpSetupCreate(int64_t profile, PbBuffer* keySaltSend, PbBuffer* keySaltReceive) {
    Ref setup = pb::make<InsDtlsSrtpSetup>();
    insDtlsSrtpSetupSetProfile(&setup, profile);
    PB_CHECK( keySaltSend );
    PB_CHECK( keySaltReceive );
    setup->keySaltSend = keySaltSend;
    setup->keySaltReceive = keySaltReceive;
    return setup;
}

New<InsDtlsSrtpSetup> insDtlsSrtpSetupCreateFrom(InsDtlsSrtpSetup* source) {
    PB_CHECK( source );
    return pb::make<InsDtlsSrtpSetup>(*source);
}

New<PbStore> insDtlsSrtpSetupStore(InsDtlsSrtpSetup* setup) {
    PB_CHECK( setup );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "profile", setup->profile, insDtlsSrtpProfilesToString);
    pb::put(&store, "keySaltSend", Ref(rfcBaseEncodeToString(setup->keySaltSend, RFC_BASE_64)));
    pb::put(&store, "keySaltReceive", Ref(rfcBaseEncodeToString(setup->keySaltReceive, RFC_BASE_64)));
    return store;
}

static New<PbBuffer> tryDecode(PbString* base64) { return rfcBaseTryDecodeString(base64, RFC_BASE_64); }

New<InsDtlsSrtpSetup> insDtlsSrtpSetupTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref setup = pb::make<InsDtlsSrtpSetup>();
    pb::restore(store, "profile", setup->profile, insDtlsSrtpProfilesFromString);
    pb::restore(store, "keySaltSend", setup->keySaltSend, tryDecode);
    pb::restore(store, "keySaltReceive", setup->keySaltReceive, tryDecode);
    // Unknown names are ignored on reading, so the set can be empty, and a store can name several:
    // 0x4 passes, 0x0 and 0xC give null.
    if (pbIntBitCount(setup->profile) != 1 || !setup->keySaltSend || !setup->keySaltReceive) return nullptr;
    return setup;
}

PB_GET(insDtlsSrtpSetup, setup, Profile, profile);

void insDtlsSrtpSetupSetProfile(Ref<InsDtlsSrtpSetup>* setup, int64_t profile) {
    // The bit count alone would let 0x10 pass, a single bit that is no profile.
    PB_CHECK( profile == insDtlsSrtpProfilesNormalize( profile ) );
    PB_CHECK( pbIntBitCount( profile ) == 1 );
    PB_EDIT( setup ).profile = profile;
}

PB_FIELD(insDtlsSrtpSetup, setup, KeySaltSend, keySaltSend, keySalt, keySalt);
PB_FIELD(insDtlsSrtpSetup, setup, KeySaltReceive, keySaltReceive, keySalt, keySalt);

namespace {
// As RFC 5764 lays it out, for all four profiles. Both arrays are indexed by INS_MODE_*.
struct KeyingMaterial {
    // As bytes, the keys start at 0 and 16, the salts at 32 and 46.
    uint8_t keys[2][16];
    uint8_t salts[2][14];

    // Wipes the secrets on each way out of the caller, also after a failed export. A plain memset
    // here could be optimized away.
    ~KeyingMaterial() { OPENSSL_cleanse(this, sizeof *this); }

    bool tryExportFrom(SSL* ssl) {
        constexpr std::string_view label = "EXTRACTOR-dtls_srtp";
        auto* bytes = reinterpret_cast<uint8_t*>(this);
        // The last three arguments mean no context, which in TLS 1.2 differs from an empty one;
        // the peer must do the same to get equal keys.
        return SSL_export_keying_material(ssl, bytes, sizeof *this, label.data(), label.size(), nullptr, 0, 0) == 1;
    }

    New<PbBuffer> keySaltOf(int64_t mode) const {
        // 16 + 14 = 30 bytes. This copy is wiped below, but the returned buffer still holds the
        // secret.
        uint8_t keySalt[sizeof keys[0] + sizeof salts[0]];
        std::ranges::copy(keys[mode], keySalt);
        std::ranges::copy(salts[mode], keySalt + sizeof keys[0]);
        New<PbBuffer> buffer = pbBufferCreateFromBytesCopy(keySalt, sizeof keySalt);
        OPENSSL_cleanse(keySalt, sizeof keySalt);
        return buffer;
    }
};

// The export writes straight over the struct, so padding would shift the salts: 2 * 16 + 2 * 14 =
// 60.
static_assert(sizeof(KeyingMaterial) == 60);
}  // namespace

// Returns 0 for none.
static int64_t selectedProfile(SSL* ssl) {
    SRTP_PROTECTION_PROFILE* selected = SSL_get_selected_srtp_profile(ssl);
    for (const ins::SrtpProfile& profile : ins::srtpProfiles)
        if (selected && selected->id == profile.id) return profile.flag;
    return 0;
}

New<InsDtlsSrtpSetup> ins___DtlsSrtpSetupTryCreateFromOpensslSsl(SSL* ssl, int64_t mode) {
    PB_CHECK( ssl );
    PB_CHECK( INS_MODE_OK( mode ) );
    int64_t profile = selectedProfile(ssl);
    KeyingMaterial material;
    if (!profile || !material.tryExportFrom(ssl)) return nullptr;
    int64_t peerMode = mode == INS_MODE_CLIENT ? INS_MODE_SERVER : INS_MODE_CLIENT;
    // Each side sends with the key of its own mode and receives with that of the other, so the
    // peer holds the same two swapped.
    return insDtlsSrtpSetupCreate(profile, Ref(material.keySaltOf(mode)), Ref(material.keySaltOf(peerMode)));
}
