// Digests, HMAC, random bytes, AES and UUIDs.
#include <set>
#include "cry/tools.h"

struct Digest : WithOpenssl {};

TEST_F(Digest, AgreesWithOpenssl) {
    // The index of a name is passed as the algorithm, so the names must keep the order of the
    // algorithm constants.
    const char* names[] = {"md5",    "sha1",     "sha224",   "sha256",   "sha384",
                           "sha512", "sha3-224", "sha3-256", "sha3-384", "sha3-512"};
    std::string data(1'100'000, 'x');
    write("data", data);
    auto theirs = [&](const std::string& options) {
        std::string line = openssl("dgst -r -" + options + " data");
        // With -r the line starts with the digest, and a space parts it from the file name.
        return line.substr(0, line.find(' '));
    };
    for (int64_t alg = 0; alg < std::ssize(names); ++alg) {
        SCOPED_TRACE(names[alg]);
        Ref<PbBuffer> digest = cryHashTryCompute(alg, buffer(data));
        EXPECT_EQ(hex(digest), theirs(names[alg]));
        EXPECT_EQ(hex(cryMacTryComputeHmac(alg, buffer("key"), buffer(data))), theirs(names[alg] + " -hmac key"s));
        EXPECT_EQ(cryHashAlgorithmDigestSizeBits(alg), pbBufferBitLength(digest));
        // OpenSSL gives the block size in bytes, ours is in bits.
        EXPECT_EQ(cryHashAlgorithmBlockSizeBits(alg), 8 * EVP_MD_get_block_size(EVP_get_digestbyname(names[alg])));
    }
}

