// Queries, the cache and the workers, against a real name server and against one that the test plays.
#include <dlfcn.h>
#include <bit>
#include <csignal>
#include <filesystem>
#include "in/fixtures.h"
#include "in/name_server.h"
#include "support/network.h"

using namespace std::chrono_literals;

// Addresses and priorities are out of order here, so that a sorted result cannot simply be the
// order of the zone. An SRV entry reads target, port, priority, weight.
static const std::string zone =
    "--host-record=two.test,192.0.2.9,2001:db8::5 --host-record=two.test,126.0.0.2 --host-record=two.test,10.0.0.1 "
    "--host-record=two.test,126.0.0.1 --host-record=xn--bcher-kva.test,192.0.2.20 "
    "--host-record=short.search.test,192.0.2.30 --srv-host=_sip._udp.test,two.test,5060,20,5 "
    "--srv-host=_sip._udp.test,xn--bcher-kva.test,5062,10,5 --srv-host=_sip._tcp.test";

// Must match the number of workers in the module. Tests that need all of them busy start this many
// queries, and one more must then wait.
constexpr int workerCount = 64;

// Options for the resolver's file. With the usual ones of these tests, it gives up after 2 s, which is too soon where
// the questions of all workers come before the first answer.
static const std::string patient = "timeout:2 attempts:15";

// By how many milliseconds the clock of the lookups is ahead.
static std::atomic<int64_t> lead = 0;

// The module calls this one, too, in place of the runtime's.
extern "C" int64_t pb___Timestamp() {
    // The runtime's own function is the next one in the order of symbol lookup. It is looked up
    // once, at the first call, whichever thread makes it.
    static auto original = std::bit_cast<int64_t (*)()>(dlsym(RTLD_NEXT, "pb___Timestamp"));
    return original() + lead;
}

static std::string joined(Ref<PbVector> vector) {
    // Null and empty must stay distinct: a query object that has failed has a null vector, while a
    // blocking call that fails or gives up returns an empty one.
    if (!vector) return "(null)";
    std::string all;
    for (Ref<PbObj> element : pb::elements(vector)) all += (all.empty() ? "" : ", ") + printed(element);
    return all;
}

class DnsLookup : public testing::Test {
protected:
    Ref<InStack> stack = loopbackStack();

    void SetUp() override { NEEDS_OWN_NETWORK(); }

    // Returns when the stack has adopted it.
    void reconfigure(const std::string& dnsOptions, const std::string& address = "127.0.0.1") {
        Watch update;
        inStackUpdateAddSignalable(stack, update);
        // The options come whole from a temporary stack, so each call also puts back to its
        // default what an earlier call changed and this one does not name.
        inStackSetOptions(stack, Ref(inStackOptions(loopbackStack(address, "dnsOptions { " + dnsOptions + "; }"))));
        ASSERT_TRUE(update.wait());
    }

    std::string addressesOf(const std::string& name) {
        return joined(inDnsQueryAddressesVectorForDomainName(stack, text(name), nullptr, nullptr));
    }

    std::string srvOf(const std::string& name) { return joined(inDnsQuerySrv(stack, text(name), nullptr, nullptr)); }

    // Does not block. The lookup goes on even if the caller drops the query, and another query for
    // the same name joins it or gets its cached result.
    Ref<InDnsQuerySrv> srvQuery(const std::string& name) { return inDnsQuerySrvCreate(stack, text(name), nullptr); }

    // The state that queries for one name share. Tests compare it by identity: the same object
    // means that the cache entry lives on, another that it was made anew.
    Ref<InDnsQueryAddressesImp> addressesState(const std::string& name) {
        return in___StackDnsQueryAddresses(stack, text(name), nullptr);
    }
};

TEST_F(DnsLookup, KeepsOnlyTheFirstOfThousandsOfRecords) {
    std::string records;
    for (int i = 0; i < 1000; ++i)
        records += " --host-record=many.test,10.0." + std::to_string(i / 250) + "." + std::to_string(i % 250);
    NameServer server(records);
    EXPECT_EQ(pbVectorLength(Ref(inDnsQueryAddressesVectorForDomainName(stack, text("many.test"), nullptr, nullptr))),
              256);
}

