// The questions to the system's resolver. Each blocks its thread for as long as the name servers take, and any number
// of threads may ask at once. The result is not empty; after a failure it is null, and the trace tells why.
#pragma once
#include "in/address/in_address.h"
#include "pb/base/value/pb_vector.h"

struct TrStream;

namespace in {
Ref<PbVector> resolveAddresses(PbString* domainName, TrStream* trace);
Ref<PbVector> resolveDomainNames(InAddress* address, TrStream* trace);
Ref<PbVector> resolveSrv(PbString* service, TrStream* trace);
}  // namespace in
