#include "unix/unix_file.h"
#include <fcntl.h>
#include <sys/socket.h>
#include <unistd.h>
#include <cerrno>
#include <memory>
#include "unix/unix_acceptor.h"
#include "unix/unix_watch.h"

struct UnixFile : pb::Object<UnixFile, unix___sort_UNIX_FILE> {
    const Ref<UnixWatch> watch;
    std::unique_ptr<unix::Acceptor> acceptor;  // of a listener

    UnixFile(int descriptor, int64_t flags)
        : watch(pb::make<UnixWatch>(descriptor, (flags & UNIX_FILE_FLAG_SEND) != 0)) {
        if (flags & UNIX_FILE_FLAG_ACCEPT) acceptor = std::make_unique<unix::Acceptor>(descriptor, watch->read);
    }

    ~UnixFile() { watch->close(); }
};

PB_DEFINE_TYPE(UnixFile, unixFile, unix, UNIX_FILE);

// The usual buffer is full after a millisecond of heavy traffic. One of the smallest size has been shrunk by its owner,
// who does not use it.
static void widenBuffer(int descriptor, int option, int forcingOption) {
    constexpr int smallest = 4096, wide = 4 << 20;
    int size = 0;
    socklen_t length = sizeof size;
    getsockopt(descriptor, SOL_SOCKET, option, &size, &length);
    if (size <= smallest || size >= wide) return;
    if (setsockopt(descriptor, SOL_SOCKET, forcingOption, &wide, sizeof wide))
        setsockopt(descriptor, SOL_SOCKET, option, &wide, sizeof wide);
}

New<UnixFile> unixFileCreate(int descriptor, int64_t flags) {
    PB_CHECK( UNIX_FILE_DESCRIPTOR_OK( descriptor ) );
    fcntl(descriptor, F_SETFL, O_NONBLOCK);
    if (flags & UNIX_FILE_FLAG_RECVFROM) {
        widenBuffer(descriptor, SO_RCVBUF, SO_RCVBUFFORCE);
        widenBuffer(descriptor, SO_SNDBUF, SO_SNDBUFFORCE);
    }
    return pb::make<UnixFile>(descriptor, flags);
}

int unixFileDescriptor(UnixFile* file) {
    PB_CHECK( file );
    return file->watch->descriptor;
}

namespace {
struct Outcome {
    int64_t count;
    int error;  // 0, or an errno value

    int report(int64_t* optionalCount, int64_t* optionalError) const {
        if (optionalCount) *optionalCount = count;
        if (optionalError) *optionalError = error;
        return error == 0;
    }
};
}  // namespace

// Makes a system call, which gives a count or -1.
static Outcome call(auto systemCall) {
    int64_t result = TEMP_FAILURE_RETRY(systemCall());
    return result < 0 ? Outcome{0, errno} : Outcome{result, 0};
}

// Makes a call that may give "not now". The alert must be taken back before the call: then whatever changes after it is
// a new edge, which sets the alert, and no wake-up is lost, for any number of threads. The caller sets the alert again
// when more may be possible.
static Outcome attempt(PbAlert* alert, auto systemCall) {
    pbAlertUnset(alert);
    return call(systemCall);
}

// The worker that watches a descriptor spares a call that can only answer "not now". A call that gets something, but
// less than it has room for, has taken all. One that takes a single thing gives no room.
static Outcome attemptInput(UnixWatch* watch, auto systemCall, int64_t room = 0) {
    if (!pbAlertIsSet(watch->read) && watch->isWatchedByCaller()) return {0, EAGAIN};
    Outcome outcome = attempt(watch->read, systemCall);
    bool hasTakenAll = outcome.count > 0 && outcome.count < room && !watch->hasSpecialInput();
    if (outcome.error != EAGAIN && !hasTakenAll) pbAlertSet(watch->read);
    return outcome;
}

int unixFileSend(UnixFile* file, const void* bytes, int64_t byteCount, int64_t* sent, int64_t* error) {
    PB_CHECK( file );
    PB_CHECK( byteCount >= 0 );
    UnixWatch* watch = file->watch;
    auto systemCall = [&] { return send(watch->descriptor, bytes, size_t(byteCount), MSG_NOSIGNAL); };

    // A socket is seldom full, so the first try leaves the alert alone.
    Outcome outcome = call(systemCall);
    PbAlert* alert = watch->writeAlertIfMade();
    if (alert && outcome.error == EAGAIN) outcome = attempt(alert, systemCall);
    if (alert && outcome.error != EAGAIN && !pbAlertIsSet(alert)) pbAlertSet(alert);
    return outcome.report(sent, error);
}