TEST_F(DnsLookup, FindsEachAddressOnceAndInOrder) {
    NameServer server(zone);
    Ref<InDnsQueryAddresses> query = inDnsQueryAddressesCreate(stack, text("two.test"), nullptr);
    Watch end;
    Watch error;
    inDnsQueryAddressesEndAddSignalable(query, end);
    inDnsQueryAddressesErrorAddSignalable(query, error);
    ASSERT_TRUE(end.wait());
    EXPECT_FALSE(inDnsQueryAddressesError(query));
    EXPECT_FALSE(error.isTold());
    EXPECT_EQ(joined(inDnsQueryAddressesAddressesVector(query)),
              "10.0.0.1, 126.0.0.1, 126.0.0.2, 192.0.2.9, 2001:DB8::5");
    EXPECT_EQ(inDnsQueryAddressesAddressesLength(query), 5);
    EXPECT_EQ(printed(inDnsQueryAddressesAddressAt(query, 3)), "192.0.2.9");
    // The capital, the ideographic full stop and the final dot are evened out before the question,
    // which is for xn--bcher-kva.test.
    EXPECT_EQ(addressesOf("Bücher。test."), "192.0.2.20");
}

TEST_F(DnsLookup, FailsForANameThatDnsDoesNotHaveAsItStands) {
    NameServer server(zone);
    // All but the first could succeed by a shortcut: "short" through a search domain, the next two
    // as written addresses, and the last if it were cut at its null character, which would leave
    // two.test.
    const std::string cases[] = {"none.test", "short", "127.1", "192.0.2.9", std::string("two.test\0.x", 11)};
    for (const std::string& name : cases) {
        Ref<InDnsQueryAddresses> query = inDnsQueryAddressesCreate(stack, text(name), nullptr);
        ASSERT_TRUE(eventually([&] { return inDnsQueryAddressesEnd(query); }));
        EXPECT_TRUE(inDnsQueryAddressesError(query)) << name;
        EXPECT_TRUE(isNull(inDnsQueryAddressesAddressesVector(query)));
        EXPECT_TRUE(isNull(inDnsQueryAddressesBestAddress(query)));
    }
    EXPECT_EQ(srvOf(std::string("_sip._udp.test\0", 15)), "");
    EXPECT_EQ(srvOf("two.test"), "");
    // Five labels of 60 with their length bytes and the final zero make 5 * 61 + 1 = 306 bytes,
    // while DNS allows 255 for a name.
    EXPECT_EQ(srvOf(std::string(60, 'a') + "." + std::string(60, 'b') + "." + std::string(60, 'c') + "." +
                    std::string(60, 'd') + "." + std::string(60, 'e')),
              "")
        << "too long for a question";
}

TEST_F(DnsLookup, ChoosesTheAddressNearestToTheStacks) {
    NEEDS_IPV6();
    NameServer server(zone);
    const std::pair<const char*, const char*> cases[] = {
        {"127.0.0.1", "126.0.0.1"},
        {"::1", "2001:DB8::5"},
        {"198.51.100.77", "10.0.0.1"},  // the host has no such address
    };
    for (auto [own, best] : cases)
        EXPECT_EQ(printed(inDnsQueryAddressForDomainName(loopbackStack(own), text("two.test"), nullptr, nullptr)),
                  best);
}

TEST_F(DnsLookup, FindsTheNameOfAnAddress) {
    NameServer server(zone);
    // The encoded name comes back as Unicode. 2001:DB8::A has no name in the zone, so the address
    // itself, in lower case, takes its place.
    const std::pair<const char*, const char*> cases[] = {
        {"192.0.2.20", "bücher.test"}, {"2001:db8::5", "two.test"}, {"2001:DB8::A", "2001:db8::a"}};
    for (auto [address, name] : cases) {
        EXPECT_EQ(printed(inDnsQueryDomainNameForAddress(stack, ipAddress(address), nullptr, nullptr)), name);
        EXPECT_EQ(joined(inDnsQueryDomainNamesVectorForAddress(stack, ipAddress(address), nullptr, nullptr)), name);
    }
}