TEST_F(Digest, TakesAnEmptyKeyAndEmptyData) {
    EXPECT_EQ(hex(cryHashTryCompute(CRY_HASH_ALGORITHM_MD5, buffer(""))), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(hex(cryMacTryComputeHmac(CRY_HASH_ALGORITHM_MD5, buffer(""), buffer(""))),
              "74e6f7298a9c2d168935f58c001bad88");
}

TEST_F(Digest, IsFedInPieces) {
    constexpr int64_t alg = CRY_HASH_ALGORITHM_SHA1;
    Ref<PbBuffer> digits = buffer("0123456789");
    // What the calls below feed, one line for each: the first two digits, the last three, three
    // from offset 2, all but those three, and the low eight bits of 0x141, which are 0x41 or A.
    // The call with null and no bytes adds nothing.
    Ref<PbBuffer> fed = buffer(
        "01"
        "789"
        "234"
        "0156789"
        "A");

    Ref<CryHash> hash = cryHashTryCreate(alg);
    cryHashUpdateLeading(hash, digits, 2);
    cryHashUpdateTrailing(hash, digits, 3);
    cryHashUpdateInner(hash, digits, 2, 3);
    cryHashUpdateOuter(hash, digits, 2, 3);
    cryHashUpdateBytes(hash, nullptr, 0);
    cryHashUpdateByte(hash, 0x141);
    // 8 + 3 goes past the ten digits. The call dies in a child process, so the hash here is not
    // touched and can be finished.
    EXPECT_DEATH(cryHashUpdateInner(hash, digits, 8, 3), "pbBufferLength\\( data \\) >= byteOffset \\+ byteCount");
    EXPECT_EQ(hex(cryHashFinal(hash)), hex(cryHashTryCompute(alg, fed)));
    EXPECT_TRUE(cry___HashIsFinal(hash));
    // A finished hash gives its digest once; asking again ends the process, as does feeding a
    // finished MAC below.
    EXPECT_DEATH(Ref(cryHashFinal(hash)), "!hash->final");

    Ref<CryMac> mac = cryMacTryCreateHmac(alg, digits);
    cryMacUpdateLeading(mac, digits, 2);
    cryMacUpdateTrailing(mac, digits, 3);
    cryMacUpdateInner(mac, digits, 2, 3);
    cryMacUpdateOuter(mac, digits, 2, 3);
    cryMacUpdateBytes(mac, nullptr, 0);
    cryMacUpdateByte(mac, 0x141);
    EXPECT_EQ(hex(cryMacFinal(mac)), hex(cryMacTryComputeHmac(alg, digits, fed)));
    EXPECT_DEATH(cryMacUpdateByte(mac, 0), "!mac->final");
}

TEST(Random, FillsWhatIsAskedFor) {
    Ref<PbBuffer> bytes = buffer("kept");
    // The random bytes are appended, so the four that were there stay in front.
    cryRandom(&bytes, 10'000);
    std::string_view all = pb::bytes(bytes);
    EXPECT_EQ(all.size(), 10'004u);
    EXPECT_TRUE(all.starts_with("kept"));
    // With 10,000 random bytes, the chance that one of the 256 values is missing is about 3 in
    // 10^15.
    EXPECT_EQ(std::set(all.begin(), all.end()).size(), 256u);

    EXPECT_EQ(pbBufferLength(Ref(cryTryRandomData(16, PB_TRUE))), 16);
    EXPECT_NE(hex(cryTryRandomData(16, PB_TRUE)), hex(cryTryRandomData(16, PB_TRUE)));
}

TEST(Aes, GivesTheExamplesOfFips197) {
    const std::string plain = "00112233445566778899aabbccddeeff";
    // The three keys are the first 16, 24 and 32 of these bytes.
    Ref<PbBuffer> keys = fromHex("000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f");
    const std::pair<int64_t, const char*> cases[] = {
        {16, "69c4e0d86a7b0430d8cdb78070b4c55a"},
        {24, "dda97ca4864cdfe06eaf70a0ec0d7191"},
        {32, "8ea2b7ca516745bfeafc49904b496089"},
    };
    auto process = [](CryAes* aes, const std::string& block) {
        uint8_t result[16];
        // The temporary buffer lives until the call returns, so its bytes can be lent to it.
        cryAesProcessBlock(aes, result, pbBufferBacking(fromHex(block)));
        return hex(pbBufferCreateFromBytesCopy(result, 16));
    };
    for (auto [keyLength, cipher] : cases) {
        Ref<PbBuffer> key = pbBufferRead(keys, 0, keyLength);
        Ref<CryAes> encrypter = cryAesTryCreate(CRY_AES_MODE_ECB, CRY_AES_OPERATION_ENCRYPT, key);
        EXPECT_EQ(process(encrypter, plain), cipher);
        EXPECT_EQ(process(encrypter, plain), cipher) << "blocks are independent";
        EXPECT_EQ(process(Ref(cryAesTryCreate(CRY_AES_MODE_ECB, CRY_AES_OPERATION_DECRYPT, key)), cipher), plain);
    }
    // AES has no key of 20 bytes. A wrong length ends the process instead of giving null.
    EXPECT_DEATH(Ref(cryAesTryCreate(0, 0, Ref(pbBufferRead(keys, 0, 20)))), "cryAesValidateKey\\( key \\)");
}

// Null when the text cannot be read as a UUID.
static Ref<CryUuid> uuid(const std::string& written) { return cryUuidTryCreateFromString(text(written)); }

TEST(Uuid, IsRandomOrBasedOnAName) {
    Ref<CryUuid> random = cryUuidCreate();
    // The version digit follows eight digits, a hyphen, four digits and another hyphen, which puts
    // it at index 14.
    EXPECT_EQ(printed(random)[14], '4');
    EXPECT_EQ(cryUuidVariant(random), CRY_UUID_VARIANT_STANDARD);
    EXPECT_EQ(cryUuidVersion(random), CRY_UUID_VERSION_RANDOM_NUMBER_BASED);
    EXPECT_FALSE(cryUuidEquals(random, Ref(cryUuidCreate())));

    // Python's uuid5 is the reference. The command writes ü as an escape and stays plain ASCII,
    // while our name is UTF-8, so the results agree only if the name is hashed as UTF-8. The
    // newline after each one matches what print adds.
    std::string ours;
    for (auto space : {cryUuidNamespaceDns, cryUuidNamespaceUrl, cryUuidNamespaceOid, cryUuidNamespaceX500})
        ours += printed(cryUuidTryCreateNameBasedStringName(Ref(space()), text("bücher"))) + '\n';
    EXPECT_EQ(ours, outputOf(R"py(python3 -c 'from uuid import *
for space in NAMESPACE_DNS, NAMESPACE_URL, NAMESPACE_OID, NAMESPACE_X500: print(uuid5(space, "b\xfccher"))')py"));
}

TEST(Uuid, TellsVariantAndVersion) {
    // The nil UUID has zero variant bits, which is the NCS variant. A version is told only for the
    // standard variant, so here it is -1.
    EXPECT_EQ(cryUuidVariant(Ref(cryUuidCreateNil())), CRY_UUID_VARIANT_RESERVED_FOR_NCS);
    EXPECT_EQ(cryUuidVersion(Ref(cryUuidCreateNil())), -1);
    EXPECT_EQ(cryUuidVersion(Ref(cryUuidNamespaceDns())), CRY_UUID_VERSION_TIME_BASED);
    // The variant is in the top bits of the fourth group: df starts with 110 and e0 with 111. The
    // digit 6 in the version's place does not count in the last check, because the variant is not
    // the standard one.
    EXPECT_EQ(cryUuidVariant(uuid("00000000-0000-6000-df00-000000000000")), CRY_UUID_VARIANT_RESERVED_FOR_MICROSOFT);
    EXPECT_EQ(cryUuidVariant(uuid("00000000-0000-6000-e000-000000000000")), CRY_UUID_VARIANT_RESERVED_FOR_FUTURE);
    EXPECT_EQ(cryUuidVersion(uuid("00000000-0000-6000-e000-000000000000")), -1);
}

TEST(Uuid, IsWrittenAndRead) {
    const std::string plain = "6ba7b810-9dad-11d1-80b4-00c04fd430c8";
    const std::string fancy = "\"'{6BA7B810_9DAD_11D1_80B4_00C04FD430C8}'\"";
    // -1 sets all flags at once: quotes, braces, capitals and underscores.
    EXPECT_EQ(printed(cryUuidToStringWithFlags(uuid(plain), -1)), fancy);
    // Reading accepts surrounding blanks, repeated braces, a mix of both separators, and a plus
    // sign in place of a leading zero.
    for (const std::string& form : {fancy, " {{" + plain + "}}\n", "6ba7b810_9dad-11d1_80b4-+0c04fd430c8"s})
        EXPECT_EQ(printed(uuid(form)), plain) << form;
    // Refused are a lone quote, an open brace, blanks inside braces, a digit too many or too few,
    // missing separators and a letter that is no hex digit.
    for (const std::string& form : {""s, "'"s, '{' + plain, "{ " + plain + '}', plain + '0', plain.substr(1),
                                    "6ba7b8109dad11d180b400c04fd430c8"s, "6ba7b810-9dad-11d1-80b4-00c04fd430cg"s})
        EXPECT_FALSE(uuid(form)) << form;

    Ref<PbBuffer> binary = cryUuidToBinary(uuid(plain));
    EXPECT_EQ(printed(cryUuidTryCreateFromBinary(binary)), plain);
    EXPECT_TRUE(isNull(cryUuidTryCreateFromBinaryBytes(pbBufferBacking(binary), 15)));
    // 6b comes before ff only if bytes are compared as unsigned; as a signed byte, ff would be -1
    // and come first.
    EXPECT_EQ(cryUuidCompare(uuid(plain), uuid("ff" + plain.substr(2))), -1);
}
