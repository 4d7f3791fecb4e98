// The values of DNS: options, record data, messages, and the decoder.
#include <map>
#include "in/dns_wire.h"
#include "in/fixtures.h"

using namespace wire;

TEST(DnsOptions, StoreWhatWasSetAndSkipWhatIsInvalid) {
    const std::string all =
        "maxBlockDuration 0; disableQueryAddresses true; disableQueryDomainNames false; disableQuerySrv true; "
        "cacheTimeout 60000; negativeCacheTimeout 0; tweakWindowsBypassCache true";
    const std::pair<std::string, std::string> cases[] = {
        {all, all},
        {"maxBlockDuration -1; cacheTimeout -5; negativeCacheTimeout -1; disableQuerySrv perhaps; other 1", ""},
    };
    for (const auto& [given, kept] : cases)
        EXPECT_EQ(shown(Ref(inDnsOptionsStore(Ref(inDnsOptionsRestore(store(given))), PB_FALSE))), shown(store(kept)));

    EXPECT_EQ(shown(Ref(inDnsOptionsStore(Ref(inDnsOptionsCreate()), PB_TRUE))),
              shown(store("maxBlockDuration 60000; disableQueryAddresses false; disableQueryDomainNames false; "
                          "disableQuerySrv false; cacheTimeout 60000; negativeCacheTimeout 3000; "
                          "tweakWindowsBypassCache false")));
}

TEST(DnsOptions, TellADefaultFromTheSameValueSet) {
    Ref<InDnsOptions> fresh = inDnsOptionsCreate();
    Ref<InDnsOptions> changed = fresh;
    inDnsOptionsSetCacheTimeout(&changed, 60000);
    EXPECT_LT(inDnsOptionsCompare(changed, fresh), 0);
    inDnsOptionsSetCacheTimeoutDefault(&changed);
    EXPECT_TRUE(inDnsOptionsEquals(changed, fresh));
    EXPECT_DEATH(inDnsOptionsSetCacheTimeout(&changed, -1), "cacheTimeout >= 0");
}

static Ref<InDnsDataInSrv> srvData(int priority, int weight, int port, const char* target = nullptr) {
    return inDnsDataInSrvCreate(priority, weight, port, target ? text(target) : nullptr);
}

TEST(DnsSrvData, ComparesByPriorityWeightTargetAndPort) {
    const Ref<InDnsDataInSrv> rising[] = {srvData(20, 9, 9, "z"), srvData(10, 0, 9, "z"), srvData(10, 1, 9),
                                          srvData(10, 1, 8, "a"), srvData(10, 1, 9, "a"), srvData(10, 1, 1, "b")};
    for (size_t i = 1; i < std::size(rising); ++i) EXPECT_LT(inDnsDataInSrvCompare(rising[i - 1], rising[i]), 0) << i;
    EXPECT_TRUE(inDnsDataInSrvEquals(srvData(1, 2, 3, "a"), srvData(1, 2, 3, "a")));
}

TEST(DnsSrvData, IsTriedByPriorityAndDrawnByWeight) {
    Ref<PbVector> records = pbVectorCreate();
    EXPECT_EQ(pbVectorLength(Ref(inDnsDataInSrvVectorOrder(records))), 0);
    for (const auto& srv :
         {srvData(20, 9, 5), srvData(10, 0, 3), srvData(10, 1, 1), srvData(10, 0, 4), srvData(10, 3, 2)})
        pbVectorAppendObj(&records, inDnsDataInSrvObj(srv));

    std::map<std::string, int> counts;  // by the sequence of ports
    for (int i = 0; i < 10000; ++i) {
        std::string ports;
        for (InDnsDataInSrv* srv : pb::elements<InDnsDataInSrv>(inDnsDataInSrvVectorOrder(records)))
            ports += std::to_string(inDnsDataInSrvPort(srv));
        ++counts[ports];
    }
    // Of the draws 0 to 4, two choose weight 1. The margin is six standard deviations or more.
    EXPECT_NEAR(counts["12345"], 2000, 280);
    EXPECT_NEAR(counts["12435"], 2000, 280);
    EXPECT_NEAR(counts["21345"], 3000, 280);
    EXPECT_NEAR(counts["21435"], 3000, 280);
    EXPECT_EQ(counts.size(), 4u);
}