TEST_F(DnsLookup, FindsServicesInTheOrderOfTrying) {
    NameServer server(zone);
    // Priority 10 comes before 20. The second service has no target in the zone: the server then
    // sends the root, printed as null, with port 1 and zeros for priority and weight.
    EXPECT_EQ(srvOf("_sip._udp.test"), "10 5 5062 bücher.test, 20 5 5060 two.test");
    EXPECT_EQ(srvOf("_sip._tcp.test"), "0 0 1 null");
}

TEST_F(DnsLookup, TakesOnlyGoodSrvDataFromAnAnswer) {
    ManualNameServer server;
    const std::string good = wire::srv(1, 2, 3, wire::name({"a"}));
    const std::string alias = wire::record(wire::firstName, IN_DNS_RECORD_TYPE_CNAME, wire::name({"b"}));
    // The CNAME record is skipped and the two equal SRV records become one. With no SRV record
    // left, the query fails. In the third case, a target has a label that is itself a dot, which
    // spoils the whole answer, the good record included.
    const std::pair<std::vector<std::string>, const char*> cases[] = {
        {{alias, good, good}, "1 2 3 a"},
        {{alias}, "(null)"},
        {{good, wire::srv(1, 2, 3, wire::name({".", "com"}))}, "(null)"},
    };
    for (int number = 0; const auto& [records, result] : cases) {
        Ref<InDnsQuerySrv> query = srvQuery(std::to_string(++number) + ".test");
        server.answer(server.nextQuestion(), records);
        ASSERT_TRUE(eventually([&] { return inDnsQuerySrvEnd(query); }));
        EXPECT_EQ(joined(inDnsQuerySrvDataInSrvsVector(query)), result);
    }
}

TEST_F(DnsLookup, WaitsForNoOtherWhileAWorkerIsFree) {
    ResolverFile resolver({"127.0.0.1"}, patient);
    ManualNameServer server;
    std::vector<Ref<InDnsQuerySrv>> queries;
    std::vector<ManualNameServer::Question> questions;
    for (int i = 0; i < workerCount + 1; ++i) queries.push_back(srvQuery(std::to_string(i) + ".test"));
    // Of the 65 queries, 64 get their questions out while nothing is answered. The question of the
    // last comes only after an answer has freed a worker.
    for (int i = 0; i < workerCount; ++i) questions.push_back(server.nextNewQuestion());
    for (InDnsQuerySrv* query : queries) EXPECT_FALSE(inDnsQuerySrvEnd(query)) << "one had to time out first";

    for (const auto& question : questions) server.answer(question, {wire::srv(1, 2, 3, wire::root)});
    server.answer(server.nextNewQuestion(), {wire::srv(1, 2, 3, wire::root)});
    for (InDnsQuerySrv* query : queries)
        ASSERT_TRUE(eventually([&] { return inDnsQuerySrvDataInSrvsLength(query) == 1; }));
}

TEST_F(DnsLookup, StopsBlockingInTimeOrOnRequestAndCachesTheLateAnswer) {
    ManualNameServer server;
    Ref<PbSignal> abort = pbSignalCreate();
    pbSignalAssert(abort);
    // As the signal is asserted beforehand, the call returns without a result, but the lookup that
    // it started goes on. The next call, which has no time to block, joins that same lookup.
    EXPECT_EQ(joined(inDnsQuerySrv(stack, text("late.test"), abort, nullptr)), "");
    reconfigure("maxBlockDuration 0");
    EXPECT_EQ(srvOf("late.test"), "");

    server.answer(server.nextQuestion(), {wire::srv(1, 2, 3, wire::root)});
    EXPECT_TRUE(eventually([&] { return srvOf("late.test") == "1 2 3 null"; }));
    EXPECT_EQ(server.nextQuestion(0ms).port, -1) << "all share one lookup";
}

