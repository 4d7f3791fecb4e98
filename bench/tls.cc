// What a TLS server needs for a handshake with a P-256 certificate, for echoing a record of 500 bytes, and for a
// connection at rest: with TLS channels and a process for each, and with bare OpenSSL in a thread for each core. The
// clients are this program again, in a process of their own.
#include <malloc.h>
#include <openssl/err.h>
#include <openssl/ssl.h>
#include <sys/epoll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <csignal>
#include <functional>
#include <iostream>
#include "ins/fixtures.h"
#include "support/program.h"
#include "support/socket.h"

// A multiple of clientThreads, as runPhase hands out equal shares and a remainder would get no
// work.
constexpr int connections = 2000;
constexpr int rounds = 50;
constexpr int clientThreads = 2;
constexpr int recordSize = 500;

// The clients.

struct Client {
    Socket socket;
    SSL* ssl;
};

// Does the work for each client, tells the server, and waits until that has taken its figures.
static void runPhase(const char* name, std::vector<Client>& clients, auto work) {
    {
        // The threads are joined at the end of this block, so the name is printed only when all
        // the work is done.
        std::vector<std::jthread> threads;
        size_t share = clients.size() / clientThreads;
        for (size_t i = 0; i < clientThreads; ++i)
            threads.emplace_back(work, std::span(clients).subspan(i * share, share));
    }
    std::cout << name << std::endl;
    // After "connected", this waits for the newline that measure writes once it has read the heap.
    // The connections stay open meanwhile, at rest.
    std::cin.get();
}

// Writes for all clients before it reads for any, so that the server has many records waiting at
// once. A client never has more than one record under way.
static void echoOnce(std::span<Client> clients) {
    char record[recordSize] = {};
    for (Client& client : clients) SSL_write(client.ssl, record, recordSize);
    for (Client& client : clients)
        if (SSL_read(client.ssl, record, recordSize) != recordSize) abort();
}

static void runClients(int port) {
    SSL_CTX* context = SSL_CTX_new(TLS_client_method());
    SSL_CTX_set1_groups_list(context, "X25519");  // the system may prefer a curve that hides all other costs
    std::vector<Client> clients(connections);
    runPhase("connected", clients, [&](std::span<Client> share) {
        for (Client& client : share) {
            // SSL_set_fd does not take over the descriptor. The Socket stored beside the SSL
            // object stays its owner and has to live as long.
            client = {Socket::connect(port), SSL_new(context)};
            SSL_set_fd(client.ssl, client.socket.descriptor());
            if (SSL_connect(client.ssl) != 1) abort();
        }
        echoOnce(share);  // so that the server is through with all handshakes
    });
    runPhase("echoed", clients, [](std::span<Client> share) {
        for (int i = 0; i < rounds; ++i) echoOnce(share);
    });
}

// The figures.

static double processorMicroseconds() { return double(std::clock()) * 1e6 / CLOCKS_PER_SEC; }

static double heapKibibytes() { return double(mallinfo2().uordblks) / 1024; }

