// What the files of this module share in calling OpenSSL.
#pragma once
#include <openssl/err.h>
#include <openssl/ssl.h>
#include <memory>

struct TrStream;

namespace ins {
template <auto freeFunction> struct Freeing {
    void operator()(auto* owned) const { freeFunction(owned); }
};

using Ssl = std::unique_ptr<SSL, Freeing<SSL_free>>;
using SslCtx = std::unique_ptr<SSL_CTX, Freeing<SSL_CTX_free>>;

// What a call on a connection has returned, and its SSL_ERROR_* code.
struct SslResult {
    int value;
    int error;
};

// Calls a function such as SSL_read. SSL_get_error looks at the thread's error queue, so that is emptied first. The
// BIOs of this module take every write.
template <class Function, class... Args> SslResult call(Function function, SSL* ssl, Args... args) {
    if (ERR_peek_error()) ERR_clear_error();
    int value = function(ssl, args...);
    return {value, SSL_get_error(ssl, value)};
}

// Marks the stream notable and empties the thread's error queue into it. Each line is the prefix and one error.
void traceErrorQueue(TrStream* trs, const char* prefix);

// The same for a failed call, after two lines with its result. The reporter is the function that the lines name.
void traceFailedCall(TrStream* trs, const char* reporter, const char* function, SslResult result);
}  // namespace ins