TEST(DnsTxtData, IsAListOfShortStrings) {
    auto bytes = [](const std::string& content) { return Ref(pb::buffer(content)); };
    Ref<InDnsDataTxt> txt = inDnsDataTxtCreate();
    inDnsDataTxtAppendBuffer(&txt, bytes(std::string(255, 'x')));
    Ref<InDnsDataTxt> before = txt;
    inDnsDataTxtPrependBuffer(&txt, bytes("a"));
    inDnsDataTxtInsertBuffer(&txt, 1, bytes("b"));
    inDnsDataTxtAppendBuffer(&txt, bytes("c"));
    inDnsDataTxtDelBufferAt(&txt, 2);
    inDnsDataTxtSetBufferAt(&txt, 1, bytes("B"));

    std::string joined;
    for (PbBuffer* buf : pb::elements<PbBuffer>(inDnsDataTxtBuffersVector(txt))) joined += pb::bytes(buf);
    EXPECT_EQ(joined, "aBc");
    EXPECT_EQ(inDnsDataTxtBuffersLength(before), 1);
    Ref<PbVector> tooLong = pbVectorCreateFromObj(pbBufferObj(bytes(std::string(256, 'x'))));
    EXPECT_DEATH(inDnsDataTxtSetBuffersVector(&txt, tooLong), "pbBufferLength\\( buf \\) <= 255");
}

TEST(DnsRecord, HasTheTypeOfItsLastData) {
    Ref<InDnsResourceRecord> a = inDnsResourceRecordCreateInA(text("a.test"), 0x7FFFFFFF, ipAddress("192.0.2.1"));
    Ref<InDnsResourceRecord> mx = a;
    inDnsResourceRecordSetMx(&mx, 3, Ref(inDnsDataMxCreate(10, text("mail.test"))));
    EXPECT_EQ(inDnsResourceRecordType(mx), 15);
    EXPECT_EQ(inDnsResourceRecordClass(mx), 3);
    EXPECT_TRUE(isNull(inDnsResourceRecordInA(mx)));
    EXPECT_EQ(inDnsResourceRecordClass(a), 1);
    EXPECT_EQ(printed(inDnsResourceRecordInA(a)), "192.0.2.1");

    Ref<InDnsResourceRecord> ns = inDnsResourceRecordCreateNs(nullptr, 1, 0, text("ns.test"));
    EXPECT_EQ(inDnsResourceRecordType(ns), 2);
    EXPECT_TRUE(isNull(inDnsResourceRecordPtr(ns)));
}

TEST(DnsRecord, RefusesWhatNoMessageCanHold) {
    Ref<InDnsResourceRecord> rr = in___DnsResourceRecordCreate(nullptr, 99, 1, 0);
    EXPECT_DEATH(inDnsResourceRecordSetTtl(&rr, 0x80000000), "ttl <= 0x7FFFFFFF");
    EXPECT_DEATH(inDnsResourceRecordSetInA(&rr, ipAddress("::1")), "inAddressIsV4\\( ina \\)");
    EXPECT_DEATH(srvData(0, 65536, 0), "weight >= 0 && weight <= 65535");
    EXPECT_DEATH(Ref(inDnsDataSoaCreate(text("a"), text("b"), 0x80000000, 0, 0, 0, 0)), "serial>=");
}

static Ref<InDnsMessage> decode(const std::string& bytes) { return inDnsMessageTryDecode(Ref(pb::buffer(bytes))); }

TEST(DnsDecoder, ReadsTheHeader) {
    Ref<InDnsMessage> response = decode(everything());
    Ref<InDnsMessage> query = decode(header(0, 0, 0, 0, 0xFFFF & ~0x9583));
    auto describe = [](InDnsMessage* msg) {
        return std::vector<int64_t>{inDnsMessageId(msg),
                                    inDnsMessageIsQuery(msg),
                                    inDnsMessageOperation(msg),
                                    inDnsMessageAuthoritativeAnswer(msg),
                                    inDnsMessageTruncation(msg),
                                    inDnsMessageRecursionDesired(msg),
                                    inDnsMessageRecursionAvailable(msg),
                                    inDnsMessageResponse(msg)};
    };
    EXPECT_EQ(describe(response), (std::vector<int64_t>{0x1234, 0, 2, 1, 0, 1, 1, 3}));
    EXPECT_EQ(describe(query), (std::vector<int64_t>{0x1234, 1, 13, 0, 1, 0, 0, 12}));
    EXPECT_EQ(describe(Ref(inDnsMessageCreate())), (std::vector<int64_t>{0, 1, 0, 0, 0, 0, 0, 0}));
}