static void measure(const char* name, int port) {
    constexpr std::chrono::minutes limit(5);
    double heapBefore = heapKibibytes();
    // The link is resolved here because in a shell it would name the shell. The port as an
    // argument makes main take the part of the clients.
    Program clients("exec " + std::filesystem::read_symlink("/proc/self/exe").string() + ' ' + std::to_string(port));
    // std::clock counts all threads of this process but not the clients, which are another
    // process. The wait sleeps between its looks, for a busy loop would be charged to the server.
    auto timeUntil = [&](const char* phase) {
        double before = processorMicroseconds();
        for (auto end = std::chrono::steady_clock::now() + limit; !clients.waitForOutput(phase, {});) {
            if (std::chrono::steady_clock::now() > end) abort();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
        return processorMicroseconds() - before;
    };
    double handshake = timeUntil("connected") / connections;
    // Has to come before the newline is written: until then the clients send nothing, and each
    // connection is idle.
    double atRest = (heapKibibytes() - heapBefore) / connections;
    clients.write("\n");
    // Divided by 2000 connections and 50 rounds, so 1 s of processor time means 10 us an echo.
    double echo = timeUntil("echoed") / connections / rounds;
    printf("%-14s %6.0f us a handshake, %5.1f us an echo, %5.1f KiB at rest\n", name, handshake, echo, atRest);
}

// Bare OpenSSL.

static void watch(int epoll, int descriptor, SSL* ssl) {
    // The pointer comes back with each event. Null stands for the listener, and serveBare then
    // accepts instead of echoing.
    epoll_event event = {EPOLLIN, {ssl}};
    epoll_ctl(epoll, EPOLL_CTL_ADD, descriptor, &event);
}

// SSL_read also carries out the handshake, as the object is in the accept state, and ends with
// WANT_READ while more has to come. One read for each event is enough, since a client waits for
// its echo before it sends again.
static void echoBare(SSL* ssl) {
    char record[recordSize];
    int count = SSL_read(ssl, record, recordSize);
    if (count > 0) SSL_write(ssl, record, count);
    if (count > 0 || SSL_get_error(ssl, count) == SSL_ERROR_WANT_READ) return;
    // Closing takes the descriptor out of the epoll set as well. The error queue belongs to the
    // thread and is cleared because leftovers would mislead SSL_get_error for the next connection.
    close(SSL_get_fd(ssl));
    SSL_free(ssl);
    ERR_clear_error();
}

static void serveBare(std::stop_token stop, int epoll, std::function<void()> accept) {
    // Like the runtime's workers, this is a real-time thread where that is allowed. Then it wakes for each record.
    sched_param priority = {1};
    pthread_setschedparam(pthread_self(), SCHED_RR, &priority);
    while (!stop.stop_requested()) {
        epoll_event events[256];
        // The limit of 500 ms lets an idle thread notice the request to stop.
        int count = epoll_wait(epoll, events, int(std::size(events)), 500);
        for (int i = 0; i < count; ++i) {
            if (events[i].data.ptr) echoBare(static_cast<SSL*>(events[i].data.ptr));
            else accept();
        }
    }
}

static void measureBare(const Credentials& credentials) {
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    SSL_CTX_use_certificate_file(context, credentials.certificateFile.c_str(), SSL_FILETYPE_PEM);
    SSL_CTX_use_PrivateKey_file(context, credentials.keyFile.c_str(), SSL_FILETYPE_PEM);
    // Idle connections give their buffers back, which lowers the figure at rest. Reading ahead
    // lets one system call fetch a record's header and body together.
    SSL_CTX_set_mode(context, SSL_MODE_RELEASE_BUFFERS | SSL_MODE_NO_AUTO_CHAIN);
    SSL_CTX_set_read_ahead(context, 1);
    Socket listener = Socket::listen();
    std::vector<int> epolls(std::thread::hardware_concurrency());
    for (int& epoll : epolls) epoll = epoll_create1(0);
    watch(epolls[0], listener.descriptor(), nullptr);

    size_t accepted = 0;
    // Only the thread of epolls[0] watches the listener and gets here, so the counter needs no
    // lock. Connections go round the threads: with 8 of them, the ninth is again for the first.
    auto accept = [&] {
        SSL* ssl = SSL_new(context);
        SSL_set_fd(ssl, accept4(listener.descriptor(), nullptr, nullptr, SOCK_NONBLOCK));
        SSL_set_accept_state(ssl);
        watch(epolls[accepted++ % epolls.size()], SSL_get_fd(ssl), ssl);
    };
    // Declared last, so that the threads are stopped and joined before the listener, the epoll
    // table and the lambda they use go away.
    std::vector<std::jthread> servers;
    for (int epoll : epolls) servers.emplace_back(serveBare, epoll, accept);
    measure("bare OpenSSL", listener.port());
}

// TLS channels.

extern "C" {
PB_TYPE(BenchServer, benchServer, bench, BENCH_SERVER);
}
PB_MODULE(bench, "Benchmark", "1.0", "ins pb", "");

// Serves a listener or a channel.
struct BenchServer : pb::Object<BenchServer, bench___sort_BENCH_SERVER> {
    // One of the two is set before the process first runs, and run decides by the listener.
    Ref<InsTlsChannelListener> listener;
    Ref<InsTlsChannel> channel;
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, this, "server");
    // Has to stay below process, from which it is made: members are initialized in the order of
    // their declaration.
    Ref<PbAlertable> alertable = pbAlertableCreateWithProcess(process);

    static void run(PbObj* argument) {
        auto* server = static_cast<BenchServer*>(argument);
        if (server->listener) server->accept();
        else server->echo();
    }

    void accept() {
        while (Ref<InsTlsChannelProposal> proposal = insTlsChannelListenerListen(listener)) {
            Ref server = pb::make<BenchServer>();
            server->channel = insTlsChannelProposalAccept(proposal, nullptr);
            // Nobody schedules the new process by hand. Its first run comes through this
            // alertable, when the channel has something to receive.
            insTlsChannelReceiveAddAlertable(server->channel, server->alertable);
        }
        insTlsChannelListenerListenAddAlertable(listener, alertable);
    }

    void echo() {
        uint8_t block[INS_TLS_CHANNEL_BLOCK_SIZE];
        // A count of 0 ends the loop both when nothing is there for now and when the channel is
        // over. insTlsChannelEnd tells these apart: the process halts, or it asks for the next
        // alert and returns.
        while (int64_t count = ins___TlsChannelReceiveBytes(channel, block, sizeof block))
            ins___TlsChannelSendBytes(channel, block, count, PB_FALSE);
        if (insTlsChannelEnd(channel)) pbProcessHalt(process);
        else insTlsChannelReceiveAddAlertable(channel, alertable);
    }
};

