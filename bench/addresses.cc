// Reading and printing IP addresses, beside inet_pton and inet_ntop with the same conversion from and to a string; and
// what each new connection asks of its stack.
#include <arpa/inet.h>
#include <chrono>
#include <cstdio>
#include "in/in.h"
#include "pb/pb.h"

// Times address conversions and stack queries by running each step a million times and printing
// the mean. The text and the address feed each other: reading fills the address that printing
// turns back into text, and beside both stands the same way through the C functions. The stack
// part blacklists many peers first and then asks about one of them. The runtime must be up and
// module in loaded before any of this runs.
template <class Step> static void measure(const char* what, const char* detail, Step step) {
    constexpr int steps = 1'000'000;
    auto begin = std::chrono::steady_clock::now();
    for (int i = 0; i < steps; ++i) step();
    std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - begin;
    printf("%-28s %-26s %5.0f ns\n", what, detail, time.count() / steps);
}

static void measureTexts(int family, const char* written) {
    Ref<PbString> text = pb::string(written);
    Ref<InAddress> address = inAddressTryCreateFromString(text);
    measure("read", written, [&] { address = inAddressTryCreateFromString(text); });
    measure("  string, inet_pton, object", written, [&] {
        // Sixteen bytes hold either family; an IPv4 address fills only the first four.
        uint8_t bytes[16];
        inet_pton(family, pb::text(text).c_str(), bytes);
        address = family == AF_INET ? inAddressCreateV4(bytes) : inAddressCreateV6(bytes);
    });
    measure("print", written, [&] { text = inAddressToString(address); });
    measure("  inet_ntop and string", written, [&] {
        char buffer[INET6_ADDRSTRLEN];
        text = pb::string(inet_ntop(family, inAddressBacking(address), buffer, sizeof buffer));
    });
}

static void measureStack() {
    Ref<InOptions> options = inOptionsCreate();
    Ref<InTcpOptions> tcpOptions = inTcpOptionsCreate();
    inTcpOptionsSetBlacklistEnabled(&tcpOptions, PB_TRUE);
    inOptionsSetTcpOptions(&options, tcpOptions);
    Ref<InStack> stack = inStackCreate(options, nullptr);
    measure("inStackConfiguration", "", [&] {
        // The references live inside the step, so its time includes releasing what the call handed
        // out.
        Ref<InOptions> current;
        Ref<InAddress> address;
        Ref<InNwInterface> primary;
        inStackConfiguration(stack, &current, &address, &primary, nullptr, nullptr);
    });

    Ref<InAddress> host = inAddressTryCreateFromCstr("192.0.2.1", -1);
    for (int64_t port = 1; port <= 10'000; ++port) in___StackTcpBlacklist(stack, Ref(inTcpAddressCreate(host, port)));
    // The port lies in the listed range of 1 to 10,000, so the question is answered with a hit.
    // This is a new object, so the peer has to be found by its value.
    Ref<InTcpAddress> peer = inTcpAddressCreate(host, 5060);
    measure("in___StackTcpIsBlacklisted", "10,000 peers", [&] { in___StackTcpIsBlacklisted(stack, peer); });
}

int main() {
    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH, -1, nullptr, "bench", nullptr, nullptr);
    if (!pbRuntimeTryLoadModulesCstr("in", -1)) return 1;
    measureTexts(AF_INET, "198.51.100.17");
    measureTexts(AF_INET6, "2001:db8:a0b:12f0::1");
    measureStack();
    pbRuntimeShutdown();
}
