// Lookups for threads that may block, which the function of a process may not. Each makes a query and waits until that
// has ended, the abort signal is asserted, or maxBlockDuration of the stack's DNS options has passed. Without an answer
// by then, or after an error, the result is null or an empty vector; the lookup goes on, and its answer is cached.
//
// A name that fails inDnsIdnaDomainNameOk ends the process.
#pragma once
#include "in/address/in_address.h"
#include "pb/base/value/pb_vector.h"

struct InStack;
struct PbSignal;
struct TrAnchor;

extern "C" {
// The address of inDnsQueryAddressesBestAddress, and all addresses.
New<InAddress> inDnsQueryAddressForDomainName(InStack* stack, PbString* domainName, PbSignal* optionalAbortSignal,
                                              TrAnchor* optionalAnchor);
New<PbVector> inDnsQueryAddressesVectorForDomainName(InStack* stack, PbString* domainName,
                                                     PbSignal* optionalAbortSignal, TrAnchor* optionalAnchor);

// The first name, and all names.
New<PbString> inDnsQueryDomainNameForAddress(InStack* stack, InAddress* address, PbSignal* optionalAbortSignal,
                                             TrAnchor* optionalAnchor);
New<PbVector> inDnsQueryDomainNamesVectorForAddress(InStack* stack, InAddress* address, PbSignal* optionalAbortSignal,
                                                    TrAnchor* optionalAnchor);

// InDnsDataInSrv values, in the order of trying.
New<PbVector> inDnsQuerySrv(InStack* stack, PbString* service, PbSignal* optionalAbortSignal, TrAnchor* optionalAnchor);
}
