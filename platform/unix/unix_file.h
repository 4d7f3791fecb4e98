// A non-blocking socket. Its owner sends or receives until a call fails with EAGAIN, then registers an alertable and
// tries again when that is alerted.
//
// Several threads may use one file at the same time. Errors of the socket are returned to the caller, and no call
// raises SIGPIPE. A null file, a negative descriptor and a negative byte count end the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbAlertable;
struct PbSignalable;
struct mmsghdr;

constexpr int UNIX_FILE_DESCRIPTOR_INVALID = -1;

constexpr bool UNIX_FILE_DESCRIPTOR_OK(int descriptor) { return descriptor >= 0; }

// What a file is used for. Other bits are ignored.
enum : int64_t {
    UNIX_FILE_FLAG_ACCEPT = 0x4,  // needed for unixFileAccept
    UNIX_FILE_FLAG_RECV = 0x20,
    UNIX_FILE_FLAG_RECVFROM = 0x40,  // asks for buffers of 4 MiB, but for one that the owner has shrunk
    UNIX_FILE_FLAG_SEND = 0x80,      // needed to be woken for writing
    UNIX_FILE_FLAG_SENDTO = 0x100,
};

// After so many unwanted datagrams or connections in a row a call returns with nothing, so that a flood can't hold its
// caller. The socket still counts as readable then, and a caller who waits is woken at once.
constexpr int UNIX_FILE_MAX_DROPPED_IN_ROW = 64;

extern "C" {
PB_TYPE(UnixFile, unixFile, unix, UNIX_FILE);

// Takes over the descriptor, makes it non-blocking, and closes it when the file is freed. Never returns null.
New<UnixFile> unixFileCreate(int descriptor, int64_t flags);
int unixFileDescriptor(UnixFile* file);

// On success these return true and store the number of bytes moved, which may be fewer than were asked for. Receiving 0
// bytes, when more were asked for, means that the peer has finished sending. On failure they return false and store a
// count of 0 and an errno value; EAGAIN means "try again later". sent, received and error may be null, here and below.
int unixFileSend(UnixFile* file, const void* bytes, int64_t byteCount, int64_t* sent, int64_t* error);
int unixFileRecv(UnixFile* file, void* bytes, int64_t maxByteCount, int64_t* received, int64_t* error);

// Stores the descriptor of the next connection, which the caller must close, or UNIX_FILE_DESCRIPTOR_INVALID on
// failure. If the process has run out of descriptors, the connection is closed (EMFILE, ENFILE) or has to wait
// (EAGAIN). A file without UNIX_FILE_FLAG_ACCEPT ends the process.
int unixFileAccept(UnixFile* file, int* descriptor, int64_t* error);

// These move one whole datagram, and report as those above do. A datagram longer than maxByteCount is dropped. The
// address is a sockaddr. For receiving, *addressLength goes in as the size of its buffer and comes out as its length;
// both may be null.
int unixFileSendto(UnixFile* file, const void* bytes, int64_t byteCount, int64_t* sent, const void* address,
                   int64_t addressLength, int64_t* error);
int unixFileRecvfrom(UnixFile* file, void* bytes, int64_t maxByteCount, int64_t* received, void* address,
                     int64_t* addressLength, int64_t* error);

// Sends datagrams in order, and stores how many were sent. That is fewer than count if the system refused one, and the
// result is false only if it refused the first. A count below 1 ends the process.
int unixFileSendmmsg(UnixFile* file, mmsghdr* datagrams, int64_t count, int64_t* sent, int64_t* error);

// Takes up to count datagrams with one system call, and stores how many. One that is longer than its buffer is cut. A
// count below 1 ends the process.
int unixFileRecvmmsg(UnixFile* file, mmsghdr* datagrams, int64_t count, int64_t* received, int64_t* error);

// Whether sending would succeed or fail at once, and whether the socket has an error. Neither waits.
int unixFilePollWrite(UnixFile* file);
int unixFilePollError(UnixFile* file);

// Add asks for one wake-up, when data, the end of the stream, a new connection or an error is waiting. If one is there
// already, the wake-up comes at once, so none is lost between EAGAIN and Add. It may also come when there is nothing to
// read. The alertable acts on the thread that watches the socket or inside a call on this file, so keep its action
// short: usually it schedules a process. Del cancels the wake-up.
void unixFilePollReadAddAlertable(UnixFile* file, PbAlertable* alertable);
void unixFilePollReadDelAlertable(UnixFile* file, PbAlertable* alertable);

// The same for room to send, after unixFileSend has failed with EAGAIN. Sending datagrams takes no part in this.
void unixFilePollWriteAddAlertable(UnixFile* file, PbAlertable* alertable);
void unixFilePollWriteDelAlertable(UnixFile* file, PbAlertable* alertable);

// One wake-up when the socket has an error, at once if it has one already.
void unixFilePollErrorAddSignalable(UnixFile* file, PbSignalable* signalable);
void unixFilePollErrorDelSignalable(UnixFile* file, PbSignalable* signalable);
}
