// What UDP and TCP channels cost beside plain sockets: the time to echo a datagram, eight threads that send through one
// channel, and the memory of an accepted connection at rest. All traffic stays on the loopback interface.
#include <arpa/inet.h>
#include <unistd.h>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <functional>
#include <thread>
#include <vector>
#include "in/in.h"
#include "pb/pb.h"
#include "support/network.h"
#include "support/socket.h"

using Clock = std::chrono::steady_clock;

// Datagrams sent before the echoing side gets its turn. They must all fit into the socket's
// receive buffer, because a lost one would leave the client waiting for its echo.
constexpr int burst = 32;
constexpr size_t datagramLength = 500;

// Port and address go into the structure in network byte order, hence the conversions.
static sockaddr_in loopback(int64_t port) { return {AF_INET, htons(uint16_t(port)), {htonl(INADDR_LOOPBACK)}, {}}; }

static int64_t portOf(InUdpChannel* channel) { return inUdpAddressPort(Ref(inUdpChannelLocalAddress(channel))); }

// Returns the nanoseconds for each datagram, in the best of several passes. Only the echoing side is timed.
static double timeEcho(int64_t port, const std::function<void()>& echoAllWaiting) {
    constexpr int passes = 10;
    // One pass covers 500 rounds of 32, or 16,000 datagrams, and the division at the end uses the
    // same product.
    constexpr int rounds = 500;
    Socket client = Socket::udp();
    std::string payload(datagramLength, 'x');
    Clock::duration best = Clock::duration::max();
    for (int pass = 0; pass < passes; ++pass) {
        Clock::duration spent = {};
        for (int round = 0; round < rounds; ++round) {
            for (int i = 0; i < burst; ++i) client.sendTo(payload, int(port));
            // The clock starts when the whole burst has been sent and stops before the client
            // collects the echoes, so the client's own system calls stay out of the result.
            Clock::time_point begin = Clock::now();
            echoAllWaiting();
            spent += Clock::now() - begin;
            for (int i = 0; i < burst; ++i)
                PB_CHECK( recv(client.descriptor(), payload.data(), payload.size(), 0) > 0 );
        }
        // The shortest pass is the one least disturbed by other work on the machine.
        best = std::min(best, spent);
    }
    return double(std::chrono::nanoseconds(best).count()) / (rounds * burst);
}

static void measureEcho(InStack* stack) {
    // Static, as 64 KiB is much for a stack frame. Only the block variant uses all 32 rows, the
    // others reuse the first.
    static uint8_t bytes[burst][2048];
    Socket plain = Socket::udp();
    double bare = timeEcho(plain.port(), [&] {
        sockaddr_in source;
        auto* address = reinterpret_cast<sockaddr*>(&source);
        socklen_t length = sizeof source;
        ssize_t count;
        // MSG_DONTWAIT ends the loop with an error as soon as the socket is empty, which is how
        // this side knows that the burst is done.
        while ((count = recvfrom(plain.descriptor(), bytes[0], sizeof bytes[0], MSG_DONTWAIT, address, &length)) >= 0)
            sendto(plain.descriptor(), bytes[0], size_t(count), 0, address, length);
    });
    printf("echo, plain socket       %6.0f ns\n", bare);

    Ref<InUdpChannel> channel = inUdpChannelTryCreate(stack, nullptr, nullptr, nullptr, -1, 0, nullptr);
    auto show = [&](const char* name, const std::function<void()>& echoAllWaiting) {
        double time = timeEcho(portOf(channel), echoAllWaiting);
        // Times are inverse to rates, so the share is plain time over channel time: 2000 ns beside
        // 2500 ns gives 80 %.
        printf("echo, %-18s %6.0f ns  %3.0f %% of the plain rate (goal: 80)\n", name, time, 100 * bare / time);
    };
    show("packets", [&] {
        while (Ref<InUdpPacket> packet = inUdpChannelReceive(channel, -1)) inUdpChannelSend(channel, packet);
    });
    show("bytes", [&] {
        Ref<InUdpAddress> source;
        int64_t count;
        while (inUdpChannelReceiveBytes(channel, &source, bytes[0], sizeof bytes[0], &count))
            inUdpChannelSendBytes(channel, source, bytes[0], count);
    });
    show("blocks", [&] {
        // Each entry refers to a row of the static buffer, so the payloads must stay untouched
        // until the whole block has been sent.
        InUdpDatagram block[burst];
        int count = 0;
        // Copies the payload out, since it is a view handed to the callback, and notes source and
        // length beside it. The count doubles as the index of the next free row. It is bounded
        // only by the client, which sends exactly one burst before each call.
        auto keep = [&](const InEndpoint& source, std::string_view payload) {
            memcpy(bytes[count], payload.data(), payload.size());
            block[count] = {source, bytes[count], std::ssize(payload)};
            ++count;
        };
        while (count < burst) in___UdpChannelReceiveDatagrams(channel, keep);
        // Sending starts only when the full burst has been gathered, so that one call carries all
        // 32.
        in___UdpChannelSendDatagrams(channel, block, burst);
    });
}

