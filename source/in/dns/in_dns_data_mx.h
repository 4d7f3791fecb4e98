// The data of an MX record: a host that takes mail, and its rank. A value: any thread may read it, and a setter copies
// it first when others hold it too. A preference outside 0..65535 or an invalid domain name ends the process.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(InDnsDataMx, inDnsDataMx, in, IN_DNS_DATA_MX);
New<InDnsDataMx> inDnsDataMxCreate(int64_t preference, PbString* exchange);
New<InDnsDataMx> inDnsDataMxCreateFrom(InDnsDataMx* source);

int64_t inDnsDataMxPreference(InDnsDataMx* mx);
void inDnsDataMxSetPreference(Ref<InDnsDataMx>* mx, int64_t preference);
New<PbString> inDnsDataMxExchange(InDnsDataMx* mx);
void inDnsDataMxSetExchange(Ref<InDnsDataMx>* mx, PbString* idn);
}
