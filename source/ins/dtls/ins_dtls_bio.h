// The BIO through which OpenSSL reads and writes the datagrams of a pipe, one for each call. A write never fails. A
// read asks for a retry when the pipe is empty, and also after a long run of datagrams, so that a flood can't keep a
// thread inside OpenSSL. The BIO belongs to one connection, and like that to one thread at a time.
//
// Datagrams overtake each other, so data may come in the midst of a later handshake. OpenSSL would fail on it, and the
// BIO drops it.
#pragma once
#include "ins/dtls/ins_dtls_io.h"

struct InUdpAddress;
struct InsStackOptions;
struct TrStream;
struct bio_st;
struct ssl_st;

extern "C" {
// For a connection that lives as long. Never returns null. It writes to the fixed peer, or else to the sender of the
// datagram that it read last. Other null arguments end the process.
bio_st* ins___DtlsBioCreate(InsStackOptions* opt, ssl_st* ssl, InsDtlsIo* io, InUdpAddress* optionalFixedPeer,
                            TrStream* trs);

void ins___DtlsBioStartup();
void ins___DtlsBioShutdown();
}
