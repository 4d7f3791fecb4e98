// The data of an SRV record (RFC 2782): a host and port at which a service is offered. A value: any thread may read it,
// and a setter copies it first when others hold it too. A number outside 0..65535 ends the process, and so does a
// target that is not a valid domain name.
//
// It prints as "10 5 5060 sip.example.com". Values are ordered by priority, the higher number first, then by weight,
// target and port. That is not the order of trying, which inDnsDataInSrvVectorOrder gives.
#pragma once
#include "pb/base/value/pb_vector.h"

extern "C" {
PB_TYPE(InDnsDataInSrv, inDnsDataInSrv, in, IN_DNS_DATA_IN_SRV);
New<InDnsDataInSrv> inDnsDataInSrvCreate(int64_t priority, int64_t weight, int64_t port, PbString* optionalTarget);
New<InDnsDataInSrv> inDnsDataInSrvCreateFrom(InDnsDataInSrv* source);

int64_t inDnsDataInSrvPriority(InDnsDataInSrv* srv);
void inDnsDataInSrvSetPriority(Ref<InDnsDataInSrv>* srv, int64_t priority);
int64_t inDnsDataInSrvWeight(InDnsDataInSrv* srv);
void inDnsDataInSrvSetWeight(Ref<InDnsDataInSrv>* srv, int64_t weight);
int64_t inDnsDataInSrvPort(InDnsDataInSrv* srv);  // may be 0, which is no valid TCP or UDP port
void inDnsDataInSrvSetPort(Ref<InDnsDataInSrv>* srv, int64_t port);

// Null when the record names the root, which says that the service is not offered.
New<PbString> inDnsDataInSrvTarget(InDnsDataInSrv* srv);
int inDnsDataInSrvHasTarget(InDnsDataInSrv* srv);
void inDnsDataInSrvSetTarget(Ref<InDnsDataInSrv>* srv, PbString* idn);
void inDnsDataInSrvDelTarget(Ref<InDnsDataInSrv>* srv);

// The same values in the order in which they are to be tried: by rising priority number, and within one priority drawn
// at random by weight, those of weight 0 last. An element of another sort ends the process.
New<PbVector> inDnsDataInSrvVectorOrder(PbVector* vec);
}