TEST(DnsDecoder, ReadsEveryKindOfDataAndFollowsPointers) {
    Ref<InDnsMessage> msg = decode(everything() + "ignored");
    ASSERT_TRUE(msg);
    Ref<InDnsQuestionRecord> asked = inDnsMessageQuestionRecordAt(msg, 0);
    EXPECT_EQ(printed(inDnsQuestionRecordName(asked)), "bücher.Test");
    EXPECT_EQ(inDnsQuestionRecordType(asked), 33);
    EXPECT_EQ(inDnsQuestionRecordClass(asked), 1);

    ASSERT_EQ(inDnsMessageAnswerLength(msg), 7);
    auto answer = [&](int idx) { return Ref(inDnsMessageAnswerResourceRecordAt(msg, idx)); };
    EXPECT_EQ(printed(inDnsResourceRecordCname(answer(0))), "alias.Test");
    EXPECT_EQ(inDnsResourceRecordTtl(answer(0)), 60);
    EXPECT_EQ(printed(inDnsResourceRecordName(answer(1))), "alias.Test") << "a pointer into record data";
    EXPECT_EQ(printed(inDnsResourceRecordInA(answer(1))), "192.0.2.1");
    EXPECT_EQ(printed(inDnsResourceRecordName(answer(2))), "bücher.Test") << "a pointer to a pointer";
    EXPECT_EQ(printed(inDnsResourceRecordInAaaa(answer(2))), "2001:DB8::1");
    EXPECT_EQ(inDnsResourceRecordClass(answer(3)), 3);
    EXPECT_EQ(inDnsDataMxPreference(Ref(inDnsResourceRecordMx(answer(3)))), 10);
    EXPECT_EQ(printed(inDnsDataMxExchange(Ref(inDnsResourceRecordMx(answer(3))))), "alias.Test");
    Ref<InDnsDataTxt> txt = inDnsResourceRecordTxt(answer(4));
    EXPECT_EQ(inDnsDataTxtBuffersLength(txt), 2);
    EXPECT_EQ(pb::bytes(Ref(inDnsDataTxtBufferAt(txt, 0))), "one");
    EXPECT_EQ(printed(inDnsResourceRecordPtr(answer(5))), "münchen");
    EXPECT_EQ(printed(inDnsResourceRecordInSrv(answer(6))), "10 5 5060 sip") << "a pointer to the root";

    ASSERT_EQ(inDnsMessageAuthorityLength(msg), 2);
    EXPECT_EQ(printed(inDnsResourceRecordNs(Ref(inDnsMessageAuthorityResourceRecordAt(msg, 0)))), "Test");
    Ref<InDnsDataSoa> soa = inDnsResourceRecordSoa(Ref(inDnsMessageAuthorityResourceRecordAt(msg, 1)));
    EXPECT_EQ(printed(inDnsDataSoaMname(soa)), "Test");
    EXPECT_EQ(printed(inDnsDataSoaRname(soa)), "first.last.Test");
    EXPECT_EQ(inDnsDataSoaSerial(soa), -1);
    EXPECT_EQ(inDnsDataSoaRefresh(soa), 1);
    EXPECT_EQ(inDnsDataSoaRetry(soa), 2);
    EXPECT_EQ(inDnsDataSoaExpire(soa), 3);
    EXPECT_EQ(inDnsDataSoaMinimum(soa), 0x7FFFFFFF);

    ASSERT_EQ(inDnsMessageAdditionalLength(msg), 1);
    Ref<InDnsResourceRecord> unknown = inDnsMessageAdditionalResourceRecordAt(msg, 0);
    EXPECT_FALSE(inDnsResourceRecordHasName(unknown));
    EXPECT_EQ(inDnsResourceRecordType(unknown), 41);
    EXPECT_EQ(inDnsResourceRecordClass(unknown), 4096);
}

// As BIND answers when a domain has moved twice.
TEST(DnsDecoder, FollowsAPointerIntoADname) {
    const std::string question = wire::question(name({"a", "test"}));  // the data of the first record is at 36
    Ref<InDnsMessage> msg = decode(header(1, 2) + question + record(firstName, 39, name({"b", "test"})) +
                                   record(pointer(36), 39, name({"c", "test"})));
    ASSERT_TRUE(msg);
    EXPECT_EQ(printed(inDnsResourceRecordName(Ref(inDnsMessageAnswerResourceRecordAt(msg, 1)))), "b.test");
}

