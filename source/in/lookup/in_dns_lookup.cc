#include "in/lookup/in_dns_lookup.h"
#include "pb/base/text/pb_string.h"

namespace in {
DnsLookup::DnsLookup(const TraceNames& names, InDnsOptions* options, PbObj* key)
    : trace(tr::stream(names.stream)), options(options), key(key), resultProperty(names.resultProperty) {
    tr::set(trace, names.keyProperty, key);
}

bool DnsLookup::hasNoAnswer() const {
    pb::Guard guard(monitor);
    return !isAnswered;
}

Ref<PbVector> DnsLookup::result() const {
    pb::Guard guard(monitor);
    return resultVector;
}

int64_t DnsLookup::resultLength() const {
    pb::Guard guard(monitor);
    return resultVector ? pbVectorLength(resultVector) : 0;
}

New<PbObj> DnsLookup::resultAt(int64_t idx) const { return pbVectorObjAt(result(), idx); }

int64_t DnsLookup::bytes() const {
    constexpr int64_t bytesWithoutKey = 2048;
    if (pbObjSort(key) != pbStringSort()) return bytesWithoutKey;
    return bytesWithoutKey + std::ssize(std::as_bytes(pb::chars(pbStringFrom(key))));
}

void DnsLookup::succeed(PbVector* vector) {
    Ref<PbStore> texts = pb::storeEach(vector, pbObjToString);
    pb::Guard guard(monitor);
    if (end.isSet()) return;
    resultVector = vector;
    tr::set(trace, resultProperty, texts);
    tr::set(trace, "inDnsError", false);
    end.set();
}

void DnsLookup::fail(bool isAnswer) {
    pb::Guard guard(monitor);
    if (end.isSet()) return;
    isAnswered = isAnswer;
    trStreamSetNotable(trace);
    tr::set(trace, "inDnsError", true);
    error.set();
    end.set();
}
}  // namespace in