TEST_F(DnsLookup, KeepsAnswersAndFailuresEachForTheirTime) {
    NameServer server(zone);

    // With the largest 64-bit number as timeout, adding the current time must not wrap round, or
    // the failure would seem to have expired at once.
    const struct {
        const char *options, *brief, *lasting;
    } cases[] = {
        {"cacheTimeout 20; negativeCacheTimeout 9223372036854775807", "two.test", "none.test"},
        {"negativeCacheTimeout 20", "none.test", "two.test"},
    };

    for (const auto& c : cases) {
        stack = loopbackStack();
        reconfigure(c.options);
        Ref<InDnsQueryAddressesImp> kept = addressesState(c.lasting);
        ASSERT_TRUE(eventually([&] { return in___DnsQueryAddressesImpEnd(kept); }));
        // This reference holds on to the old state during the polling, so that a new state cannot
        // get the same address and pass for the old one.
        Ref<InDnsQueryAddressesImp> forgotten = addressesState(c.brief);
        EXPECT_TRUE(eventually([&] { return addressesState(c.brief) != forgotten; })) << c.options;
        EXPECT_TRUE(addressesState(c.lasting) == kept) << c.options;
        addressesOf(c.brief);  // so that no lookup outlasts the server
    }
}

TEST_F(DnsLookup, CountsTheCacheTimeFromTheAnswer) {
    ManualNameServer server;
    reconfigure("cacheTimeout 200");
    Ref<InDnsQuerySrv> query = srvQuery("slow.test");
    ManualNameServer::Question question = server.nextQuestion();
    // The wait is longer than the cache time, but as the lookup has no answer yet, nothing expires
    // and each poll joins it.
    EXPECT_FALSE(eventually([&] { return inDnsQuerySrvEnd(srvQuery("slow.test")); }, 250ms));

    // Taken before the answer is sent, so that the measured time can come out too long but not too
    // short.
    int64_t answeredAt = pbTimestamp();
    server.answer(question, {wire::srv(1, 2, 3, wire::root)});
    ASSERT_TRUE(eventually([&] { return inDnsQuerySrvEnd(query); }));
    ASSERT_TRUE(eventually([&] { return !inDnsQuerySrvEnd(srvQuery("slow.test")); }));
    EXPECT_GE(pbTimestamp() - answeredAt, 200);
    server.answer(server.nextQuestion());
}

TEST_F(DnsLookup, ForgetsWhatWasAskedForOnceWhenStrangersFillTheCache) {
    ManualNameServer server;
    std::vector<std::string> records;
    for (int port = 1; port <= 40; ++port) records.push_back(wire::srv(1, 1, port, wire::root));
    // Expects a question at the server, so it suits only names that are not in the cache. Of the
    // 40 records, 32 are kept.
    auto ask = [&](const std::string& name) {
        Ref<InDnsQuerySrv> query = srvQuery(name);
        server.answer(server.nextQuestion(), records);
        EXPECT_TRUE(eventually([&] { return inDnsQuerySrvDataInSrvsLength(query) == 32; }));
    };
    ask("once.test");
    ask("trunk.test");
    EXPECT_TRUE(inDnsQuerySrvEnd(srvQuery("trunk.test")));
    // The second request for trunk.test sets it apart from once.test. It must outlast 1200 other
    // names, while once.test has to be asked for again at the end.
    for (int i = 0; i < 1200; ++i) ask(std::to_string(i) + ".test");
    EXPECT_TRUE(inDnsQuerySrvEnd(srvQuery("1199.test")));
    EXPECT_TRUE(inDnsQuerySrvEnd(srvQuery("trunk.test")));
    ask("once.test");
}

