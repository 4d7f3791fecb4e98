/*
 * Checks UnixFile, which wraps a non-blocking descriptor and tells alertables and signalables when
 * it is worth trying again. The pattern throughout is to attempt a call, get EAGAIN, register, and
 * attempt again once told. What the tests mostly look for is a lost wake-up, so they place an
 * event at many moments of an attempt or a registration, by chance under load or step by step with
 * the stepper. Others cover errors, the limit on descriptors, and datagrams that don't fit.
 */
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>
#include <atomic>
#include <cerrno>
#include <thread>
#include "pb/pb.h"
#include "support/probe.h"
#include "support/stepper.h"
#include "support/waiting.h"
#include "unix/unix.h"

constexpr int64_t connectionFlags = 163, listenerFlags = 7, datagramFlags = 323;

// A bound socket of the loopback interface, and its address.
struct Local {
    int descriptor;
    // Port 0 has the kernel choose; getsockname() then puts the chosen port here, so that any()
    // can be used to connect or send to this socket.
    sockaddr_in address = {AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t length = sizeof address;

    const sockaddr* any() const { return reinterpret_cast<const sockaddr*>(&address); }

    explicit Local(int type) : descriptor(socket(AF_INET, type, 0)) {
        EXPECT_EQ(bind(descriptor, any(), length), 0);
        getsockname(descriptor, reinterpret_cast<sockaddr*>(&address), &length);
    }
};

struct Listener : Local {
    Ref<UnixFile> file;

    Listener() : Local(SOCK_STREAM) {
        // With a long queue the kernel completes connections on its own, so connectOne() returns
        // although nobody has accepted yet.
        listen(descriptor, 4096);
        file = unixFileCreate(descriptor, listenerFlags);
    }

    int connectOne() const {
        int client = socket(AF_INET, SOCK_STREAM, 0);
        EXPECT_EQ(connect(client, any(), length), 0);
        return client;
    }
};

// Whether it happens within 5 seconds that what a function adds is acted on.
template <class Latch> static bool isTold(Latch add, UnixFile* file, int64_t milliseconds = 5000) {
    Ref<PbSignal> told = pbSignalCreate();
    // The functions under test take either an alertable or a signalable, and the type of the
    // parameter decides which one is made. Both end in the same signal.
    if constexpr (std::is_invocable_v<Latch, UnixFile*, PbAlertable*>) {
        Ref<PbAlertable> alertable = pbAlertableCreateWithSignal(told);
        add(file, alertable);
        return pbSignalWaitTimed(told, milliseconds);
    } else {
        Ref<PbSignalable> signalable = pbSignalableCreateWithSignal(told);
        add(file, signalable);
        return pbSignalWaitTimed(told, milliseconds);
    }
}

// A wake-up may come when there is nothing to do: the poll thread was on its way. But one for every attempt keeps a
// caller busy.
template <class Latch> static bool fallsSilent(Latch add, UnixFile* file, auto attempt) {
    // Silence for 20 ms in one of three rounds is enough. The attempt in between must find nothing
    // to do, so that the file knows again that it isn't ready.
    for (int i = 0; i < 3; ++i) {
        if (!isTold(add, file, 20)) return true;
        attempt();
    }
    return false;
}

// Keeps apart what the tests must tell apart: "none" when the call fails, and an empty string at
// the end of the stream, where it succeeds with a count of 0.
static std::string receive(UnixFile* file, int64_t* error) {
    char bytes[100];
    int64_t count = -1;
    int isReceived = unixFileRecv(file, bytes, sizeof bytes, &count, error);
    return isReceived ? std::string(bytes, size_t(count)) : "none";
}

// One end of a connection. Its process sends what is to be sent and takes in what comes.
extern "C" {
PB_TYPE(TestPeer, testPeer, test, TEST_PEER);
}

// The sending peer has 30,000 bytes to send and compares what comes back; the echoing one appends
// what it takes in to toSend. run() never blocks: it does what is possible, registers wake for the
// rest and returns, and wake schedules the process again.
struct TestPeer : pb::Object<TestPeer, test___sort_TEST_PEER> {
    Ref<UnixFile> file;
    Ref<PbProcess> process;
    Ref<PbAlertable> wake;
    std::string toSend;
    bool isEcho;
    int64_t received = 0;
    static constexpr int64_t total = 30'000;
    // Shared by the peers of both kinds, which run on several threads; the test sets them to 0
    // before it starts any.
    static inline std::atomic<int> atEnd, wrong;

