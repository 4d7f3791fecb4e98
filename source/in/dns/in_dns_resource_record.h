// A record of a DNS message: owner name, type, class, time to live, and the data if its type is one that is understood.
// A value: any thread may read it, and a setter copies it first when others hold it too.
//
// An invalid domain name, a type or class outside 0..65535, a time outside 0..2147483647 seconds and an address of the
// wrong version end the process.
#pragma once
#include "in/address/in_address.h"
#include "in/dns/in_dns_data_in_srv.h"
#include "in/dns/in_dns_data_mx.h"
#include "in/dns/in_dns_data_soa.h"
#include "in/dns/in_dns_data_txt.h"
#include "in/dns/in_dns_record_type.h"

extern "C" {
PB_TYPE(InDnsResourceRecord, inDnsResourceRecord, in, IN_DNS_RESOURCE_RECORD);
New<InDnsResourceRecord> inDnsResourceRecordCreateFrom(InDnsResourceRecord* source);

// A record without data.
New<InDnsResourceRecord> in___DnsResourceRecordCreate(PbString* optionalIdn, int64_t type, int64_t cls, int64_t ttl);

// A record of the data's type. Where no class is given, it is IN.
New<InDnsResourceRecord> inDnsResourceRecordCreateCname(PbString* optionalIdn, int64_t cls, int64_t ttl,
                                                        PbString* cname);
New<InDnsResourceRecord> inDnsResourceRecordCreateMx(PbString* optionalIdn, int64_t cls, int64_t ttl, InDnsDataMx* mx);
New<InDnsResourceRecord> inDnsResourceRecordCreateNs(PbString* optionalIdn, int64_t cls, int64_t ttl, PbString* ns);
New<InDnsResourceRecord> inDnsResourceRecordCreatePtr(PbString* optionalIdn, int64_t cls, int64_t ttl, PbString* ptr);
New<InDnsResourceRecord> inDnsResourceRecordCreateSoa(PbString* optionalIdn, int64_t cls, int64_t ttl,
                                                      InDnsDataSoa* soa);
New<InDnsResourceRecord> inDnsResourceRecordCreateTxt(PbString* optionalIdn, int64_t cls, int64_t ttl,
                                                      InDnsDataTxt* txt);
New<InDnsResourceRecord> inDnsResourceRecordCreateInA(PbString* optionalIdn, int64_t ttl, InAddress* ina);
New<InDnsResourceRecord> inDnsResourceRecordCreateInAaaa(PbString* optionalIdn, int64_t ttl, InAddress* ina);
New<InDnsResourceRecord> inDnsResourceRecordCreateInSrv(PbString* optionalIdn, int64_t ttl, InDnsDataInSrv* srv);

New<PbString> inDnsResourceRecordName(InDnsResourceRecord* rr);  // null for the root
int inDnsResourceRecordHasName(InDnsResourceRecord* rr);
void inDnsResourceRecordSetName(Ref<InDnsResourceRecord>* rr, PbString* idn);
void inDnsResourceRecordDelName(Ref<InDnsResourceRecord>* rr);

int64_t inDnsResourceRecordType(InDnsResourceRecord* rr);
int64_t inDnsResourceRecordClass(InDnsResourceRecord* rr);
int64_t inDnsResourceRecordTtl(InDnsResourceRecord* rr);
void inDnsResourceRecordSetTtl(Ref<InDnsResourceRecord>* rr, int64_t ttl);

// Null when the record has other data, or none.
New<PbString> inDnsResourceRecordCname(InDnsResourceRecord* rr);
New<InDnsDataMx> inDnsResourceRecordMx(InDnsResourceRecord* rr);
New<PbString> inDnsResourceRecordNs(InDnsResourceRecord* rr);
New<PbString> inDnsResourceRecordPtr(InDnsResourceRecord* rr);
New<InDnsDataSoa> inDnsResourceRecordSoa(InDnsResourceRecord* rr);
New<InDnsDataTxt> inDnsResourceRecordTxt(InDnsResourceRecord* rr);
New<InAddress> inDnsResourceRecordInA(InDnsResourceRecord* rr);
New<InAddress> inDnsResourceRecordInAaaa(InDnsResourceRecord* rr);
New<InDnsDataInSrv> inDnsResourceRecordInSrv(InDnsResourceRecord* rr);

// These replace type, class and data.
void inDnsResourceRecordSetCname(Ref<InDnsResourceRecord>* rr, int64_t cls, PbString* cname);
void inDnsResourceRecordSetMx(Ref<InDnsResourceRecord>* rr, int64_t cls, InDnsDataMx* mx);
void inDnsResourceRecordSetNs(Ref<InDnsResourceRecord>* rr, int64_t cls, PbString* ns);
void inDnsResourceRecordSetPtr(Ref<InDnsResourceRecord>* rr, int64_t cls, PbString* ptr);
void inDnsResourceRecordSetSoa(Ref<InDnsResourceRecord>* rr, int64_t cls, InDnsDataSoa* soa);
void inDnsResourceRecordSetTxt(Ref<InDnsResourceRecord>* rr, int64_t cls, InDnsDataTxt* txt);
void inDnsResourceRecordSetInA(Ref<InDnsResourceRecord>* rr, InAddress* ina);
void inDnsResourceRecordSetInAaaa(Ref<InDnsResourceRecord>* rr, InAddress* ina);
void inDnsResourceRecordSetInSrv(Ref<InDnsResourceRecord>* rr, InDnsDataInSrv* srv);
}