TEST_F(DnsLookup, FlushesTheKindWhoseSwitchChanges) {
    ManualNameServer server;
    Ref<InDnsQueryDomainNamesImp> other = in___StackDnsQueryDomainNames(stack, ipAddress("127.0.0.1"), nullptr);
    Ref<InDnsQuerySrv> underWay = srvQuery("a.test");
    ManualNameServer::Question question = server.nextQuestion();

    // Only the SRV switch changes, so the SRV lookup under way fails while the reverse lookup
    // keeps its state. Failures last a minute here, so that the one of b.test cannot merely have
    // expired when the switch goes back.
    reconfigure("disableQuerySrv true; negativeCacheTimeout 60000");
    EXPECT_TRUE(inDnsQuerySrvError(underWay));
    EXPECT_TRUE(inDnsQuerySrvError(srvQuery("b.test"))) << "a disabled kind fails at once";
    EXPECT_TRUE(Ref(in___StackDnsQueryDomainNames(stack, ipAddress("127.0.0.1"), nullptr)) == other);
    server.answer(question);

    reconfigure("disableQuerySrv false");
    EXPECT_FALSE(inDnsQuerySrvEnd(srvQuery("b.test"))) << "the failure is forgotten";
    server.answer(server.nextQuestion());
}

TEST_F(DnsLookup, FlushesAllWhenTheStackGetsAnotherAddress) {
    ManualNameServer server;
    // Disabled kinds fail without a question, which gives finished states that stay in the cache
    // for a minute. Setting the same options again keeps them. The other address drops them, and
    // ends the SRV lookup too, though its kind is not disabled.
    const std::string options = "disableQueryAddresses true; disableQueryDomainNames true; negativeCacheTimeout 60000";
    reconfigure(options);
    Ref<InDnsQueryAddressesImp> addresses = addressesState("a.test");
    Ref<InDnsQueryDomainNamesImp> names = in___StackDnsQueryDomainNames(stack, ipAddress("192.0.2.1"), nullptr);
    Ref<InDnsQuerySrv> underWay = srvQuery("a.test");
    ManualNameServer::Question question = server.nextQuestion();
    EXPECT_TRUE(in___DnsQueryAddressesImpError(addresses));
    EXPECT_TRUE(in___DnsQueryDomainNamesImpError(names));
    reconfigure(options);
    EXPECT_TRUE(addressesState("a.test") == addresses);

    reconfigure(options, "::1");
    EXPECT_TRUE(inDnsQuerySrvError(underWay));
    EXPECT_FALSE(addressesState("a.test") == addresses);
    EXPECT_FALSE(Ref(in___StackDnsQueryDomainNames(stack, ipAddress("192.0.2.1"), nullptr)) == names);
    server.answer(question);
}

// A name server that has an answer only over TCP, where it falls silent.
struct SilentNameServer : ManualNameServer {
    ResolverFile resolver{{"127.0.0.1"}, patient};
    Socket listener = Socket::listen(53);
    // Held open without an answer, since a closed connection would let the C library go on. When
    // the other side closes one, the thread that waited on it has let go.
    std::vector<Socket> connections;

    // Returns false when none comes in time.
    bool takeQuestion(std::chrono::milliseconds limit = patience) {
        Question question = nextNewQuestion(limit);
        if (question.port == -1) return false;
        // A truncated answer makes the resolver ask again over TCP. Once the connection is
        // readable, the question has arrived and the worker waits for an answer that does not
        // come.
        answerTruncated(question);
        connections.push_back(listener.accept());
        EXPECT_TRUE(connections.back().isReadable());
        return true;
    }
};

static int64_t threadCount() {
    return std::distance(std::filesystem::directory_iterator("/proc/self/task"), std::filesystem::directory_iterator());
}