    // The low byte of the square divided by 128, so place 100 gives 78 and place 200 gives 312 -
    // 256 = 56. As the steps between neighbours vary, a piece that is lost or swapped shows up as
    // wrong bytes.
    static uint8_t byteAt(int64_t place) { return uint8_t(place * place >> 7); }

    void take(const uint8_t* bytes, int64_t count) {
        if (isEcho) toSend.append(reinterpret_cast<const char*>(bytes), size_t(count));
        else
            for (int64_t i = 0; i < count; ++i) wrong += bytes[i] != byteAt(received + i);
        // Comes after the comparison, which needs the place of the first new byte.
        received += count;
    }

    // Dropping the file closes this end, which is how the echoing peer learns that the stream is
    // over. Should run() be called once more, it returns at the missing file.
    void end() {
        file = nullptr;
        pbProcessHalt(process);
        ++atEnd;
    }

    void run() {
        if (!file) return;
        int64_t count, error = 0;
        uint8_t bytes[10'000];
        // Sends until nothing is left or the socket is full; a partial send takes off the front as
        // much as went out.
        while (!toSend.empty() && unixFileSend(file, toSend.data(), int64_t(toSend.size()), &count, &error))
            toSend.erase(0, size_t(count));
        if (!toSend.empty()) unixFilePollWriteAddAlertable(file, wake);
        // An echo that can't get rid of its bytes stops reading, so that toSend doesn't grow
        // without bound. Nothing is lost by returning, as wake has just been registered for room
        // in the socket.
        if (isEcho && toSend.size() > 10'000) return;
        while (unixFileRecv(file, bytes, sizeof bytes, &count, &error)) {
            take(bytes, count);
            // A count of 0 is the end of the stream. The sender stops by itself once its 30,000
            // bytes are back, while the echo has to wait for that end.
            if (!count || (!isEcho && received == total)) return end();
            // Runs again instead of reading on, so that the bytes just taken are sent first.
            if (isEcho) return pbProcessSchedule(process);
        }
        // The loop is left when receiving fails, and the one good reason for that is that nothing
        // is there yet.
        wrong += error != EAGAIN;
        unixFilePollReadAddAlertable(file, wake);
    }
};

PB_DEFINE_TYPE(TestPeer, testPeer, test, TEST_PEER);

static void startPeer(PbProcessDomain* dom, int descriptor, bool isEcho) {
    int size = 5000;  // so that sending has to wait, too
    setsockopt(descriptor, SOL_SOCKET, SO_SNDBUF, &size, sizeof size);
    Ref<TestPeer> peer = pb::make<TestPeer>();
    peer->file = unixFileCreate(descriptor, connectionFlags);
    peer->isEcho = isEcho;
    if (!isEcho)
        for (int64_t i = 0; i < TestPeer::total; ++i) peer->toSend += char(TestPeer::byteAt(i));
    auto run = [](PbObj* obj) { testPeerFrom(obj)->run(); };
    peer->process = pb___ProcessCreateWithDomain(dom, run, testPeerObj(peer), "testPeer");
    // Needs the process, and must exist before that is scheduled, since run() registers it.
    peer->wake = pbAlertableCreateWithProcess(peer->process);
    pbProcessSchedule(peer->process);
}

static New<PbProcessDomain> domain(int64_t threads, int64_t priority) {
    return pbProcessDomainTryCreateWithFallback(Ref(pbProcessDomainOptionsCreate()), Ref(pb::string("TEST")), threads,
                                                priority, false, false);
}

static New<PbProcessDomain> watchingWorkers() { return pb___ProcessSystemDomainForPriority(PB_PROCESS_PRIORITY_LOW); }

// One end is watched by the worker that reads it, the other by the poll thread.
TEST(File, EchoesOnManyConnections) {
    constexpr int connections = 2000;
    TestPeer::atEnd = TestPeer::wrong = 0;
    Listener listener;
    Ref<PbProcessDomain> dom = domain(4, PB_THREAD_PRIORITY_NORMAL);
    for (int i = 0; i < connections; ++i) {
        startPeer(dom, listener.connectOne(), false);
        int accepted;
        // The queue may still be empty. Waiting comes after a failed attempt, as in the code that
        // uses such files.
        while (!unixFileAccept(listener.file, &accepted, nullptr))
            ASSERT_TRUE(isTold(unixFilePollReadAddAlertable, listener.file));
        startPeer(Ref(watchingWorkers()), accepted, true);
    }
    // Waits 600 times 100 ms, a minute at most, for both ends of each connection: 4000 peers.
    for (int i = 0; i < 600 && TestPeer::atEnd < 2 * connections; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_EQ(TestPeer::atEnd, 2 * connections);
    EXPECT_EQ(TestPeer::wrong, 0);
}

// A byte that comes at any moment of an attempt to receive one is received, or wakes up who waits for it.
static UnixFile* stepped;
static std::atomic<int> woken;

static void receiveOne(PbObj*) {
    char byte;
    // The steps cover the attempt alone. If it comes back empty, the byte that was written
    // meanwhile must still lead to a wake-up, after which a second attempt must get it.
    stepper::begin();
    int isReceived = unixFileRecv(stepped, &byte, 1, nullptr, nullptr);
    stepper::end();
    if (!isReceived) {
        EXPECT_TRUE(isTold(unixFilePollReadAddAlertable, stepped));
        EXPECT_TRUE(unixFileRecv(stepped, &byte, 1, nullptr, nullptr));
    }
    // Comes last, as the test takes this count for the end of the round and then starts the next.
    ++woken;
}

TEST(File, LosesNoWakeUp) {
    int ends[2], begun = 0;
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    Ref<UnixFile> file = unixFileCreate(ends[0], connectionFlags);
    stepped = file;
    woken = 0;
    Ref<PbProcessDomain> dom = domain(1, PB_THREAD_PRIORITY_HIGHEST);
    Ref<PbProcess> process = pb___ProcessCreateWithDomain(dom, receiveOne, nullptr, "receiveOne");
    // Round n stops the receiver n steps into the attempt and writes the byte there. The rounds go
    // on until an attempt ends before it is stopped. Each leaves the socket empty, since its one
    // byte has been received.
    stepper::atEachStep(
        1,
        [&] {
            ++begun;
            pbProcessSchedule(process);
        },
        [&] {
            EXPECT_EQ(write(ends[1], "x", 1), 1);
            usleep(300);  // by then the poll thread knows
        },
        [&] {
            while (woken != begun) usleep(10);
        });
    pbProcessHalt(process);
    close(ends[1]);
}

// Nothing tells of room in a socket until somebody first waits for it. The room comes at each step of that call.
TEST(File, TheFirstToWaitForRoomLosesNoWakeUp) {
    int ends[2];
    Ref<UnixFile> file;
    // Made anew for each round, since a Watch is told once and would stay told.
    std::optional<Watch> writable;
    std::jthread waiter;
    std::string block(100'000, 'x');
    auto fillAndWait = [&] {
        ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
        // Fills the socket until the kernel refuses more, so that the wait begins with no room.
        while (send(ends[0], block.data(), block.size(), MSG_DONTWAIT) > 0) {
        }
        file = unixFileCreate(ends[0], connectionFlags);
        writable.emplace();
        waiter = std::jthread([&] {
            stepper::begin();
            unixFilePollWriteAddAlertable(file, *writable);
            stepper::end();
        });
    };
    auto makeRoom = [&] {
        // The socket is still full here, so a Watch that has been told already would have been
        // told wrongly.
        EXPECT_FALSE(writable->isTold());
        while (recv(ends[1], block.data(), block.size(), MSG_DONTWAIT) > 0) {
        }
        usleep(300);  // by then the poll thread knows
    };
    stepper::atEachStep(5, fillAndWait, makeRoom, [&] {
        // The thread uses the file and the Watch by reference, so it has to be finished before
        // they are checked and replaced.
        waiter.join();
        EXPECT_TRUE(writable->wait());
        file = nullptr;
        close(ends[1]);
    });
}

// The process reads until it is told "not now". Bytes and the end of the stream come as one event or as two, before or
// after its worker has begun to watch, while another thread takes the watching away again.
TEST(File, WorkerThatWatchesMissesNoEnd) {
    Listener listener;
    for (int round = 0; round < 300; ++round) {
        int client = listener.connectOne();
        Ref<UnixFile> file = unixFileCreate(accept(listener.descriptor, nullptr, nullptr), connectionFlags);
        std::string all;
        Ref<PbAlertable> wake;
        Ref<PbProcess> process;
        Ref<PbObj> reader = probe([&] {
            // An empty string is the end, and halting the process is what the test waits for.
            // After "none" the reader registers and returns, to be run again by wake.
            for (std::string bytes = receive(file, nullptr); bytes != "none"; bytes = receive(file, nullptr)) {
                if (bytes.empty()) return pbProcessHalt(process);
                all += bytes;
            }
            unixFilePollReadAddAlertable(file, wake);
        });
        process = pb___ProcessCreateWithDomain(Ref(watchingWorkers()), call, reader, "reader");
        // The reader refers to process and wake, which are filled in only now; hence it is
        // scheduled after both.
        wake = pbAlertableCreateWithProcess(process);
        pbProcessSchedule(process);

        // Waits 0, 50 or 100 µs, so that the bytes come before, while or after the worker begins
        // to watch. With the odd and even rounds below that makes six cases, each tried 50 times.
        usleep(round % 3 * 50);
        EXPECT_EQ(write(client, "last", 4), 4);
        // Registering from this thread is what takes the watching away from the worker.
        if (round % 2) unixFilePollReadAddAlertable(file, Watch());
        close(client);
        ASSERT_TRUE(eventually([&] { return pbProcessEnd(process); })) << round;
        EXPECT_EQ(all, "last");
    }
}

TEST(File, TellsWhatHappens) {
    Listener listener;
    int64_t error;
    int descriptor;
    auto acceptNone = [&] {
        EXPECT_FALSE(unixFileAccept(listener.file, &descriptor, &error));
        EXPECT_EQ(error, EAGAIN);
    };
    acceptNone();
    EXPECT_TRUE(fallsSilent(unixFilePollReadAddAlertable, listener.file, acceptNone));

    int client = listener.connectOne();
    EXPECT_TRUE(isTold(unixFilePollReadAddAlertable, listener.file));
    EXPECT_TRUE(unixFileAccept(listener.file, &descriptor, &error));
    Ref<UnixFile> file = unixFileCreate(descriptor, connectionFlags);
    EXPECT_EQ(unixFileDescriptor(file), descriptor);
    EXPECT_TRUE(isTold(unixFilePollWriteAddAlertable, file));
    EXPECT_TRUE(unixFilePollWrite(file));
    auto receiveNone = [&] {
        EXPECT_EQ(receive(file, &error), "none");
        EXPECT_EQ(error, EAGAIN);
    };
    receiveNone();
    EXPECT_TRUE(fallsSilent(unixFilePollReadAddAlertable, file, receiveNone));

    std::string bytes(1000, 'x');
    int64_t sent = 0, all = 0;
    // Counts what went out, so that exactly that much can be read at the other end. The attempt
    // that fails must set sent to 0 and not leave the count of the one before.
    auto fill = [&] {
        while (unixFileSend(file, bytes.data(), 1000, &sent, &error)) all += sent;
        EXPECT_EQ(error, EAGAIN);
        EXPECT_EQ(sent, 0);
    };
    fill();
    EXPECT_TRUE(fallsSilent(unixFilePollWriteAddAlertable, file, fill));
    EXPECT_FALSE(unixFilePollWrite(file));
    // Reads with a blocking call, so it must stop at the number of bytes sent or it would hang.
    for (char buffer[1000]; all > 0;) all -= recv(client, buffer, sizeof buffer, 0);
    EXPECT_TRUE(isTold(unixFilePollWriteAddAlertable, file));

    EXPECT_EQ(send(client, "last", 4, 0), 4);
    close(client);
    EXPECT_TRUE(isTold(unixFilePollReadAddAlertable, file));
    EXPECT_EQ(receive(file, &error), "last");
    // The bytes and the end may have come as one event. Having read the bytes, the caller must be
    // told once more to find the end.
    EXPECT_TRUE(isTold(unixFilePollReadAddAlertable, file));
    EXPECT_EQ(receive(file, &error), "");
    EXPECT_FALSE(unixFilePollError(file));
    Ref<PbSignal> unwanted = pbSignalCreate();
    Ref<PbSignalable> signalable = pbSignalableCreateWithSignal(unwanted);
    // Added and taken away again, so the error that comes later must leave this signal alone, as
    // the last line checks.
    unixFilePollErrorAddSignalable(file, signalable);
    unixFilePollErrorDelSignalable(file, signalable);
    EXPECT_TRUE(unixFileSend(file, "x", 1, nullptr, nullptr));  // the answer is that nobody is there
    EXPECT_TRUE(isTold(unixFilePollErrorAddSignalable, file));
    // The error lasts, so one who registers after it has happened is told as well.
    EXPECT_TRUE(isTold(unixFilePollErrorAddSignalable, file));
    EXPECT_TRUE(unixFilePollError(file));
    EXPECT_FALSE(unixFileSend(file, "x", 1, &sent, &error));
    EXPECT_EQ(error, EPIPE);
    EXPECT_FALSE(pbSignalAsserted(unwanted));
}

TEST(File, RefusedConnection) {
    // Bound but not listening, so the port is taken and the kernel refuses connections to it.
    Local nobody(SOCK_STREAM);
    int client = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0), error = 0;
    EXPECT_EQ(connect(client, nobody.any(), nobody.length), -1);
    Ref<UnixFile> file = unixFileCreate(client, connectionFlags);
    EXPECT_TRUE(isTold(unixFilePollErrorAddSignalable, file));
    // A failed attempt to connect counts as writable too, or a caller that waits for the
    // connection to be made would wait on.
    EXPECT_TRUE(isTold(unixFilePollWriteAddAlertable, file));
    EXPECT_TRUE(unixFilePollError(file));
    EXPECT_TRUE(unixFilePollWrite(file));
    socklen_t length = sizeof error;
    // Reading SO_ERROR clears it. That it is still here shows that the file hasn't used it up and
    // the caller can learn the reason.
    getsockopt(client, SOL_SOCKET, SO_ERROR, &error, &length);
    EXPECT_EQ(error, ECONNREFUSED);
    close(nobody.descriptor);
}

// Who waits must neither be forgotten nor keep the listener busy.
TEST(File, MoreConnectionsThanDescriptors) {
    Listener listener;
    std::vector<int> clients, accepted;
    for (int i = 0; i < 200; ++i) clients.push_back(listener.connectOne());
    rlimit before;
    getrlimit(RLIMIT_NOFILE, &before);
    // The kernel hands out the lowest free number, so this finds it. The limit is one above the
    // highest number allowed: with free no new descriptor can be had, and with free + 4 there are
    // up to four.
    int free = dup(0);
    close(free);
    auto allow = [&](int descriptors) {
        rlimit few = {rlim_t(descriptors), before.rlim_max};
        setrlimit(RLIMIT_NOFILE, &few);
    };

    // Starts at 1 for the connection that the first attempt, at the limit, is expected to turn
    // away.
    int descriptor, turnedAway = 1;
    int64_t error = 0;
    allow(free);
    EXPECT_FALSE(unixFileAccept(listener.file, &descriptor, &error));
    allow(0);  // as if other threads had taken all, the spare one too
    EXPECT_FALSE(unixFileAccept(listener.file, &descriptor, &error));
    EXPECT_EQ(error, EAGAIN) << "the caller must wait, and not ask again at once";
    EXPECT_TRUE(isTold(unixFilePollReadAddAlertable, listener.file)) << "no new connection comes, so a timer must tell";

    error = 0;
    allow(free + 4);
    // Accepts up to the limit, then counts each connection turned away with EMFILE until EAGAIN
    // says that the queue is empty. If three are accepted, 196 are counted here, which with the
    // first makes 197 = 200 - 3. The bound of 1000 ends the loop if EAGAIN doesn't come.
    for (; error != EAGAIN && turnedAway < 1000; turnedAway += error == EMFILE)
        if (unixFileAccept(listener.file, &descriptor, &error)) accepted.push_back(descriptor);
    EXPECT_GE(accepted.size(), 1u);
    EXPECT_LE(accepted.size(), 4u);
    EXPECT_EQ(turnedAway, 200 - int(accepted.size()));
    EXPECT_TRUE(fallsSilent(unixFilePollReadAddAlertable, listener.file,
                            [&] { EXPECT_FALSE(unixFileAccept(listener.file, &descriptor, &error)); }));

    // Closing a client first leaves a number for the new one under the limit. Closing an accepted
    // one then makes room for the listener, which must be able to accept again.
    close(clients.back());
    clients.back() = listener.connectOne();
    close(accepted.back());
    EXPECT_TRUE(isTold(unixFilePollReadAddAlertable, listener.file));
    EXPECT_TRUE(unixFileAccept(listener.file, &accepted.back(), &error));
    // The limit belongs to the whole process, so it is put back for the tests that follow.
    setrlimit(RLIMIT_NOFILE, &before);
    for (int each : clients) close(each);
    for (int each : accepted) close(each);
}

// The poll thread may have an event of a file in hand while that is freed.
TEST(File, ReleasedUnderTraffic) {
    std::vector<std::jthread> threads;
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([] {
            // One pair serves the 5000 files of a thread, so registrations of files that are gone
            // must not disturb later ones.
            Ref<PbAlertable> alertable = pbAlertableCreateWithSignal(Ref(pbSignalCreate()));
            Ref<PbSignalable> signalable = pbSignalableCreateWithSignal(Ref(pbSignalCreate()));
            for (int i = 0; i < 5000; ++i) {
                int ends[2];
                ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
                Ref<UnixFile> file = unixFileCreate(ends[0], connectionFlags);
                unixFilePollReadAddAlertable(file, alertable);
                unixFilePollErrorAddSignalable(file, signalable);
                EXPECT_EQ(write(ends[1], "x", 1), 1);
                close(ends[1]);
                // Between 0 and 99 calls pass the time, so that the release at the end of the
                // round meets the poll thread at varying moments.
                for (int wait = 0; wait < i % 100; ++wait) unixFilePollError(file);
            }
        });
}

TEST(File, Datagrams) {
    Local from(SOCK_DGRAM), to(SOCK_DGRAM);
    Ref<UnixFile> sender = unixFileCreate(from.descriptor, datagramFlags);
    Ref<UnixFile> file = unixFileCreate(to.descriptor, datagramFlags);
    EXPECT_TRUE(isTold(unixFilePollWriteAddAlertable, sender));
    for (std::string text : {"first", "much too long", "last"}) {
        int64_t sent = 0;
        EXPECT_TRUE(unixFileSendto(sender, text.data(), int64_t(text.size()), &sent, to.any(), to.length, nullptr));
        EXPECT_EQ(sent, int64_t(text.size()));
    }
    EXPECT_TRUE(isTold(unixFilePollReadAddAlertable, file));
    char bytes[5];
    int64_t count, error;
    // The second text has 13 bytes and the buffer 5, so it is dropped whole, without an error or a
    // cut piece, and the next call gives "last".
    for (std::string text : {"first", "last"}) {
        sockaddr_in6 address;
        // Goes in as the room for the address and comes out as its true size, which is that of an
        // IPv4 address although the buffer would hold IPv6.
        int64_t length = sizeof address;
        EXPECT_TRUE(unixFileRecvfrom(file, bytes, sizeof bytes, &count, &address, &length, nullptr));
        EXPECT_EQ(std::string(bytes, size_t(count)), text);
        EXPECT_EQ(length, from.length);
        EXPECT_EQ(memcmp(&address, &from.address, from.length), 0);
    }
    auto receiveNone = [&] {
        EXPECT_FALSE(unixFileRecvfrom(file, bytes, sizeof bytes, &count, nullptr, nullptr, &error));
        EXPECT_EQ(error, EAGAIN);
    };
    receiveNone();
    EXPECT_TRUE(fallsSilent(unixFilePollReadAddAlertable, file, receiveNone));
}

// Heavy traffic needs a wide one; a socket that is not to receive keeps its own.
TEST(File, FloodOfLongDatagramsDoesNotHoldTheCaller) {
    Local from(SOCK_DGRAM), to(SOCK_DGRAM);
    Ref<UnixFile> sender = unixFileCreate(from.descriptor, datagramFlags);
    Ref<UnixFile> file = unixFileCreate(to.descriptor, datagramFlags);
    // Each has 8 bytes for a buffer of 4 and has to be dropped. The one that fits lies behind all
    // 100.
    for (int i = 0; i < 100; ++i) unixFileSendto(sender, "too long", 8, nullptr, to.any(), to.length, nullptr);
    unixFileSendto(sender, "fits", 4, nullptr, to.any(), to.length, nullptr);
    ASSERT_TRUE(isTold(unixFilePollReadAddAlertable, file));

    char bytes[4];
    int64_t error;
    // The call gives up with EAGAIN after dropping a part of them, so that a flood can't keep it
    // busy. As no new datagram need come, the file must report by itself that more are waiting;
    // the second call then gets through to the last.
    EXPECT_FALSE(unixFileRecvfrom(file, bytes, sizeof bytes, nullptr, nullptr, nullptr, &error));
    EXPECT_EQ(error, EAGAIN);
    EXPECT_TRUE(isTold(unixFilePollReadAddAlertable, file)) << "more are waiting";
    EXPECT_TRUE(unixFileRecvfrom(file, bytes, sizeof bytes, nullptr, nullptr, nullptr, &error));
}

TEST(File, ReceiveBuffer) {
    for (bool mayReceive : {true, false}) {
        int descriptor = socket(AF_INET, SOCK_DGRAM, 0), size = 0, before = 0;
        // A size of 0 has the kernel take its minimum. The file must leave that alone, while it
        // widens a buffer that nobody has set.
        if (!mayReceive) setsockopt(descriptor, SOL_SOCKET, SO_RCVBUF, &size, sizeof size);
        socklen_t length = sizeof size;
        getsockopt(descriptor, SOL_SOCKET, SO_RCVBUF, &before, &length);
        Ref<UnixFile> file = unixFileCreate(descriptor, datagramFlags);
        getsockopt(descriptor, SOL_SOCKET, SO_RCVBUF, &size, &length);
        EXPECT_EQ(size > before, mayReceive);
    }
}

TEST(Error, Texts) {
    EXPECT_EQ(pb::text(Ref(unixErrorToString(ECONNREFUSED))), "Connection refused");
    errno = EPIPE;
    EXPECT_EQ(pb::text(Ref(unixErrorErrnoToString())), "Broken pipe");
    EXPECT_EQ(pb::text(Ref(unixErrorGetaddrinfoToString(EAI_NONAME))), "Name or service not known");
    // EAI_SYSTEM means that the reason is in errno, so the text must be that of EMFILE. With
    // EAI_NONAME above, errno plays no part.
    errno = EMFILE;
    EXPECT_EQ(pb::text(Ref(unixErrorGetaddrinfoToString(EAI_SYSTEM))), "Too many open files");
}