int unixFileRecv(UnixFile* file, void* bytes, int64_t maxByteCount, int64_t* received, int64_t* error) {
    PB_CHECK( file );
    PB_CHECK( maxByteCount >= 0 );
    UnixWatch* watch = file->watch;
    auto systemCall = [&] { return recv(watch->descriptor, bytes, size_t(maxByteCount), 0); };
    return attemptInput(watch, systemCall, maxByteCount).report(received, error);
}

int unixFileSendto(UnixFile* file, const void* bytes, int64_t byteCount, int64_t* sent, const void* address,
                   int64_t addressLength, int64_t* error) {
    PB_CHECK( file );
    PB_CHECK( byteCount >= 0 );
    auto systemCall = [&] {
        return sendto(file->watch->descriptor, bytes, size_t(byteCount), MSG_NOSIGNAL,
                      static_cast<const sockaddr*>(address), socklen_t(addressLength));
    };
    return call(systemCall).report(sent, error);
}

int unixFileSendmmsg(UnixFile* file, mmsghdr* datagrams, int64_t count, int64_t* sent, int64_t* error) {
    PB_CHECK( file );
    PB_CHECK( count > 0 );
    auto systemCall = [&] { return sendmmsg(file->watch->descriptor, datagrams, unsigned(count), MSG_NOSIGNAL); };
    return call(systemCall).report(sent, error);
}

int unixFileRecvfrom(UnixFile* file, void* bytes, int64_t maxByteCount, int64_t* received, void* address,
                     int64_t* addressLength, int64_t* error) {
    PB_CHECK( file );
    PB_CHECK( maxByteCount >= 0 );
    socklen_t length = 0;
    auto systemCall = [&]() -> int64_t {
        for (int dropped = 0; dropped < UNIX_FILE_MAX_DROPPED_IN_ROW; ++dropped) {
            length = addressLength ? socklen_t(*addressLength) : 0;
            int64_t count = recvfrom(file->watch->descriptor, bytes, size_t(maxByteCount), MSG_TRUNC,
                                     static_cast<sockaddr*>(address), &length);
            if (count <= maxByteCount) return count;
        }
        pbAlertSet(file->watch->read);  // more may wait, and no new edge would tell
        errno = EAGAIN;
        return -1;
    };
    Outcome outcome = attemptInput(file->watch, systemCall);
    if (outcome.error == 0 && addressLength) *addressLength = length;
    return outcome.report(received, error);
}

int unixFileRecvmmsg(UnixFile* file, mmsghdr* datagrams, int64_t count, int64_t* received, int64_t* error) {
    PB_CHECK( file );
    PB_CHECK( count > 0 );
    UnixWatch* watch = file->watch;
    auto systemCall = [&] { return recvmmsg(watch->descriptor, datagrams, unsigned(count), 0, nullptr); };
    return attemptInput(watch, systemCall, count).report(received, error);
}

int unixFileAccept(UnixFile* file, int* descriptor, int64_t* error) {
    PB_CHECK( file );
    PB_CHECK( descriptor );
    PB_CHECK( file->acceptor );
    Outcome outcome = attemptInput(file->watch, [&] { return file->acceptor->accept(); });
    *descriptor = outcome.error == 0 ? int(outcome.count) : UNIX_FILE_DESCRIPTOR_INVALID;
    return outcome.report(nullptr, error);
}

int unixFilePollWrite(UnixFile* file) {
    PB_CHECK( file );
    return file->watch->isWritable();
}

int unixFilePollError(UnixFile* file) {
    PB_CHECK( file );
    return file->watch->isInError();
}

void unixFilePollReadAddAlertable(UnixFile* file, PbAlertable* alertable) {
    PB_CHECK( file );
    file->watch->followCaller();
    pbAlertAddAlertable(file->watch->read, alertable);
}

void unixFilePollReadDelAlertable(UnixFile* file, PbAlertable* alertable) {
    PB_CHECK( file );
    pbAlertDelAlertable(file->watch->read, alertable);
}

void unixFilePollWriteAddAlertable(UnixFile* file, PbAlertable* alertable) {
    PB_CHECK( file );
    pbAlertAddAlertable(file->watch->writeAlert(), alertable);
}

void unixFilePollWriteDelAlertable(UnixFile* file, PbAlertable* alertable) {
    PB_CHECK( file );
    PB_CHECK( alertable );
    if (PbAlert* alert = file->watch->writeAlertIfMade()) pbAlertDelAlertable(alert, alertable);
}

void unixFilePollErrorAddSignalable(UnixFile* file, PbSignalable* signalable) {
    PB_CHECK( file );
    PB_CHECK( signalable );
    file->watch->addErrorSignalable(signalable);
}

void unixFilePollErrorDelSignalable(UnixFile* file, PbSignalable* signalable) {
    PB_CHECK( file );
    PB_CHECK( signalable );
    file->watch->delErrorSignalable(signalable);
}