TEST_F(DnsLookup, FailsAfterAMinuteWithoutAnAnswerAndFreesItsWorker) {
    SilentNameServer server;
    // Otherwise the later query for 0.test would find the remembered failure and ask nothing.
    reconfigure("negativeCacheTimeout 0");
    auto threadsBefore = threadCount();
    std::vector<Ref<InDnsQuerySrv>> queries;
    for (int i = 0; i < workerCount; ++i) queries.push_back(srvQuery(std::to_string(i) + ".test"));
    for (int i = 0; i < workerCount; ++i) server.takeQuestion();
    EXPECT_FALSE(inDnsQuerySrvEnd(queries[0]));

    // After a minute the queries fail, but their threads are still inside the C library. The new
    // question shows that other threads can take over, and the open connection that the old ones
    // are not stopped yet. By 151 s they must be gone.
    lead = 61'000;
    for (InDnsQuerySrv* query : queries) EXPECT_TRUE(eventually([&] { return inDnsQuerySrvError(query); }));
    Ref<InDnsQuerySrv> again = srvQuery("0.test");
    server.answer(server.nextQuestion(), {wire::srv(1, 2, 3, wire::root)});
    EXPECT_TRUE(eventually([&] { return inDnsQuerySrvDataInSrvsLength(again) == 1; }));

    EXPECT_FALSE(server.connections[0].waitForClose(1500ms)) << "a thread that is cancelled early can leave files open";
    lead = 151'000;
    EXPECT_TRUE(eventually([&] { return threadCount() <= threadsBefore; }));
    // The clock is shared by all tests of the process, so a test that moves it has to put it back.
    lead = 0;
}

TEST_F(DnsLookup, GivesWayToOthersAfterTenSeconds) {
    SilentNameServer server;
    std::vector<Ref<InDnsQuerySrv>> queries;
    for (int i = 0; i < workerCount; ++i) queries.push_back(srvQuery(std::to_string(i) + ".test"));
    for (int i = 0; i < workerCount; ++i) server.takeQuestion();
    Ref<InDnsQuerySrv> other = srvQuery("other.test");
    // All workers are stuck and the other query waits. At 11 s its question must come, although
    // the stuck lookups still have most of their minute left.
    lead = 11'000;
    server.answer(server.nextQuestion(), {wire::srv(1, 2, 3, wire::root)});
    EXPECT_TRUE(eventually([&] { return inDnsQuerySrvDataInSrvsLength(other) == 1; }));
    lead = 0;
}

TEST_F(DnsLookup, LeavesFewThreadsWithSilentNameServers) {
    SilentNameServer server;
    auto threadsBefore = threadCount();
    for (int round = 0; round < 10; ++round) {
        for (int i = 0; i < workerCount; ++i) srvQuery(std::to_string(round * workerCount + i) + ".test");
        lead += 11'000;  // these names take the place of the former ones
        while (server.takeQuestion(300ms)) {
        }
    }
    // Ten rounds ask for 640 names, and no lookup gets an answer. With a thread left behind for
    // each there would be 640 more, but at most 384 are allowed.
    EXPECT_LE(threadCount() - threadsBefore, 6 * workerCount);

    lead += 151'000;
    EXPECT_TRUE(eventually([&] { return threadCount() <= threadsBefore; }));
    Ref<InDnsQuerySrv> later = srvQuery("later.test");
    EXPECT_TRUE(eventually([&] {
        ManualNameServer::Question question = server.nextQuestion(100ms);
        if (question.port != -1) server.answer(question, {wire::srv(1, 2, 3, wire::root)});
        return inDnsQuerySrvDataInSrvsLength(later) == 1;
    }));
    lead = 0;
}

TEST_F(DnsLookup, HasTenSecondsForItsAnswerHoweverLongItHasQueued) {
    ResolverFile resolver({"127.0.0.1"}, patient);
    ManualNameServer server;
    std::vector<ManualNameServer::Question> questions;
    for (int i = 0; i < workerCount; ++i) srvQuery(std::to_string(i) + ".test");
    for (int i = 0; i < workerCount; ++i) questions.push_back(server.nextNewQuestion());
    Ref<InDnsQuerySrv> queued = srvQuery("queued.test");
    // The workers become free at 55 s, and only then is the queued question asked. At 62 s the
    // query is more than a minute old but its question only 7 s, so it must go on.
    lead = 55'000;
    for (const auto& question : questions) server.answer(question);
    ManualNameServer::Question question = server.nextNewQuestion();

    lead = 62'000;
    EXPECT_FALSE(eventually([&] { return inDnsQuerySrvEnd(queued); }, 250ms));
    server.answer(question, {wire::srv(1, 2, 3, wire::root)});
    EXPECT_TRUE(eventually([&] { return inDnsQuerySrvDataInSrvsLength(queued) == 1; }));
    lead = 0;
}

