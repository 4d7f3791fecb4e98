// What it takes to answer 100,000 requests a second on 18,000 connections: through the files and processes of the
// system, and in plain threads that each wait for a share of the connections. The clients are a process of their own.
#include <arpa/inet.h>
#include <sys/epoll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <functional>
#include <thread>
#include <vector>
#include "pb/pb.h"
#include "unix/unix.h"

// An echo server is loaded by forked clients at a fixed rate, once built on pb files and processes
// and once on plain epoll threads. measure() opens the listener, forks, hands each accepted socket
// to serve, and waits for the child, which prints the latencies. A request starts with a clock
// reading and the server sends the bytes back unchanged, so take() can tell how long the round
// trip took.
constexpr int connections = 18'000, rate = 100'000, seconds = 3, clientThreads = 4, workers = 8;
using Message = std::array<char, 700>;
using Clock = std::chrono::steady_clock;

// Clients: each thread sends some requests every millisecond, whether the others are answered or not.
struct Client {
    int descriptor;
    // Bytes of the current answer so far. This is below 700 whenever take() returns, so recv() is
    // never asked for 0 bytes.
    size_t received = 0;
    Message answer;
};

static void watch(int epoll, int descriptor, void* data) {
    epoll_event event = {EPOLLIN | EPOLLET, {data}};
    epoll_ctl(epoll, EPOLL_CTL_ADD, descriptor, &event);
}

static void take(Client& client, std::vector<int64_t>& times) {
    ssize_t count;
    // An answer may arrive in parts: after 500 bytes the next call asks for 200, so it does not
    // reach into the following answer. The loop goes on until nothing is left, because the
    // edge-triggered epoll reports only new arrivals.
    while ((count = recv(client.descriptor, &client.answer[client.received], sizeof(Message) - client.received,
                         MSG_DONTWAIT)) > 0) {
        if ((client.received += size_t(count)) < sizeof(Message)) continue;
        client.received = 0;
        int64_t sent;
        memcpy(&sent, client.answer.data(), sizeof sent);
        times.push_back(Clock::now().time_since_epoch().count() - sent);
    }
}

static void call(std::vector<Client>& clients, std::vector<int64_t>& times) {
    int epoll = epoll_create1(0);
    for (Client& client : clients) watch(epoll, client.descriptor, &client);
    auto begin = Clock::now();
    size_t sent = 0;
    // One second longer than the sending, to collect late answers.
    while (Clock::now() < begin + std::chrono::seconds(seconds + 1)) {
        std::chrono::duration<double> past = Clock::now() - begin;
        // Sends what is due by now: after 0.01 s that is 0.01 * 100,000 / 4 = 250 for each thread.
        // A thread that was held up catches up, and the cap at 3 s ends the sending at 75,000.
        for (; sent < size_t(std::min(past.count(), double(seconds)) * rate / clientThreads); ++sent) {
            Message request = {};
            int64_t now = Clock::now().time_since_epoch().count();
            memcpy(request.data(), &now, sizeof now);
            (void)!send(clients[sent % clients.size()].descriptor, request.data(), request.size(), MSG_DONTWAIT);
        }
        epoll_event events[256];
        // Waits 1 ms at most, so that sending goes on even when no answer comes.
        int count = epoll_wait(epoll, events, 256, 1);
        for (int i = 0; i < count; ++i) take(*static_cast<Client*>(events[i].data.ptr), times);
    }
}

[[noreturn]] static void runClients(const sockaddr_in& address) {
    std::vector<Client> clients[clientThreads];
    std::vector<int64_t> times[clientThreads], all;
    for (int i = 0; i < connections; ++i) {
        int descriptor = socket(AF_INET, SOCK_STREAM, 0);
        if (connect(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address)) perror("connect");
        clients[i % clientThreads].push_back({descriptor, 0, {}});
    }
    {
        // The end of this block joins the threads before their times are merged. The client lists
        // are complete by now and must not grow, as epoll keeps pointers into them.
        std::vector<std::jthread> threads;
        for (int t = 0; t < clientThreads; ++t) threads.emplace_back([&, t] { call(clients[t], times[t]); });
    }
    for (auto& some : times) all.insert(all.end(), some.begin(), some.end());
    std::sort(all.begin(), all.end());
    printf("%zu of %d answered, the median after %.2f ms, 99%% after %.2f ms", all.size(), rate * seconds,
           double(all[all.size() / 2]) / 1e6, double(all[all.size() / 100 * 99]) / 1e6);
    fflush(stdout);
    // Skips the exit handlers and destructors of what the child copied from the server. It does
    // not flush stdio either, hence the fflush() before it.
    _exit(0);
}

