// What the three kinds of lookup state have in common, for this module's own use. Any thread may call.
//
// Inside the monitor only the trace's lock is taken.
#pragma once
#include "in/dns/in_dns_options.h"
#include "pb/base/sync/pb_latch.h"
#include "pb/base/value/pb_vector.h"
#include "tr/tr_stream.h"

namespace in {
class DnsLookup {
public:
    // The names under which a trace shows a kind.
    struct TraceNames {
        const char* stream;
        const char* keyProperty;
        const char* resultProperty;
    };

    const Ref<TrStream> trace;
    const Ref<InDnsOptions> options;
    const Ref<PbObj> key;  // a domain name or an address
    pb::Latch end;
    pb::Latch error;  // set before the end

    DnsLookup(const TraceNames& names, InDnsOptions* options, PbObj* key);

    bool hasNoAnswer() const;      // it has failed, and may succeed when it is repeated
    Ref<PbVector> result() const;  // null until it has succeeded
    int64_t resultLength() const;
    New<PbObj> resultAt(int64_t idx) const;

    // How much memory it takes, roughly, with its place in the cache and without its result.
    int64_t bytes() const;

    // The first call of either decides. That DNS has nothing to tell is an answer, too.
    void succeed(PbVector* vector);
    void fail(bool isAnswer = false);

private:
    const char* const resultProperty;
    const Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbVector> resultVector PB_GUARDED_BY(monitor);
    bool isAnswered PB_GUARDED_BY(monitor) = true;
};

// The lookup inside a state of any kind. Another object ends the process.
DnsLookup& lookupIn(PbObj* state);
}  // namespace in