PB_DEFINE_TYPE(BenchServer, benchServer, bench, BENCH_SERVER);

static void measureChannels(const Credentials& credentials, const CertificateAuthority& authority) {
    Ref server = pb::make<BenchServer>();
    server->listener = insTlsChannelListenerTryCreate(tlsStack(credentials, authority, withoutClientCertificates),
                                                      loopbackStack(), nullptr, nullptr, nullptr, -1, 0, nullptr);
    // The first run has to be asked for, as only accept itself adds the alertable to the listener.
    pbProcessSchedule(server->process);
    measure("TLS channels", int(inTcpAddressPort(Ref(insTlsChannelListenerLocalAddress(server->listener)))));
    pbProcessHalt(server->process);
}

// The share of the memory that is not the TLS channel's.
static void measureWithoutTls() {
    Ref listener = inTcpChannelListenerTryCreate(loopbackStack(), nullptr, nullptr, nullptr, -1, 0, nullptr);
    int port = int(inTcpAddressPort(Ref(inTcpChannelListenerLocalAddress(listener))));
    // Takes its room before the first look at the heap, so the table is not counted. It keeps
    // everything alive until the second look.
    std::vector<std::tuple<Socket, Ref<InTcpChannel>, Ref<BenchServer>>> all(connections);
    double heapBefore = heapKibibytes();
    for (auto& [socket, channel, server] : all) {
        socket = Socket::connect(port);
        Ref<InTcpChannelProposal> proposal;
        // The connection reaches the listener with some delay, so this repeats until there is a
        // proposal.
        eventually([&] { return proposal = inTcpChannelListenerListen(listener); });
        channel = inTcpChannelProposalAccept(proposal);
        server = pb::make<BenchServer>();
        // This server has neither listener nor channel and must not run. Its halted process is
        // still referenced and so still counts.
        pbProcessHalt(server->process);
    }
    printf("of that, %.1f KiB are the TCP channel and the server's process\n",
           (heapKibibytes() - heapBefore) / connections);
}

int main(int argc, char** argv) {
    rlimit limit;
    // Each connection takes a descriptor, and measureWithoutTls holds both ends in this process,
    // about 4000. The clients inherit the raised limit.
    getrlimit(RLIMIT_NOFILE, &limit);
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
    signal(SIGPIPE, SIG_IGN);
    if (argc > 1) {
        runClients(atoi(argv[1]));
        return 0;
    }

    CertificateAuthority authority;
    Credentials credentials = authority.issue("server", "DNS:server.test");
    // Comes before the runtime starts, so that its threads and memory play no part in these
    // figures.
    measureBare(credentials);
    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH | PB_RUNTIME_FLAG_SERVER, -1, nullptr, "bench", nullptr,
                     nullptr);
    pbRuntimeTryLoadModulesCstr("ins", -1);
    measureChannels(credentials, authority);
    // Servers that are freed only later would make the heap shrink during the next measurement and
    // its result too small.
    eventually([] { return pbSortObjects(benchServerSort()) == 0; });
    measureWithoutTls();
    pbRuntimeShutdown();
}