// Runs the clients against a server that is given each connection.
static void measure(const char* name, const std::function<void(int)>& serve) {
    int listener = socket(AF_INET, SOCK_STREAM, 0);
    // Port 0 lets the system choose a free one, which getsockname() then reads for the clients.
    sockaddr_in address = {AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t length = sizeof address;
    if (bind(listener, reinterpret_cast<sockaddr*>(&address), length) || listen(listener, 4096)) perror("listen");
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
    printf("%s: ", name);
    // Text still in the buffer at fork() could be printed by both processes.
    fflush(stdout);
    pid_t clients = fork();
    if (!clients) runClients(address);
    for (int i = 0; i < connections; ++i) serve(accept4(listener, nullptr, nullptr, SOCK_NONBLOCK));
    rusage before, after;
    // Taken once all connections are accepted, so that setting them up is left out. The clients
    // are another process and do not count in RUSAGE_SELF.
    getrusage(RUSAGE_SELF, &before);
    waitpid(clients, nullptr, 0);
    getrusage(RUSAGE_SELF, &after);
    auto time = [](const rusage& usage) {
        return double(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec) +
               double(usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
    };
    printf(", %.2f processors busy\n", (time(after) - time(before)) / seconds);
    close(listener);
}

extern "C" {
PB_TYPE(BenchPeer, benchPeer, bench, BENCH_PEER);
}
PB_MODULE(bench, "Benchmark", "1.0", "unix pb", "");

struct BenchPeer : pb::Object<BenchPeer, bench___sort_BENCH_PEER> {
    Ref<UnixFile> file;
    Ref<PbProcess> process;
    Ref<PbAlertable> wake;
};

PB_DEFINE_TYPE(BenchPeer, benchPeer, bench, BENCH_PEER);

static void answer(PbObj* obj) {
    BenchPeer* peer = benchPeerFrom(obj);
    // A null file marks a connection that has ended, so a later run has nothing to do.
    if (!peer->file) return;
    Message bytes;
    int64_t count;
    while (unixFileRecv(peer->file, bytes.data(), sizeof bytes, &count, nullptr)) {
        if (!count) {
            peer->file = nullptr;
            return pbProcessHalt(peer->process);
        }
        unixFileSend(peer->file, bytes.data(), count, nullptr, nullptr);
    }
    // Reached when the loop can receive no more. The alertable was made with this peer's process,
    // so new data leads to another run of answer().
    unixFilePollReadAddAlertable(peer->file, peer->wake);
}

static void measureFiles() {
    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH, -1, nullptr, "bench", nullptr, nullptr);
    pbRuntimeTryLoadModulesCstr("unix", -1);
    {
        // Released at the end of the block, before the runtime shuts down.
        Ref<PbProcessDomain> dom =
            pbProcessDomainTryCreateWithFallback(Ref(pbProcessDomainOptionsCreate()), Ref(pb::string("BENCH")), workers,
                                                 PB_THREAD_PRIORITY_NORMAL, false, false);
        measure("files and processes", [&](int descriptor) {
            Ref<BenchPeer> peer = pb::make<BenchPeer>();
            peer->file = unixFileCreate(descriptor, 163);
            peer->process = pb___ProcessCreateWithDomain(dom, answer, benchPeerObj(peer), "peer");
            peer->wake = pbAlertableCreateWithProcess(peer->process);
            // The first run reads what has already come and then registers wake. Without it
            // nothing here would start answer() for this peer.
            pbProcessSchedule(peer->process);
        });
    }
    pbRuntimeShutdown();
}

static void answerAll(int epoll) {
    epoll_event events[256];
    for (;;) {
        int count = epoll_wait(epoll, events, 256, -1);
        for (int i = 0; i < count; ++i) {
            Message bytes;
            ssize_t length;
            // The sockets were accepted as non-blocking, so recv() returns -1 when nothing is
            // left, and 0 means that the client has closed.
            while ((length = recv(events[i].data.fd, bytes.data(), sizeof bytes, 0)) > 0)
                send(events[i].data.fd, bytes.data(), size_t(length), MSG_NOSIGNAL);
            if (!length) close(events[i].data.fd);
        }
    }
}

static void measurePlainThreads() {
    int epolls[workers], next = 0;
    for (int& epoll : epolls) {
        epoll = epoll_create1(0);
        // The thread gets its descriptor by value and loops forever, so it cannot be joined and
        // ends with the program.
        std::thread(answerAll, epoll).detach();
    }
    measure("plain threads", [&](int descriptor) {
        epoll_event event = {EPOLLIN | EPOLLET, {.fd = descriptor}};
        // Takes the threads in turn: 18,000 connections over 8 threads are 2250 each.
        epoll_ctl(epolls[next++ % workers], EPOLL_CTL_ADD, descriptor, &event);
    });
}

int main() {
    rlimit limit;
    getrlimit(RLIMIT_NOFILE, &limit);
    // Each connection takes a descriptor on both sides, far more than a common soft limit of 1024.
    // The forked clients inherit the raised limit.
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
    measureFiles();
    measurePlainThreads();
}