TEST(DnsDecoder, RefusesAMessageThatIsCutOffAnywhere) {
    const std::string whole = everything();
    for (size_t length = 0; length < whole.size(); ++length) EXPECT_FALSE(decode(whole.substr(0, length))) << length;
}

// The question "a.test" takes the offsets 12 to 23.
static std::string answering(const std::string& record) {
    return header(1, 1) + question(name({"a", "test"})) + record;
}

TEST(DnsDecoder, RefusesFaultyNames) {
    const std::string x63(63, 'x');
    const std::string octets248 = labels({x63, x63, x63, std::string(55, 'x')});
    EXPECT_FALSE(decode(answering(record(octets248 + firstName, 99, "")))) << "256 octets, the pointer followed";
    EXPECT_TRUE(decode(answering(record(octets248 + labels({"12345"}) + root, 99, "")))) << "255 octets";
    EXPECT_TRUE(decode(answering(record(labels({"b."}) + pointer(19), 99, "")))) << "a full stop before the root";

    const std::pair<const char*, std::string> cases[] = {
        {"256 octets", octets248 + name({"123456"})},
        {"a reserved kind of label", name({std::string(62, 'x') + "\u00AD"})},
        {"a pointer to itself", pointer(24)},
        {"a pointer to its own first label", labels({"b"}) + pointer(24)},
        {"a pointer ahead", pointer(26)},
        {"a pointer into a label", pointer(15)},
        {"an invalid label", name({"xn--ü"})},
        {"an overlong UTF-8 full stop", name({"a\xC0\xAE"
                                              "b"})},
        {"a label that is a full stop", name({".", "com"})},
        {"a label that ends with one", labels({"b。"}) + firstName},
    };
    for (const auto& [fault, owner] : cases) EXPECT_FALSE(decode(answering(record(owner, 99, "")))) << fault;
}

// In processor time, and against a message of the same form, so that a slow or busy machine does not matter.
TEST(DnsDecoder, SpendsNoMoreOnPointersToANameThatIsNotAscii) {
    auto timeForPointersTo = [](const std::string& label) {
        constexpr int count = 3000;
        std::string longName;
        for (int i = 0; i < 80; ++i) longName += labels({label});
        std::string bytes = header(1, count) + question(longName + root);
        for (int i = 0; i < count; ++i) bytes += srv(1, 2, 3, firstName);
        std::clock_t begin = std::clock();
        EXPECT_TRUE(decode(bytes));
        return std::clock() - begin;
    };
    timeForPointersTo("ue");  // the first use of so much memory costs more than the decoding
    EXPECT_LT(timeForPointersTo("ü"), 20 * timeForPointersTo("ue"));
}

TEST(DnsDecoder, RefusesFaultyRecords) {
    const std::string times = u32(0) + u32(0) + u32(0) + u32(0);
    const std::pair<const char*, std::string> cases[] = {
        {"a negative time to live", record(root, 99, "", 1, 0x80000000)},
        {"A of 5 bytes", record(root, 1, "12345")},
        {"A of 3 bytes", record(root, 1, "123")},
        {"A of class 3", record(root, 1, "1234", 3)},
        {"AAAA of 4 bytes", record(root, 28, "1234")},
        {"CNAME of the root", record(root, 5, root)},
        {"a name that runs past its data", record(root, 2, labels({"b"})) + root},
        {"data left over", record(root, 12, firstName + "x")},
        {"MX of the root", record(root, 15, u16(1) + root)},
        {"SOA of the root", record(root, 6, firstName + root + u32(0) + times)},
        {"a negative SOA time", record(root, 6, firstName + firstName + times + u32(-1))},
        {"a TXT string that is too short", record(root, 16, "\5ab")},
        {"SRV of class 3", record(root, 33, u16(0) + u32(0) + root, 3)},
        {"SRV of 4 bytes", record(root, 33, u32(0))},
    };
    const std::string padding(32, '\0');  // so that the end of the message is not the reason
    for (const auto& [fault, bytes] : cases) EXPECT_FALSE(decode(answering(bytes) + padding)) << fault;
    EXPECT_TRUE(decode(answering(record(root, 16, "")) + padding)) << "TXT without strings";
}