TEST_F(DnsLookup, FailsAfterAMinuteWithoutAddresses) {
    SilentNameServer server;
    Ref<InDnsQueryAddressesImp> addresses = addressesState("a.test");
    server.takeQuestion();
    lead = 61'000;
    EXPECT_TRUE(eventually([&] { return in___DnsQueryAddressesImpError(addresses); }));
    lead = 0;
}

// Left to itself, the C library needs 15 s then, and a call has 12.
TEST_F(DnsLookup, FindsTheAddressThoughTheNameServerIsSilentAboutIpv6) {
    ResolverFile resolver({"127.0.0.1"});
    ManualNameServer server;
    auto begin = std::chrono::steady_clock::now();
    Ref<InDnsQueryAddressesImp> addresses = addressesState("a.test");
    while (!in___DnsQueryAddressesImpEnd(addresses)) {
        ManualNameServer::Question question = server.nextQuestion(100ms);
        // A question without a name is what all questions of type A end with, so this matches
        // whatever the name is. The question for IPv6 addresses has another type and gets no
        // answer. 0xC0000201 is 192.0.2.1.
        if (question.bytes.ends_with(wire::question("", IN_DNS_RECORD_TYPE_A)))
            server.answer(question, {wire::record(wire::firstName, IN_DNS_RECORD_TYPE_A, wire::u32(0xC0000201))});
    }
    EXPECT_EQ(joined(in___DnsQueryAddressesImpAddressesVector(addresses)), "192.0.2.1");
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 10s);
}

TEST_F(DnsLookup, WaitsForAsLongAsTheResolversFileSays) {
    ResolverFile resolver({"127.0.0.1"}, "timeout:3 attempts:1");
    ManualNameServer server;
    Ref<InDnsQuerySrv> query = srvQuery("a.test");
    server.nextQuestion();
    // The file grants one attempt of 3 s. The repetition comes within that time, and the answer to
    // it must still count.
    ManualNameServer::Question repeated = server.nextQuestion();  // after 2 s
    ASSERT_NE(repeated.port, -1);
    server.answer(repeated, {wire::srv(1, 2, 3, wire::root)});
    EXPECT_TRUE(eventually([&] { return inDnsQuerySrvEnd(query); }));
    EXPECT_EQ(inDnsQuerySrvDataInSrvsLength(query), 1);
}

TEST_F(DnsLookup, DoesNotHoldUpTheModulesShutdown) {
    // Runs in a child process, so the clock need not be put back. Once halted, the module gives up
    // the lookup at 11 s instead of after a minute, and the shutdown does not wait for the thread
    // in the C library. A failed check ends the child with 1 and not by the signal, which fails
    // the test in the parent.
    auto shutDown = [this] {
        SilentNameServer server;
        Ref<InDnsQuerySrv> query = srvQuery("a.test");
        server.takeQuestion();
        in___ImpDnsHalt();
        lead = 11'000;
        EXPECT_TRUE(eventually([&] { return inDnsQuerySrvError(query); }));
        in___ImpDnsShutdown();
        EXPECT_FALSE(server.connections[0].waitForClose(500ms)) << "the C library goes on by itself";
        if (!HasFailure()) raise(SIGKILL);  // at an exit, the thread sanitizer would miss the end of the runtime
        _exit(1);
    };
    EXPECT_EXIT(shutDown(), testing::KilledBySignal(SIGKILL), "");
}

