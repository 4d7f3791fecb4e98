// Owns the descriptor of a socket, moves bytes without blocking, and tells when it is worth trying again. Any thread
// may call.
#pragma once
#include "pb/object/pb_object.h"

struct PbAlertable;
struct PbSignalable;
struct mmsghdr;

constexpr int UNIX_FILE_DESCRIPTOR_INVALID = -1;

constexpr bool UNIX_FILE_DESCRIPTOR_OK(int descriptor) { return descriptor >= 0; }

enum : int64_t {  // what a file is for; callers always add 3
    UNIX_FILE_FLAG_ACCEPT = 0x4,
    UNIX_FILE_FLAG_RECV = 0x20,
    UNIX_FILE_FLAG_RECVFROM = 0x40,
    UNIX_FILE_FLAG_SEND = 0x80,
    UNIX_FILE_FLAG_SENDTO = 0x100,
};

extern "C" {
PB_TYPE(UnixFile, unixFile, unix, UNIX_FILE);
New<UnixFile> unixFileCreate(int descriptor, int64_t flags);  // closes the descriptor with the last reference
int unixFileDescriptor(UnixFile* file);

// True with what was done. False with an errno value, where EAGAIN means "not now". Out arguments may be null, but not
// the descriptor.
int unixFileSend(UnixFile* file, const void* bytes, int64_t byteCount, int64_t* sent, int64_t* error);
int unixFileRecv(UnixFile* file, void* bytes, int64_t maxByteCount, int64_t* received, int64_t* error);  // 0: closed
int unixFileAccept(UnixFile* file, int* descriptor, int64_t* error);  // the new descriptor is the caller's

// One whole datagram; longer ones are dropped. The length of an address goes in as that of its buffer.
int unixFileSendto(UnixFile* file, const void* bytes, int64_t byteCount, int64_t* sent, const void* address,
                   int64_t addressLength, int64_t* error);
int unixFileRecvfrom(UnixFile* file, void* bytes, int64_t maxByteCount, int64_t* received, void* address,
                     int64_t* addressLength, int64_t* error);

// Sends datagrams in order, and stores how many have left. That is fewer than count if the system refused one, and the
// result is false only if it refused the first.
int unixFileSendmmsg(UnixFile* file, mmsghdr* datagrams, int64_t count, int64_t* sent, int64_t* error);

// How it is now. What is added is acted on at once if it is so already, else once when it becomes so.
int unixFilePollWrite(UnixFile* file);
int unixFilePollError(UnixFile* file);
void unixFilePollReadAddAlertable(UnixFile* file, PbAlertable* alertable);
void unixFilePollReadDelAlertable(UnixFile* file, PbAlertable* alertable);
void unixFilePollWriteAddAlertable(UnixFile* file, PbAlertable* alertable);
void unixFilePollWriteDelAlertable(UnixFile* file, PbAlertable* alertable);
void unixFilePollErrorAddSignalable(UnixFile* file, PbSignalable* signalable);
void unixFilePollErrorDelSignalable(UnixFile* file, PbSignalable* signalable);
}
