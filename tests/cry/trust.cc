// Trust tokens and bundles.
#include "cry/tools.h"

static Ref<PbByteSource> sourceOf(PbBuffer* data) {
    return pbBufferByteSourceByteSource(Ref(pbBufferByteSourceCreate(data)));
}

// Its read function fails at the first call, so no byte is ever delivered.
static Ref<PbByteSource> failingSource() {
    return pb___ByteSourceCreate([](PbObj*, uint8_t*, int64_t, int64_t*) { return PB_FALSE; }, nullptr, nullptr);
}

// The signer's certificate leads over middle to root. The token carries the first two; root is not
// in it and is given as the anchor when verifying. The signature covers the other fields, so the
// constructor signs last, and a test that changes a field has to sign again.
struct Token : WithOpenssl {
    CertificateAuthority root{"root"};
    Credentials middle = root.issue("middle", "", asAuthority);
    Credentials signer = root.issue("signer", "", signedBy(middle));
    Ref<PbBuffer> data = buffer(std::string(2 * 1024 * 1024, 'd'));  // ends where a piece does
    Ref<CryTrustToken> token = cryTrustTokenCreate();

    Token() {
        cryTrustTokenSetCertificate(&token, certificateOf(signer));
        cryTrustTokenSetExtraCertificates(&token, certificatesOf({middle}));
        cryTrustTokenSetTimeNow(&token);
        cryTrustTokenSetMetaData(&token, store("name \"bücher\"; version 2; list [ 1; true; { }; ]"));
        sign(signer);
    }

    // Signs the present state of token and data. The key need not belong to the certificate in the
    // token; that shows up when verifying.
    void sign(const Credentials& own) { EXPECT_TRUE(cryTrustTokenTrySignWithBuffer(&token, privateKeyOf(own), data)); }

    bool verifies(CryTrustToken* tested) const {
        return cry___TrustTokenTryVerifyWithAnchor(tested, sourceOf(data), certificateOf(root.own));
    }
};

// The signed bytes are the token's store without its signature, in the legacy binary encoding,
// with the data right behind. The openssl command checks this on its own, so a change of that
// encoding would show here even if signing and verifying still agreed.
TEST_F(Token, SignsItsOwnStoreAndThenTheData) {
    Ref<PbStore> stored = cryTrustTokenStore(token);
    pbStoreDelCstr(&stored, "signature", -1);
    write("signed", bytesOf(pbStoreLegacyBinaryEncodeToBuffer(stored)) + bytesOf(data));
    write("signature", bytesOf(cryTrustTokenSignature(token)));
    EXPECT_EQ(openssl("dgst -sha512 -signature signature -prverify " + signer.keyFile + " signed"), "Verified OK\n");
}

TEST_F(Token, VerifiesUntilAnythingIsChanged) {
    const std::function<void(Ref<CryTrustToken>*)> changes[] = {
        [](Ref<CryTrustToken>* changed) { cryTrustTokenSetMetaData(changed, store("version 3")); },
        [](Ref<CryTrustToken>* changed) { cryTrustTokenSetTime(changed, daysFromNow(1)); },
        [](Ref<CryTrustToken>* changed) { cryTrustTokenSetHashAlgorithm(changed, CRY_HASH_ALGORITHM_SHA3_512); },
        cryTrustTokenDelTime,
        cryTrustTokenDelCertificate,
        cryTrustTokenDelExtraCertificates,
        cryTrustTokenDelSignature,
    };
    for (const auto& change : changes) {
        // Each change starts from the signed token and must leave it as it is, which the check
        // after the loop confirms.
        Ref<CryTrustToken> changed = token;
        change(&changed);
        EXPECT_FALSE(verifies(changed)) << "change " << &change - changes;
    }
    EXPECT_TRUE(verifies(token));
    pbBufferAppendByte(&data, 0);
    EXPECT_FALSE(verifies(token));
}

// Signed anew after each change, so that the time decides and not a broken signature. In three
// days the certificates have expired; without a time the present counts.
TEST_F(Token, IsJudgedAtItsOwnTimeOrNow) {
    cryTrustTokenSetTime(&token, daysFromNow(3));
    sign(signer);
    EXPECT_FALSE(verifies(token));
    cryTrustTokenDelTime(&token);
    sign(signer);
    EXPECT_TRUE(verifies(token));
}

TEST_F(Token, MustBeSignedBelowTheAnchor) {
    EXPECT_FALSE(cryTrustTokenTryVerifyWithBuffer(token, data)) << "the built-in anchor is another one";
    Ref<CryX509Certificate> builtIn = cry___TrustAnchor();
    ASSERT_TRUE(builtIn);
    EXPECT_TRUE(cryX509BasicConstraintsCA(Ref(cryX509InfoBasicConstraints(Ref(cryX509CertificateInfo(builtIn))))));

    sign(middle);
    EXPECT_FALSE(verifies(token)) << "the key is not the certificate's";
    cryTrustTokenSetCertificate(&token, certificateOf(root.own));
    // Key and certificate fit this time, but the anchor itself may not sign a token, just a
    // certificate below it.
    sign(root.own);
    EXPECT_FALSE(verifies(token));
}