// Returns the datagrams a second. Each thread sends to a socket of its own, which nobody reads.
static double rateOfSenders(int threadCount, const std::function<void(int port, int count)>& send) {
    constexpr int count = 200'000;
    Clock::time_point begin = Clock::now();
    {
        // The inner scope joins the threads: the destructor of each jthread waits for its end, and
        // only then is the clock read again. Starting the threads and opening their sinks is part
        // of the time.
        std::vector<std::jthread> threads;
        for (int i = 0; i < threadCount; ++i)
            threads.emplace_back([&] {
                Socket sink = Socket::udp();
                send(sink.port(), count);
            });
    }
    // Counts the datagrams of all threads together: eight threads send 1,600,000, so two seconds
    // would give 800,000 a second.
    return threadCount * count / std::chrono::duration<double>(Clock::now() - begin).count();
}

static void measureSenders(InStack* stack) {
    static const uint8_t bytes[datagramLength] = {};
    // All threads share this one socket, just as they share the one channel, so both sides meet
    // the same contention.
    Socket plain = Socket::udp();
    Ref<InUdpChannel> channel = inUdpChannelTryCreate(stack, nullptr, nullptr, nullptr, -1, 0, nullptr);
    auto sendPlain = [&](int port, int count) {
        sockaddr_in to = loopback(port);
        for (int i = 0; i < count; ++i)
            sendto(plain.descriptor(), bytes, sizeof bytes, 0, reinterpret_cast<sockaddr*>(&to), sizeof to);
    };
    auto sendThroughChannel = [&](int port, int count) {
        // The address object is made once for each thread, outside the loop, and does not weigh on
        // the single datagram.
        Ref<InUdpAddress> to = inUdpAddressCreate(Ref(inAddressTryCreateFromCstr("127.0.0.1", -1)), port);
        for (int i = 0; i < count; ++i) inUdpChannelSendBytes(channel, to, bytes, sizeof bytes);
    };
    for (int threadCount : {1, 8})
        printf("%d sending, a second: plain socket %8.0f, channel %8.0f\n", threadCount,
               rateOfSenders(threadCount, sendPlain), rateOfSenders(threadCount, sendThroughChannel));
}

static int64_t residentBytes() {
    int64_t allPages;
    int64_t residentPages;
    // The first number in statm is the total program size and the second the resident part, both
    // in pages. The first is read only to get past it.
    std::ifstream("/proc/self/statm") >> allPages >> residentPages;
    return residentPages * sysconf(_SC_PAGESIZE);
}

// Each client closes at once to spare its descriptor. A channel that is not read does not notice.
static void measureConnections(InStack* stack) {
    constexpr int count = 18'000;
    Ref<InTcpChannelListener> listener =
        inTcpChannelListenerTryCreate(stack, nullptr, nullptr, nullptr, -1, 0, nullptr);
    int port = int(inTcpAddressPort(Ref(inTcpChannelListenerLocalAddress(listener))));
    // The vector gets its full size before the first memory reading, so its own 18,000 references
    // are not charged to the connections.
    std::vector<Ref<InTcpChannel>> channels(count);
    int64_t bytesBefore = residentBytes();
    // The sort's object count before and after shows how many processes the accepted channels
    // keep.
    int64_t processesBefore = pbSortObjects(pbProcessSort());

    Clock::duration spent = {};
    for (Ref<InTcpChannel>& channel : channels) {
        Socket client = Socket::connect(port);
        // The client is already connected here, so only taking the waiting connection and
        // accepting it is timed.
        Clock::time_point begin = Clock::now();
        channel = inTcpChannelProposalAccept(Ref(inTcpChannelListenerListen(listener)));
        spent += Clock::now() - begin;
    }
    printf("accepted connection: %.1f us, %ld bytes (goal: 1536), %ld processes for all\n",
           std::chrono::duration<double, std::micro>(spent).count() / count, (residentBytes() - bytesBefore) / count,
           pbSortObjects(pbProcessSort()) - processesBefore);
}

int main() {
    enterOwnNetwork();
    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH | PB_RUNTIME_FLAG_SERVER, -1, nullptr, "bench", nullptr,
                     nullptr);
    pbRuntimeTryLoadModulesCstr("in", -1);
    {
        // The scope around options and stack releases both before the runtime shuts down.
        Ref<InOptions> options = inOptionsCreate();
        inOptionsSetAddress(&options, Ref(inAddressTryCreateFromCstr("127.0.0.1", -1)));
        Ref<InStack> stack = inStackCreate(options, nullptr);
        // Memory goes first: what an earlier measurement had freed could be used again for the
        // connections, and the resident size would then grow by less than they need.
        measureConnections(stack);
        measureEcho(stack);
        measureSenders(stack);
    }
    pbRuntimeShutdown();
}
