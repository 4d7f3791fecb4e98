// An OpenSSL library context for each low-priority worker. A handshake looks up algorithms some seven hundred times,
// and each time takes a lock of its library context. Workers that share one spend much of their time on those locks.
//
// Any thread may call.
#pragma once
#include <openssl/types.h>
#include <cstdint>

namespace ins {
int64_t workerCount();
int64_t thisWorker();  // -1 on any other thread

// Made at the first call for each worker, and never freed: OpenSSL uses it again when the thread ends. It does not read
// OpenSSL's configuration file. So it is null when that file, or the program, has chosen other providers or another
// kind of random number generator.
OSSL_LIB_CTX* libraryOf(int64_t worker);
}  // namespace ins
