// Keys, curves and signatures.
#include "cry/tools.h"

struct Key : WithOpenssl {
    Ref<CryPkeyPrivate> generate(const std::string& algorithm) const {
        openssl("genpkey -out key -algorithm " + algorithm);
        return privateKeyOf(read("key"));
    }

    const std::string rsa = "RSA -pkeyopt rsa_keygen_bits:1024";
    const std::string ec = "EC -pkeyopt ec_paramgen_curve:P-256";
};

static Ref<CryPkeyPublic> publicKeyOf(const std::string& written) {
    return cryPkeyPublicTryCreateFromPem(pemOf(written));
}

TEST_F(Key, IsTheSameInEveryForm) {
    for (const std::string& algorithm : {rsa, ec}) {
        Ref<CryPkeyPrivate> key = generate(algorithm);
        ASSERT_TRUE(key);
        EXPECT_TRUE(cryPemEquals(Ref(cryPkeyPrivatePem(key)), pemOf(read("key"))));
        EXPECT_TRUE(cryPkeyPrivateEquals(key, privateKeyOf(openssl("pkey -in key -traditional"))));
        EXPECT_TRUE(cryPkeyPrivateEquals(key, Ref(cryPkeyPrivateTryRestore(Ref(cryPkeyPrivateStore(key))))));
        EVP_PKEY* pkey = cry___PkeyPrivatePeekOpensslEvpPkey(key);
        EXPECT_TRUE(cryPkeyPrivateEquals(key, Ref(cry___PkeyPrivateTryCreateFromOpensslEvpPkeyCopy(pkey))));

        Ref<CryPkeyPublic> publicKey = cryPkeyPrivatePublicKey(key);
        EXPECT_TRUE(cryPkeyPublicEquals(publicKey, publicKeyOf(openssl("pkey -in key -pubout"))));
        EXPECT_TRUE(cryPkeyPublicEquals(publicKey, Ref(cryPkeyPublicTryRestore(Ref(cryPkeyPublicStore(publicKey))))));
        pkey = cry___PkeyPublicPeekOpensslEvpPkey(publicKey);
        EXPECT_TRUE(isNull(cry___PkeyPrivateTryCreateFromOpensslEvpPkeyUpRef(pkey))) << "it has no private part";
        EXPECT_FALSE(cryPkeyPrivateEquals(key, generate(algorithm)));
    }
}

TEST_F(Key, IsNotReadFromOtherThings) {
    generate(rsa);
    EXPECT_FALSE(privateKeyOf(openssl("pkcs8 -topk8 -in key -passout pass:secret")));
    EXPECT_FALSE(privateKeyOf(openssl("pkcs8 -topk8 -in key -passout pass:")));
    EXPECT_FALSE(privateKeyOf(openssl("pkey -in key -pubout")));
    EXPECT_FALSE(privateKeyOf(openssl("ecparam -name prime256v1")));
    EXPECT_FALSE(publicKeyOf(read("key")));
    openssl("rsa -in key -RSAPublicKey_out -out pkcs1");
    EXPECT_FALSE(publicKeyOf(read("pkcs1")));
}

TEST_F(Key, LeavesOlderErrorsInTheQueue) {
    ERR_raise(ERR_LIB_USER, 7);
    EXPECT_FALSE(privateKeyOf("-----BEGIN PRIVATE KEY-----\nAAAA\n-----END PRIVATE KEY-----"));
    EXPECT_EQ(ERR_GET_REASON(ERR_get_error()), 7);
}

TEST_F(Key, TellsWhatItIs) {
    using Facts = std::array<int64_t, 3>;
    auto factsOf = [](CryPkeyPrivate* key) {
        Ref<CryPkeyInfo> info = cryPkeyPublicInfo(Ref(cryPkeyPrivatePublicKey(key)));
        return Facts{cryPkeyInfoType(info), cryPkeyInfoBits(info), cryPkeyInfoEcNamedCurve(info)};
    };
    constexpr int64_t brainpool = CRY_PKEY_EC_NAMED_CURVE_BRAINPOOL_P384R1;
    EXPECT_EQ(factsOf(Ref(cryTryGenerateRsaKeyPair(1024))), (Facts{CRY_PKEY_TYPE_RSA, 1024, -1}));
    EXPECT_EQ(factsOf(Ref(cryTryGenerateEcKeyPair(brainpool))), (Facts{CRY_PKEY_TYPE_EC, 384, brainpool}));
    EXPECT_EQ(factsOf(generate(ec)), (Facts{CRY_PKEY_TYPE_EC, 256, 19}));
    EXPECT_EQ(factsOf(generate("ED25519")), (Facts{-1, 256, -1}));
    EXPECT_DEATH(Ref(cryTryGenerateRsaKeyPair(1023)), "bits >= 1024");
}

