/*
 * Writes OpenSSL failures to a trace stream, the call's own result first and then the queued
 * errors one by one.
 */
#include "ins/base/ins_openssl.h"
#include "cry/cry.h"
#include "tr/tr.h"

namespace ins {
static New<PbString> nextError() {
    unsigned long code = ERR_get_error();
    return code ? cry___OpensslErrorString(code) : nullptr;
}

void traceErrorQueue(TrStream* trs, const char* prefix) {
    trStreamSetNotable(trs);
    // Emptying the queue first spares the loop from making texts that nobody would receive.
    if (!trSystemAcceptsMessages()) ERR_clear_error();
    while (Ref<PbString> error = nextError()) tr::fail(trs, "%lc%s", prefix, error);
}

void traceFailedCall(TrStream* trs, const char* reporter, const char* function, SslResult result) {
    tr::fail(trs, "[%lc()] %lc(): %i", reporter, function, result.value);
    tr::fail(trs, "[%lc()] SSL_get_error(): %i", reporter, result.error);
    traceErrorQueue(trs, ('[' + std::string(reporter) + "()] error: ").c_str());
}
}  // namespace ins
