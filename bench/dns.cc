// What is asked for each message or datagram: the test of a name, a cached lookup and the filter, on one thread and on
// 8. Then new names, whose cost must not grow with their number, and the most costly answer that a stranger can send.
#include <chrono>
#include <cstdio>
#include <functional>
#include <thread>
#include <vector>
#include "in/dns_wire.h"
#include "in/fixtures.h"
#include "support/network.h"

// Times the name test, the filter and cached lookups with one thread and with eight, then whole
// batches of new names and one large message to decode. All of it goes through this stopwatch,
// which measures wall time around a function. Work for several threads joins them before it
// returns, so the time runs until the last is done. The lookups need the network that main enters
// first, the rest does not.
static double secondsFor(const std::function<void()>& work) {
    auto begin = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

// Each thread does all the steps, so time by steps is what one call costs its thread, and the rate
// sums up all threads. Eight threads with a million steps each in 0.1 s give 100 ns and 80 million
// a second.
template <class Step> static void measure(const char* what, int steps, Step step) {
    for (int count : {1, 8}) {
        double seconds = secondsFor([&] {
            std::vector<std::jthread> threads;
            for (int t = 0; t < count; ++t)
                threads.emplace_back([&] {
                    for (int i = 0; i < steps; ++i) step();
                });
        });
        printf("%-22s %d threads: %6.0f ns each, %7.2f million a second\n", what, count, seconds / steps * 1e9,
               count * steps / seconds / 1e6);
    }
}

static void measureNames() {
    Ref<PbString> ascii = text("sip.provider.example.com");
    Ref<PbString> unicode = text("sip.bücher.example.com");
    measure("ASCII name", 5'000'000, [&] { inDnsIdnaDomainNameOk(ascii); });
    // Fewer steps than for ASCII, as a name with other letters takes the longer way through the
    // conversion.
    measure("other name", 100'000, [&] { inDnsIdnaDomainNameOk(unicode); });
}

static void measureFilter() {
    Ref<InFilterOptions> options = inFilterOptionsCreate();
    inFilterOptionsSetStack(&options, loopbackStack());
    for (int i = 0; i < 20; ++i) {
        Ref<InFilterEntry> entry = inFilterEntryCreate(text("192.0.2." + std::to_string(i)));
        inFilterEntrySetFlags(&entry, IN_FILTER_ENTRY_FLAG_ADDRESS);
        inFilterOptionsAppendEntry(&options, entry);
    }
    Ref<InFilter> filter = inFilterCreate(options, nullptr);
    // Lies outside the range of the 20 entries, so no entry matches and none can end the check
    // early.
    Ref<InAddress> stranger = ipAddress("198.51.100.1");
    measure("filter of 20 entries", 10'000'000, [&] { inFilterCheck(filter, stranger); });
}

static void measureLookups() {
    // Answers for any name under this domain, so the numbered names below need no entries of their
    // own.
    NameServer server("--address=/test/192.0.2.1");
    for (int count : {1000, 100'000}) {
        // Each count gets a new stack, so names from the smaller run do not help the larger one.
        Ref<InStack> stack = loopbackStack();
        std::vector<Ref<InDnsQueryAddresses>> queries;
        double seconds = secondsFor([&] {
            for (int i = 0; i < count; ++i)
                queries.emplace_back(inDnsQueryAddressesCreate(stack, text(std::to_string(i) + ".test"), nullptr));
            for (InDnsQueryAddresses* query : queries) {
                Watch end;
                inDnsQueryAddressesEndAddSignalable(query, end);
                end.wait();
            }
        });
        printf("%6d new names: %.1f us each, the name server's work included\n", count, seconds / count * 1e6);

        // Both counts exceed 500, so this name has been resolved just before and its answer is at
        // hand.
        Ref<PbString> name = text("500.test");
        measure("cached lookup", 200'000, [&] { Ref(inDnsQueryAddressesCreate(stack, name, nullptr)); });
    }
}

// As many questions as fit, each pointing to a name with as many labels for nameprep as fit.
static void measureCostlyAnswer() {
    // The first question carries the long name, and each further one takes six bytes: a pointer of
    // two, the type and the class. With the header of 12 that makes 12 + 257 + 10,799 * 6 = 65,063
    // bytes, below the limit of 65,535 for a message.
    constexpr int questions = 10'800;
    std::string name;
    // Each label takes three bytes, its length and two for the letter in UTF-8. 84 of them and the
    // root make 253 bytes of the 255 that a name may have; one more label would exceed that.
    for (int i = 0; i < 84; ++i) name += wire::labels({"ü"});
    std::string bytes = wire::header(questions, 0) + wire::question(name + wire::root);
    for (int i = 1; i < questions; ++i) bytes += wire::question(wire::firstName);
    // The message has to decode successfully, as a refusal halfway would show too small a cost.
    double seconds = secondsFor([&] { PB_CHECK( Ref(inDnsMessageTryDecode(Ref(pb::buffer(bytes)))) ); });
    printf("costly answer of %zu bytes: %.0f ms\n", bytes.size(), seconds * 1e3);
}

int main() {
    enterOwnNetwork();
    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH | PB_RUNTIME_FLAG_SERVER, -1, nullptr, "bench", nullptr,
                     nullptr);
    if (!pbRuntimeTryLoadModulesCstr("in", -1)) return 1;
    measureNames();
    measureFilter();
    // The name server runs only in a network of the program's own; without one this part is left
    // out and the others still run.
    if (hasOwnNetwork()) measureLookups();
    measureCostlyAnswer();
    pbRuntimeShutdown();
}
