#include "ipc/ipc_server.h"
#include <fcntl.h>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>
#include <atomic>
#include <cerrno>
#include "ipc/ipc_connection.h"
#include "ipc/ipc_function.h"
#include "ipc/ipc_named.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_format.h"
#include "pb/exec/pb_thread.h"
#include "pb/runtime/pb_runtime_flags.h"
#include "tr/tr_stream.h"

// The milliseconds between attempts to listen in a directory where another server does.
constexpr int64_t retryInterval = 5000;

static int listener;
static std::atomic<bool> isListening;
static PbSignal* halting;
static PbThread* thread;
static TrStream* trace;

static bool tryListen() {
    ipc::Place place;
    // Another server may start at the same time. The lock is on a file of our own, since everybody who can read the
    // directory can lock that for as long as he likes.
    int lock = openat(place.directory, "ipc.lock", O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    flock(lock, LOCK_EX);

    const char* path = place.address.sun_path;
    int other = place.connect();
    if (other >= 0) close(other);
    else if (errno == ECONNREFUSED) unlink(path);  // its server has crashed
    // Nobody can connect before the socket listens, and by then only root and its owner may.
    bool isDone = !bind(listener, reinterpret_cast<const sockaddr*>(&place.address), sizeof place.address) &&
                  !chmod(path, 0600) && !listen(listener, SOMAXCONN);
    if (lock >= 0) close(lock);
    return isDone;
}

// A caller can end this process and write files with its rights, so only root and our own user may call.
static bool mayCall(const ucred& peer) { return peer.uid == 0 || peer.uid == geteuid(); }

static void serve(int descriptor) {
    ucred peer = {0, uid_t(-1), gid_t(-1)};
    socklen_t length = sizeof peer;
    getsockopt(descriptor, SOL_SOCKET, SO_PEERCRED, &peer, &length);
    int64_t user = peer.uid;
    int64_t process = peer.pid;
    if (!mayCall(peer)) {
        close(descriptor);
        trStreamSetNotable(trace);
        tr::line(trace, "[ipc___Serve()] user %i, process %i: refused", user, process);
        trStreamDelNotable(trace);
        return;
    }
    std::string name;
    Ref<IpcServerRequest> request = ipc::tryReceive(descriptor, &name);
    if (!request) return;
    auto [func, userData] = ipc::Named<IpcFunctionFunc>::find(name);
    tr::line(trace, "[ipc___Serve()] user %i, process %i: %lc%lc", user, process, name.c_str(),
             func ? "" : ", unknown");
    if (func) func(userData, request);
}

// Connections that still wait when the server halts are closed unread, with the listener. Reading them could take long.
static void run() {
    while (!isListening && !pbSignalWaitTimed(halting, retryInterval)) isListening = tryListen();
    tr::unset(trace, "error");
    while (!pbSignalAsserted(halting)) {
        int descriptor = accept4(listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (descriptor >= 0) serve(descriptor);
        else pbSignalWaitTimed(halting, 100);  // too many files are open
    }
}

int ipc::startup() {
    thread = nullptr;
    if (!(pbRuntimeFlags() & PB_RUNTIME_FLAG_SERVER)) return true;
    trace = tr::stream("IPC_SERVER").obj;
    halting = pbSignalCreate().obj;
    listener = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    isListening = tryListen();
    if (!isListening) tr::set(trace, "error", pb::string(strerror(errno)));
    thread = pbThreadTrySpawn(Ref(pb::string("IPC")), PB_THREAD_PRIORITY_HIGHEST, run, nullptr).obj;
    if (!thread) halt();
    return thread != nullptr;
}

void ipc::halt() {
    if (!(pbRuntimeFlags() & PB_RUNTIME_FLAG_SERVER)) return;
    if (isListening) unlink(Place().address.sun_path);  // first, since another server may take the place at once
    pbSignalAssert(halting);
    shutdown(listener, SHUT_RDWR);
    if (thread) pbThreadJoin(thread);
    pb::drop(thread);
    close(listener);
    pb::drop(halting);
    pb::drop(trace);
}
