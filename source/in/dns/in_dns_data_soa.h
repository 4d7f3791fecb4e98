// The data of an SOA record, which describes a zone. A value: any thread may read it, and a setter copies it first when
// others hold it too. An invalid domain name or a number outside its range ends the process.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(InDnsDataSoa, inDnsDataSoa, in, IN_DNS_DATA_SOA);
New<InDnsDataSoa> inDnsDataSoaCreate(PbString* mname, PbString* rname, int64_t serial, int64_t refresh, int64_t retry,
                                     int64_t expire, int64_t minimum);
New<InDnsDataSoa> inDnsDataSoaCreateFrom(InDnsDataSoa* source);

// The zone's primary name server, and its keeper's mailbox written as a domain name.
New<PbString> inDnsDataSoaMname(InDnsDataSoa* soa);
void inDnsDataSoaSetMname(Ref<InDnsDataSoa>* soa, PbString* idn);
New<PbString> inDnsDataSoaRname(InDnsDataSoa* soa);
void inDnsDataSoaSetRname(Ref<InDnsDataSoa>* soa, PbString* idn);

// A signed 32-bit number: the bytes FF FF FF FF are -1.
int64_t inDnsDataSoaSerial(InDnsDataSoa* soa);
void inDnsDataSoaSetSerial(Ref<InDnsDataSoa>* soa, int64_t serial);

// Seconds, 0..2147483647.
int64_t inDnsDataSoaRefresh(InDnsDataSoa* soa);
void inDnsDataSoaSetRefresh(Ref<InDnsDataSoa>* soa, int64_t refresh);
int64_t inDnsDataSoaRetry(InDnsDataSoa* soa);
void inDnsDataSoaSetRetry(Ref<InDnsDataSoa>* soa, int64_t retry);
int64_t inDnsDataSoaExpire(InDnsDataSoa* soa);
void inDnsDataSoaSetExpire(Ref<InDnsDataSoa>* soa, int64_t expire);
int64_t inDnsDataSoaMinimum(InDnsDataSoa* soa);
void inDnsDataSoaSetMinimum(Ref<InDnsDataSoa>* soa, int64_t minimum);
}