TEST_F(Token, IsRestored) {
    Ref<PbStore> stored = cryTrustTokenStore(token);
    EXPECT_TRUE(verifies(Ref(cryTrustTokenRestore(stored))));

    // Holds the right bytes but was given no label, so restoring drops the signature.
    Ref<CryPem> mislabelled = cryPemCreate();
    cryPemSetData(&mislabelled, Ref(cryTrustTokenSignature(token)));
    pb::put(&stored, "signature", Ref(cryPemStore(mislabelled)));
    EXPECT_FALSE(cryTrustTokenHasSignature(Ref(cryTrustTokenRestore(stored))));

    // The number becomes a name, the unreadable time is left out, and the meta data are stored as
    // an empty store though none were given.
    Ref<CryTrustToken> sparse = cryTrustTokenRestore(store("hashAlgorithm 10; time soon; extraCertificates [ ]"));
    EXPECT_EQ(shown(Ref(cryTrustTokenStore(sparse))),
              shown(store("hashAlgorithm CRY_HASH_ALGORITHM_SHA2_512; metaData { }; extraCertificates [ ]")));
}

TEST_F(Token, StaysAsItIsWhenSigningFails) {
    // Empty data can be signed as well. The two failures below, of the source and of a key of an
    // unfit type, must leave this signature in place, or the last verification of the token would
    // fail.
    data = buffer("");
    sign(signer);
    EXPECT_FALSE(cryTrustTokenTrySign(&token, privateKeyOf(middle), failingSource()));
    EXPECT_FALSE(cryTrustTokenTrySignWithBuffer(&token, privateKeyOf(openssl("genpkey -algorithm ED25519")), data));
    EXPECT_TRUE(verifies(token));
    EXPECT_FALSE(cry___TrustTokenTryVerifyWithAnchor(token, failingSource(), certificateOf(root.own)));
}

TEST_F(Token, TravelsInABundle) {
    // Large, empty, and a text that looks like the bundle's own "===" line and ends in a zero
    // byte. The data must not be mistaken for the frame.
    for (const std::string& content : {bytesOf(data), ""s, "\n===\n\0"s}) {
        data = buffer(content);
        sign(signer);
        Ref<PbBuffer> bundle = buffer("");
        ASSERT_TRUE(cryTrustBundleTryPackWithBuffer(token, data, &bundle));

        Ref<PbBuffer> unpacked = buffer("kept");
        Ref<CryTrustToken> arrived = cryTrustBundleTryUnpackWithBuffer(bundle, &unpacked);
        ASSERT_TRUE(arrived);
        // Unpacking appends to the buffer and does not clear it.
        EXPECT_TRUE(bytesOf(unpacked) == "kept" + content);
        EXPECT_TRUE(verifies(arrived));
    }
}

TEST_F(Token, BundlesReportWhatFails) {
    Ref<PbBuffer> bundle = buffer("");
    cryTrustBundleTryPackWithBuffer(token, buffer("data"), &bundle);
    // Spoils the first letter where the word first occurs, so "token" becomes "Xoken". The sink
    // must stay empty: no data may be passed on before the head of the bundle is accepted.
    for (const char* word : {"===", "CRY_TRUST_BUNDLE", "token"}) {
        std::string damaged = bytesOf(bundle);
        damaged[damaged.find(word)] = 'X';
        Ref<PbBufferByteSink> sink = pbBufferByteSinkCreate();
        EXPECT_TRUE(isNull(cryTrustBundleTryUnpack(sourceOf(buffer(damaged)), Ref(pbBufferByteSinkByteSink(sink)))));
        EXPECT_EQ(bytesOf(pbBufferByteSinkBuffer(sink)), "") << word;
    }

    // Linux lets this device be opened, but a write to it fails for lack of space. So the error
    // appears while writing and has to reach the result.
    auto fullDisk = [] { return Ref(pbPathFileOpenByteSink(Ref(pbPathTryDecodeCstr("/dev/full", -1)))); };
    EXPECT_TRUE(isNull(cryTrustBundleTryUnpack(sourceOf(bundle), fullDisk())));
    EXPECT_FALSE(cryTrustBundleTryPack(token, sourceOf(buffer("data")), fullDisk()));
    Ref<PbByteSink> memory = pbBufferByteSinkByteSink(Ref(pbBufferByteSinkCreate()));
    EXPECT_FALSE(cryTrustBundleTryPack(token, failingSource(), memory));
}
