// The questions to the system's resolver. Each blocks its thread for as long as the name servers take, and any number
// of threads may ask at once. Meanwhile it calls mayWait ten times a second, and gives up when that is false. The C
// library may go on for a while then, on a thread of its own.
//
// An empty result is an answer: there is no such name, or it has no such data. Without an answer the result is null. In
// both cases the trace tells why.
#pragma once
#include <functional>
#include "in/address/in_address.h"
#include "pb/base/value/pb_vector.h"

struct TrStream;

namespace in {
void startResolver();
void stopResolver();  // when nobody asks any more

using MayWait = std::function<bool()>;

Ref<PbVector> resolveAddresses(PbString* domainName, TrStream* trace, const MayWait& mayWait);
Ref<PbVector> resolveDomainNames(InAddress* address, TrStream* trace, const MayWait& mayWait);
Ref<PbVector> resolveSrv(PbString* service, TrStream* trace, const MayWait& mayWait);
}  // namespace in
