#include "unix/unix_file.h"
#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#include <cerrno>
#include <memory>
#include "unix/unix_acceptor.h"
#include "unix/unix_watch.h"

struct UnixFile : pb::Object<UnixFile, unix___sort_UNIX_FILE> {
    unix::Watch& watch;
    std::unique_ptr<unix::Acceptor> acceptor;  // of a listener

    UnixFile(int descriptor, int64_t flags) : watch(*new unix::Watch(descriptor, flags & UNIX_FILE_FLAG_SEND)) {
        if (flags & UNIX_FILE_FLAG_ACCEPT) acceptor = std::make_unique<unix::Acceptor>(descriptor, watch.read);
    }

    ~UnixFile() { watch.retire(); }
};

PB_DEFINE_TYPE(UnixFile, unixFile, unix, UNIX_FILE);

// The usual buffer is full after a millisecond of heavy traffic. One of the smallest size is meant to receive nothing.
static void widenReceiveBuffer(int descriptor) {
    constexpr int smallest = 4096, wide = 4 << 20;
    int size = 0;
    socklen_t length = sizeof size;
    getsockopt(descriptor, SOL_SOCKET, SO_RCVBUF, &size, &length);
    if (size <= smallest || size >= wide) return;
    if (setsockopt(descriptor, SOL_SOCKET, SO_RCVBUFFORCE, &wide, sizeof wide))
        setsockopt(descriptor, SOL_SOCKET, SO_RCVBUF, &wide, sizeof wide);
}

New<UnixFile> unixFileCreate(int descriptor, int64_t flags) {
    PB_CHECK( UNIX_FILE_DESCRIPTOR_OK( descriptor ) );
    fcntl(descriptor, F_SETFL, O_NONBLOCK);
    if (flags & UNIX_FILE_FLAG_RECVFROM) widenReceiveBuffer(descriptor);
    return pb::make<UnixFile>(descriptor, flags);
}

int unixFileDescriptor(UnixFile* file) {
    PB_CHECK( file );
    return file->watch.descriptor;
}

// Makes a call that may give "not now". The alert must be taken back before the call: then whatever changes after it is
// a new edge, which sets the alert, and no wake-up is lost, for any number of threads.
template <class Call> static int attempt(PbAlert* alert, Call call, int64_t* count, int64_t* error) {
    if (alert) pbAlertUnset(alert);
    int64_t result;
    do result = call();
    while (result < 0 && errno == EINTR);
    int code = result < 0 ? errno : 0;
    if (alert && code != EAGAIN) pbAlertSet(alert);  // there may be more
    if (count) *count = code ? 0 : result;
    if (error) *error = code;
    return !code;
}

int unixFileSend(UnixFile* file, const void* bytes, int64_t byteCount, int64_t* sent, int64_t* error) {
    PB_CHECK( file );
    PB_CHECK( byteCount >= 0 );
    auto call = [&] { return send(file->watch.descriptor, bytes, size_t(byteCount), MSG_NOSIGNAL); };
    return attempt(file->watch.write, call, sent, error);
}

int unixFileRecv(UnixFile* file, void* bytes, int64_t maxByteCount, int64_t* received, int64_t* error) {
    PB_CHECK( file );
    PB_CHECK( maxByteCount >= 0 );
    auto call = [&] { return recv(file->watch.descriptor, bytes, size_t(maxByteCount), 0); };
    return attempt(file->watch.read, call, received, error);
}

int unixFileSendto(UnixFile* file, const void* bytes, int64_t byteCount, int64_t* sent, const void* address,
                   int64_t addressLength, int64_t* error) {
    PB_CHECK( file );
    PB_CHECK( byteCount >= 0 );
    auto call = [&] {
        return sendto(file->watch.descriptor, bytes, size_t(byteCount), MSG_NOSIGNAL,
                      static_cast<const sockaddr*>(address), socklen_t(addressLength));
    };
    return attempt(nullptr, call, sent, error);
}

// A flood of datagrams that are too long must not hold the caller.
constexpr int maxDroppedInRow = 64;

int unixFileRecvfrom(UnixFile* file, void* bytes, int64_t maxByteCount, int64_t* received, void* address,
                     int64_t* addressLength, int64_t* error) {
    PB_CHECK( file );
    PB_CHECK( maxByteCount >= 0 );
    socklen_t length = 0;
    auto call = [&]() -> int64_t {
        for (int dropped = 0; dropped < maxDroppedInRow; ++dropped) {
            length = addressLength ? socklen_t(*addressLength) : 0;
            int64_t count = recvfrom(file->watch.descriptor, bytes, size_t(maxByteCount), MSG_TRUNC,
                                     static_cast<sockaddr*>(address), &length);
            if (count <= maxByteCount) return count;
        }
        pbAlertSet(file->watch.read);  // more may wait, and no new edge would tell
        errno = EAGAIN;
        return -1;
    };
    int isReceived = attempt(file->watch.read, call, received, error);
    if (isReceived && addressLength) *addressLength = length;
    return isReceived;
}

int unixFileAccept(UnixFile* file, int* descriptor, int64_t* error) {
    PB_CHECK( file );
    PB_CHECK( descriptor );
    PB_CHECK( file->acceptor );
    auto call = [&] { return file->acceptor->accept(); };
    int64_t accepted;
    int isAccepted = attempt(file->watch.read, call, &accepted, error);
    *descriptor = isAccepted ? int(accepted) : UNIX_FILE_DESCRIPTOR_INVALID;
    return isAccepted;
}

int unixFilePollWrite(UnixFile* file) {
    PB_CHECK( file );
    pollfd polled = {file->watch.descriptor, POLLOUT, 0};
    return poll(&polled, 1, 0) > 0;
}

int unixFilePollError(UnixFile* file) {
    PB_CHECK( file );
    return file->watch.isInError();
}

void unixFilePollReadAddAlertable(UnixFile* file, PbAlertable* alertable) {
    PB_CHECK( file );
    pbAlertAddAlertable(file->watch.read, alertable);
}

void unixFilePollReadDelAlertable(UnixFile* file, PbAlertable* alertable) {
    PB_CHECK( file );
    pbAlertDelAlertable(file->watch.read, alertable);
}

void unixFilePollWriteAddAlertable(UnixFile* file, PbAlertable* alertable) {
    PB_CHECK( file );
    pbAlertAddAlertable(file->watch.write, alertable);
}

void unixFilePollWriteDelAlertable(UnixFile* file, PbAlertable* alertable) {
    PB_CHECK( file );
    pbAlertDelAlertable(file->watch.write, alertable);
}

void unixFilePollErrorAddSignalable(UnixFile* file, PbSignalable* signalable) {
    PB_CHECK( file );
    PB_CHECK( signalable );
    file->watch.addErrorSignalable(signalable);
}

void unixFilePollErrorDelSignalable(UnixFile* file, PbSignalable* signalable) {
    PB_CHECK( file );
    PB_CHECK( signalable );
    file->watch.delErrorSignalable(signalable);
}