TEST(Curve, HasItsNamesAndItsNumber) {
    const struct {
        int64_t curve;
        const char *enumerant, *shortName;
        int nid;
        const char* display;
    } cases[] = {
        {0, "SECP112R1", "secp112r1", 704, "SECG/WTLS curve over a 112 bit prime field"},
        {65, "OAKLEY_EC2N_3", "Oakley-EC2N-3", 749, "IPSec/IKE/Oakley curve #3 over a 155 bit binary field."},
        {67, "BRAINPOOL_P160R1", "brainpoolP160r1", 921, "RFC 5639 curve over a 160 bit prime field"},
        {81, "SM2", "SM2", 1172, "SM2 curve over a 256 bit prime field"},
    };

    for (const auto& row : cases) {
        EXPECT_EQ(printed(cryPkeyEcNamedCurveToString(row.curve)), "CRY_PKEY_EC_NAMED_CURVE_"s + row.enumerant);
        EXPECT_EQ(cryPkeyEcNamedCurveFromString(text("CRY_PKEY_EC_NAMED_CURVE_"s + row.enumerant)), row.curve);
        EXPECT_EQ(printed(cryPkeyEcNamedCurveDisplayName(row.curve)), row.display);
        EXPECT_EQ(cry___PkeyEcNamedCurveFromOpensslSn(text(row.shortName)), row.curve);
        EXPECT_EQ(cry___PkeyEcNamedCurveToOpensslNid(row.curve), row.nid);
        EXPECT_EQ(cry___PkeyEcNamedCurveFromOpensslNid(row.nid), row.curve);
    }
    EXPECT_EQ(cry___PkeyEcNamedCurveFromOpensslSn(text("sm2")), -1);
    EXPECT_EQ(cry___PkeyEcNamedCurveFromOpensslNid(NID_rsaEncryption), -1);
}

struct Signature : Key {
    static constexpr int64_t alg = CRY_HASH_ALGORITHM_SHA2_256;
    Ref<PbBuffer> data = buffer("0123456789");
};

TEST_F(Signature, IsExchangedWithOpenssl) {
    write("data", bytesOf(data));
    for (const std::string& algorithm : {rsa, ec}) {
        Ref<CryPkeyPublic> other = cryPkeyPrivatePublicKey(generate(algorithm));
        Ref<CryPkeyPrivate> key = generate(algorithm);
        write("ours", bytesOf(crySignTrySign(alg, key, data)));
        EXPECT_EQ(openssl("dgst -sha256 -prverify key -signature ours data"), "Verified OK\n");

        Ref<CryPkeyPublic> publicKey = cryPkeyPrivatePublicKey(key);
        Ref<PbBuffer> theirs = buffer(openssl("dgst -sha256 -sign key data"));
        EXPECT_TRUE(crySignVerify(alg, publicKey, theirs, data));
        EXPECT_FALSE(crySignVerify(alg, publicKey, theirs, buffer("0123456780")));
        EXPECT_FALSE(crySignVerify(alg, other, theirs, data));
        EXPECT_FALSE(crySignVerify(CRY_HASH_ALGORITHM_SHA3_256, publicKey, theirs, data));
        EXPECT_FALSE(crySignVerify(alg, publicKey, buffer(""), data));
    }
}

TEST_F(Signature, VerifiesOnEveryCurve) {
    int64_t verified = 0;
    for (int64_t curve = 0; CRY_PKEY_EC_NAMED_CURVE_OK(curve); ++curve) {
        Ref<CryPkeyPrivate> key = cryTryGenerateEcKeyPair(curve);
        Ref<PbBuffer> signature = key ? crySignTrySign(alg, key, data) : nullptr;
        if (!signature) continue;
        EXPECT_TRUE(crySignVerify(alg, Ref(cryPkeyPrivatePublicKey(key)), signature, data)) << curve;
        ++verified;
    }
    EXPECT_GT(verified, 50);
    EXPECT_TRUE(isNull(cryTryGenerateEcKeyPair(CRY_PKEY_EC_NAMED_CURVE_SM2)));
}