TEST_F(DnsLookup, DropsWaitingLookupsWithTheirStack) {
    ResolverFile resolver({"127.0.0.1"}, patient);
    ManualNameServer server;
    std::vector<ManualNameServer::Question> questions;
    for (int i = 0; i < 3 * workerCount; ++i) srvQuery(std::to_string(i) + ".test");
    for (int i = 0; i < workerCount; ++i) questions.push_back(server.nextNewQuestion());
    // Of the 192 lookups, 64 are under way and 128 wait. The waiting ones must go with the stack:
    // once the 64 are answered, no state is left and no further question comes.
    stack = nullptr;
    ASSERT_TRUE(eventually([] { return pbSortObjects(in___DnsCacheSort()) == 0; }));

    for (const auto& question : questions) server.answer(question);
    EXPECT_TRUE(eventually([] { return pbSortObjects(in___DnsQuerySrvImpSort()) == 0; }));
    EXPECT_EQ(server.nextNewQuestion(0ms).port, -1);
}

TEST_F(DnsLookup, FailsAtOnceWhileTheQueueIsFull) {
    ResolverFile resolver({"127.0.0.1"}, patient);
    ManualNameServer server;
    std::vector<ManualNameServer::Question> questions;
    for (int i = 0; i < workerCount; ++i) srvQuery(std::to_string(i) + ".test");
    for (int i = 0; i < workerCount; ++i) questions.push_back(server.nextNewQuestion());

    // The queue is measured in bytes, so one huge name fills it many times sooner than short ones would.
    std::string huge;
    while (huge.size() < 65536) huge += std::string(63, 'x') + '.';
    Ref<InDnsQuerySrvImp> filler = in___DnsQuerySrvImpCreate(Ref(inDnsOptionsCreate()), text(huge), nullptr);
    // Called directly, this queues the same state again and again, where the cache would share one
    // lookup. The name has 1024 * 64 = 65536 characters, so 1000 calls queue 65,536,000, which
    // still fits, and 100 more are too many.
    for (int i = 0; i < 1000; ++i) in___ImpDnsQuerySrv(filler);
    EXPECT_FALSE(in___DnsQuerySrvImpEnd(filler));
    for (int i = 0; i < 100; ++i) in___ImpDnsQuerySrv(filler);
    EXPECT_TRUE(inDnsQuerySrvError(srvQuery("refused.test")));

    for (const auto& question : questions) server.answer(question);
    filler = nullptr;
    // The first 64 lookups and refused.test stay in the cache, so 65 states remain once the queue
    // has let go of the filler.
    ASSERT_TRUE(eventually([] { return pbSortObjects(in___DnsQuerySrvImpSort()) <= workerCount + 1; }))
        << "the queue empties";
    EXPECT_FALSE(inDnsQuerySrvEnd(srvQuery("later.test")));
    server.answer(server.nextNewQuestion());
}

TEST(DnsLookupState, EndsOnce) {
    Ref<InDnsOptions> options = inDnsOptionsCreate();
    Ref<PbVector> result = pbVectorCreateFromObj(inAddressObj(ipAddress("192.0.2.1")));
    Ref<InDnsQueryAddressesImp> answered = in___DnsQueryAddressesImpCreate(options, text("a.test"), nullptr);
    in___DnsQueryAddressesImpEndSet(answered, result);
    // The first outcome stands. After a result, neither an error nor another result changes the
    // state, and after an error a result is ignored.
    in___DnsQueryAddressesImpErrorSet(answered);
    in___DnsQueryAddressesImpEndSet(answered, Ref(pbVectorCreate()));
    EXPECT_FALSE(in___DnsQueryAddressesImpError(answered));
    EXPECT_EQ(in___DnsQueryAddressesImpAddressesLength(answered), 1);

    Ref<InDnsQueryAddressesImp> failed = in___DnsQueryAddressesImpCreate(options, text("a.test"), nullptr);
    in___DnsQueryAddressesImpErrorSet(failed);
    in___DnsQueryAddressesImpEndSet(failed, result);
    EXPECT_TRUE(in___DnsQueryAddressesImpEnd(failed));
    EXPECT_EQ(in___DnsQueryAddressesImpAddressesLength(failed), 0);

    // The empty label between the dots makes the name invalid, and a state can only be created for
    // a valid one.
    EXPECT_DEATH(Ref(in___DnsQueryAddressesImpCreate(options, text("a..b"), nullptr)),
                 "inDnsIdnaDomainNameOk\\( domainName \\)");
}
