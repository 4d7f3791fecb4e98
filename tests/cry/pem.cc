#include <openssl/pem.h>
#include "cry/tools.h"

static std::string blocksOf(Ref<PbVector> blocks) {
    if (!blocks) return "(null)";
    std::string all;
    for (CryPem* pem : pb::elements<CryPem>(blocks))
        all += '<' + printed(cryPemLabel(pem)) + ':' + bytesOf(cryPemData(pem)) + '>';
    return all;
}

static Ref<CryPem> block(const char* label, const std::string& data) {
    Ref<CryPem> pem = cryPemCreate();
    cryPemSetLabel(&pem, text(label));
    cryPemSetData(&pem, buffer(data));
    return pem;
}

TEST(Pem, IsWrittenInLinesOf64Digits) {
    std::string line(64, 'A');
    EXPECT_EQ(written(cryPemCreate()), "-----BEGIN -----\r\n-----END -----\r\n");
    EXPECT_EQ(written(block("A B", std::string(48, 0))),
              "-----BEGIN A B-----\r\n" + line + "\r\n-----END A B-----\r\n");

    Ref<CryPem> pem = block("X", std::string(49, 0));
    Ref<PbStore> stored = cryPemStore(pem);
    EXPECT_EQ(pbStoreLength(stored), 4);
    EXPECT_EQ(printed(pbStoreValueAt(stored, 2)), "AA==");
    pbStoreInsertStore(&stored, 1, store("ignored 1"));
    EXPECT_TRUE(cryPemEquals(pem, Ref(cryPemTryRestore(stored))));
}

TEST(Pem, IsReadStrictly) {
    const std::string a = "-----BEGIN A-----\naGk=\n-----END A-----\n";
    const std::pair<std::string, const char*> cases[] = {
        {a, "<A:hi>"},
        {"# note\r\r \t-----BEGIN A----- \r\naG\v# note\f k=\r-----END A-----", "<A:hi>"},
        {a + "-----BEGIN -----\n-----END -----", "<A:hi><:>"},
        {"", ""},
        {"# nothing else\n", ""},
        {"text\n" + a, "(null)"},
        {a + "text", "(null)"},
        {"# é\n" + a, "(null)"},
        {"-----BEGIN A-----\naGk=\n", "(null)"},
        {"-----BEGIN A-----\naGk=\n-----END B-----", "(null)"},
        {"-----BEGIN A  B-----\naGk=\n-----END A  B-----", "(null)"},
        {"-----BEGIN A-----\naGk\n-----END A-----", "(null)"},
        {"-----BEGIN A-----\nProc-Type: 4,ENCRYPTED\naGk=\n-----END A-----", "(null)"},
    };
    for (const auto& [given, expected] : cases) {
        EXPECT_EQ(blocksOf(cryPemVectorTryDecode(buffer(given))), expected) << given;
        EXPECT_EQ(pemOf(given) != nullptr, expected == "<A:hi>"s) << given;
    }
}

TEST(Pem, ManyBlocksComeBackFromTheirLines) {
    Ref<PbVector> blocks = pbVectorCreate();
    for (int i = 0; i < 20'000; ++i) pbVectorAppendObj(&blocks, cryPemObj(block("N", std::to_string(i))));
    Ref<PbVector> lines = cryPemVectorEncodeToStringVector(blocks);
    pbVectorPrependString(&lines, text("\u2003# é"));
    EXPECT_TRUE(pbVectorEquals(blocks, Ref(cryPemVectorTryDecodeFromStringVector(lines))));
    EXPECT_TRUE(isNull(cryPemTryDecodeFromStringVector(lines)));
}

TEST(Pem, HasAValidLabel) {
    for (const char* label : {"", "A", "X509 CRL", "a-b c"}) EXPECT_TRUE(cryPemLabelOk(text(label))) << label;
    for (const char* label : {" A", "A ", "-", "A -B", "A\tB", "é", "\x7F"})
        EXPECT_FALSE(cryPemLabelOk(text(label))) << label;
    EXPECT_DEATH(block("A-", ""), "cryPemLabelOk\\( label \\)");
    EXPECT_EQ(cryPemCompare(block("A", "z"), block("B", "a")), -1);
}

TEST(Pem, GoesThroughABio) {
    Ref<CryPem> pem = block("LARGE", std::string(40'000, 'x'));
    cry::Owned<BIO> bio(BIO_new(BIO_s_mem()));
    EXPECT_TRUE(cry___PemEncodeToBio(pem, bio.get()));
    EXPECT_TRUE(cryPemEquals(pem, Ref(cry___PemTryDecodeFromBio(bio.get()))));

    cry::ErrorMark mark;
    cry::Owned<BIO> readOnly(BIO_new_mem_buf("", 0));
    EXPECT_FALSE(cry___PemEncodeToBio(pem, readOnly.get()));
}

TEST(OpensslError, IsPutIntoWords) {
    EXPECT_EQ(printed(cry___OpensslErrorString(0)), "00000000:::");
    EXPECT_EQ(printed(cry___OpensslErrorString(ERR_PACK(ERR_LIB_PEM, 0, PEM_R_NO_START_LINE))),
              "0480006c:PEM routines::no start line");
}
