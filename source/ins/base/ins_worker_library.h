// An OpenSSL library context for each low-priority worker. A handshake takes the locks of its library context some
// seven hundred times, so workers that share one keep waiting for each other's cores.
//
// Any thread may call.
#pragma once
#include <openssl/types.h>
#include <cstdint>

namespace ins {
// Made at the first call for each worker, and never freed: OpenSSL uses it again when the thread ends. It does not read
// OpenSSL's configuration file. So it is null when that file, or the program, has chosen other providers or another
// kind of random number generator.
OSSL_LIB_CTX* libraryOf(int64_t worker);
}  // namespace ins