TEST_F(Signature, IsFedInPieces) {
    Ref<CryPkeyPrivate> key = generate(rsa);
    Ref<CrySignSigner> signer = crySignSignerTryCreate(alg, key);
    crySignSignerUpdateLeading(signer, data, 2);
    crySignSignerUpdateTrailing(signer, data, 3);
    crySignSignerUpdateInner(signer, data, 2, 3);
    crySignSignerUpdateOuter(signer, data, 2, 3);
    crySignSignerUpdateBytes(signer, pbBufferBacking(data), 1);
    crySignSignerUpdateInner(signer, nullptr, 0, 0);
    Ref<PbBuffer> signature = crySignSignerFinal(signer);
    EXPECT_EQ(hex(signature), hex(crySignTrySign(alg, key,
                                                 buffer("01"
                                                        "789"
                                                        "234"
                                                        "0156789"
                                                        "0"))));

    Ref<CrySignVerifier> verifier = crySignVerifierTryCreate(alg, Ref(cryPkeyPrivatePublicKey(key)), signature);
    crySignVerifierUpdateLeading(verifier, data, 2);
    crySignVerifierUpdateTrailing(verifier, data, 3);
    crySignVerifierUpdateInner(verifier, data, 2, 3);
    crySignVerifierUpdateOuter(verifier, data, 2, 3);
    crySignVerifierUpdateBytes(verifier, pbBufferBacking(data), 1);
    EXPECT_TRUE(crySignVerifierFinal(verifier));
}

TEST_F(Signature, FailsWithAKeyThatSignsNoDigest) {
    Ref<CryPkeyPrivate> key = generate("ED25519");
    EXPECT_TRUE(isNull(crySignTrySign(alg, key, data)));
    EXPECT_FALSE(crySignVerify(alg, Ref(cryPkeyPrivatePublicKey(key)), buffer(std::string(64, 0)), data));
}

TEST_F(Signature, FailsWithADigestThatOpensslLacks) {
    Ref<CryPkeyPrivate> key = generate(ec);
    Ref<CryPkeyPublic> publicKey = cryPkeyPrivatePublicKey(key);
    auto fetchDigestsWith = [](const char* properties) {
        EVP_set_default_properties(nullptr, properties);
        cry___HashDigestsShutdown();
        cry___HashDigestsStartup();
    };
    fetchDigestsWith("fips=yes");
    EXPECT_TRUE(isNull(crySignVerifierTryCreate(CRY_HASH_ALGORITHM_MD5, publicKey, data)));
    EXPECT_TRUE(isNull(crySignSignerTryCreate(CRY_HASH_ALGORITHM_MD5, key)));
    EXPECT_TRUE(isNull(cryHashTryCreate(CRY_HASH_ALGORITHM_MD5)));
    EXPECT_TRUE(isNull(cryMacTryCreateHmac(CRY_HASH_ALGORITHM_MD5, data)));
    fetchDigestsWith("");
}

TEST_F(Signature, IsConvertedBetweenDerAndRaw) {
    constexpr int64_t p256 = CRY_PKEY_EC_NAMED_CURVE_PRIME256V1;
    const std::string der = "300702010102020080";
    const std::string raw = std::string(62, '0') + "01" + std::string(62, '0') + "80";
    EXPECT_EQ(hex(crySignConvertDerToRaw(fromHex(der + "ff"), p256)), raw);
    EXPECT_EQ(hex(crySignConvertRawToDer(fromHex(raw + "ff"), p256)), der);
    EXPECT_TRUE(isNull(crySignConvertRawToDer(fromHex(raw.substr(2)), p256)));
    EXPECT_TRUE(isNull(crySignConvertDerToRaw(fromHex(der), CRY_PKEY_EC_NAMED_CURVE_SECP256K1)));
    EXPECT_TRUE(isNull(crySignConvertDerToRaw(buffer(""), p256)));

    for (int64_t curve : {CRY_PKEY_EC_NAMED_CURVE_SECP384R1, CRY_PKEY_EC_NAMED_CURVE_SECP521R1}) {
        Ref<PbBuffer> signature = crySignTrySign(alg, Ref(cryTryGenerateEcKeyPair(curve)), data);
        EXPECT_EQ(hex(crySignConvertRawToDer(Ref(crySignConvertDerToRaw(signature, curve)), curve)), hex(signature));
        EXPECT_TRUE(isNull(crySignConvertDerToRaw(signature, p256))) << "its numbers are too large";
    }
}
