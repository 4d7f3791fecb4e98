/*
 * Keeps a DNS record as an owner name, a type, a class, a time to live and one data object whose
 * sort depends on the type. The typed setters check their argument and go through setData, which
 * writes type, class and data together. The typed getters go through dataIf, which gives the data
 * out only if the type number fits. The typed creators make a record without data and let the
 * matching setter fill it, so creating and setting share the same checks.
 */
#include "in/dns/in_dns_resource_record.h"
#include "in/dns/in_dns_unchecked.h"
#include "in/name/in_dns_idna.h"
#include "pb/object/pb_record.h"

struct InDnsResourceRecord : pb::Object<InDnsResourceRecord, in___sort_IN_DNS_RESOURCE_RECORD> {
    Ref<PbString> name;
    // Tells which sort of object data holds. dataIf goes by this number alone, so the two must
    // change together.
    int64_t recordType = 0;
    int64_t recordClass = 0;
    int64_t ttl = 0;
    Ref<PbObj> data;  // null, or of the sort that belongs to the type
};

PB_DEFINE_TYPE(InDnsResourceRecord, inDnsResourceRecord, in, IN_DNS_RESOURCE_RECORD);

// The time to live is not tested either; the caller must already have brought it into
// 0..2147483647.
Ref<InDnsResourceRecord> in::unchecked::createRecord(PbString* optionalName, int64_t type, int64_t cls, int64_t ttl,
                                                     PbObj* data) {
    Ref<InDnsResourceRecord> rr = pb::make<InDnsResourceRecord>();
    rr->name = optionalName;
    rr->recordType = type;
    rr->recordClass = cls;
    rr->ttl = ttl;
    rr->data = data;
    return rr;
}

New<InDnsResourceRecord> in___DnsResourceRecordCreate(PbString* optionalIdn, int64_t type, int64_t cls, int64_t ttl) {
    PB_CHECK( !optionalIdn || inDnsIdnaDomainNameOk( optionalIdn ) );
    PB_CHECK( IN_DNS_RECORD_TYPE_OK( type ) );
    PB_CHECK( IN_DNS_RECORD_CLASS_OK( cls ) );
    // The time goes in as 0 and the setter puts in the real one, which keeps its range check in
    // one place. Data stays null even for a known type, so inDnsResourceRecordInA returns null for
    // a type 1 record made here.
    Ref<InDnsResourceRecord> rr = in::unchecked::createRecord(optionalIdn, type, cls, 0, nullptr);
    inDnsResourceRecordSetTtl(&rr, ttl);
    return rr;
}

New<InDnsResourceRecord> inDnsResourceRecordCreateFrom(InDnsResourceRecord* source) {
    PB_CHECK( source );
    // Both records then refer to the same name and data objects. Setting a field of one swaps its
    // reference and leaves the other record as it was.
    return pb::make<InDnsResourceRecord>(*source);
}

PB_OPTIONAL(inDnsResourceRecord, rr, Name, name, idn, inDnsIdnaDomainNameOk( idn ));
// Type and class have no setter of their own: changing the type alone would leave data of another
// sort behind.
PB_GET(inDnsResourceRecord, rr, Type, recordType);
PB_GET(inDnsResourceRecord, rr, Class, recordClass);
PB_GET(inDnsResourceRecord, rr, Ttl, ttl);

void inDnsResourceRecordSetTtl(Ref<InDnsResourceRecord>* rr, int64_t ttl) {
    PB_CHECK( ttl >= 0 );
    PB_CHECK( ttl <= 0x7FFFFFFF );
    PB_EDIT( rr ).ttl = ttl;
}

template <class T> static Ref<T> dataIf(InDnsResourceRecord* rr, int64_t type) {
    PB_CHECK( rr );
    // The sort of the object does not settle the type: CNAME, NS and PTR all hold a PbString, and
    // A and AAAA both an InAddress. Asked for a CNAME (5), a record of type NS (2) gives null
    // although its data is a string too. The class is not looked at.
    return rr->recordType == type ? pb::from<T>(rr->data) : nullptr;
}

New<PbString> inDnsResourceRecordCname(InDnsResourceRecord* rr) {
    return dataIf<PbString>(rr, IN_DNS_RECORD_TYPE_CNAME);
}

New<InDnsDataMx> inDnsResourceRecordMx(InDnsResourceRecord* rr) {
    return dataIf<InDnsDataMx>(rr, IN_DNS_RECORD_TYPE_MX);
}

New<PbString> inDnsResourceRecordNs(InDnsResourceRecord* rr) { return dataIf<PbString>(rr, IN_DNS_RECORD_TYPE_NS); }

New<PbString> inDnsResourceRecordPtr(InDnsResourceRecord* rr) { return dataIf<PbString>(rr, IN_DNS_RECORD_TYPE_PTR); }

New<InDnsDataSoa> inDnsResourceRecordSoa(InDnsResourceRecord* rr) {
    return dataIf<InDnsDataSoa>(rr, IN_DNS_RECORD_TYPE_SOA);
}

New<InDnsDataTxt> inDnsResourceRecordTxt(InDnsResourceRecord* rr) {
    return dataIf<InDnsDataTxt>(rr, IN_DNS_RECORD_TYPE_TXT);
}

New<InAddress> inDnsResourceRecordInA(InDnsResourceRecord* rr) { return dataIf<InAddress>(rr, IN_DNS_RECORD_TYPE_A); }

New<InAddress> inDnsResourceRecordInAaaa(InDnsResourceRecord* rr) {
    return dataIf<InAddress>(rr, IN_DNS_RECORD_TYPE_AAAA);
}

New<InDnsDataInSrv> inDnsResourceRecordInSrv(InDnsResourceRecord* rr) {
    return dataIf<InDnsDataInSrv>(rr, IN_DNS_RECORD_TYPE_SRV);
}

// The caller's check and this one come before PB_EDIT, so the record is unchanged when one fails.
// Name and time to live stay: setting an MX on an A record turns type 1 into 15 and replaces the
// address.
static void setData(Ref<InDnsResourceRecord>* rr, int64_t type, int64_t cls, PbObj* data) {
    PB_CHECK( IN_DNS_RECORD_CLASS_OK( cls ) );
    InDnsResourceRecord& record = PB_EDIT( rr );
    record.recordType = type;
    record.recordClass = cls;
    record.data = data;
}

void inDnsResourceRecordSetCname(Ref<InDnsResourceRecord>* rr, int64_t cls, PbString* cname) {
    PB_CHECK( inDnsIdnaDomainNameOk( cname ) );
    setData(rr, IN_DNS_RECORD_TYPE_CNAME, cls, pbStringObj(cname));
}

void inDnsResourceRecordSetMx(Ref<InDnsResourceRecord>* rr, int64_t cls, InDnsDataMx* mx) {
    PB_CHECK( mx );
    setData(rr, IN_DNS_RECORD_TYPE_MX, cls, inDnsDataMxObj(mx));
}

void inDnsResourceRecordSetNs(Ref<InDnsResourceRecord>* rr, int64_t cls, PbString* ns) {
    PB_CHECK( inDnsIdnaDomainNameOk( ns ) );
    setData(rr, IN_DNS_RECORD_TYPE_NS, cls, pbStringObj(ns));
}

void inDnsResourceRecordSetPtr(Ref<InDnsResourceRecord>* rr, int64_t cls, PbString* ptr) {
    PB_CHECK( inDnsIdnaDomainNameOk( ptr ) );
    setData(rr, IN_DNS_RECORD_TYPE_PTR, cls, pbStringObj(ptr));
}

void inDnsResourceRecordSetSoa(Ref<InDnsResourceRecord>* rr, int64_t cls, InDnsDataSoa* soa) {
    PB_CHECK( soa );
    setData(rr, IN_DNS_RECORD_TYPE_SOA, cls, inDnsDataSoaObj(soa));
}

void inDnsResourceRecordSetTxt(Ref<InDnsResourceRecord>* rr, int64_t cls, InDnsDataTxt* txt) {
    PB_CHECK( txt );
    setData(rr, IN_DNS_RECORD_TYPE_TXT, cls, inDnsDataTxtObj(txt));
}

void inDnsResourceRecordSetInA(Ref<InDnsResourceRecord>* rr, InAddress* ina) {
    // Keeps an IPv6 address out of a type 1 record; the getter could not tell, as both versions
    // are an InAddress.
    PB_CHECK( inAddressIsV4( ina ) );
    setData(rr, IN_DNS_RECORD_TYPE_A, IN_DNS_RECORD_CLASS_IN, inAddressObj(ina));
}

void inDnsResourceRecordSetInAaaa(Ref<InDnsResourceRecord>* rr, InAddress* ina) {
    PB_CHECK( inAddressIsV6( ina ) );
    setData(rr, IN_DNS_RECORD_TYPE_AAAA, IN_DNS_RECORD_CLASS_IN, inAddressObj(ina));
}

void inDnsResourceRecordSetInSrv(Ref<InDnsResourceRecord>* rr, InDnsDataInSrv* srv) {
    PB_CHECK( srv );
    setData(rr, IN_DNS_RECORD_TYPE_SRV, IN_DNS_RECORD_CLASS_IN, inDnsDataInSrvObj(srv));
}

// The setter gives the record its type and class.
template <class... Args>
static Ref<InDnsResourceRecord> createWith(PbString* optionalIdn, int64_t ttl,
                                           void (*set)(Ref<InDnsResourceRecord>*, Args...), Args... args) {
    // Type 0 and class 0 pass the range checks and only fill the gap until set runs. Name and time
    // are tested here, class and data in set.
    Ref<InDnsResourceRecord> rr = in___DnsResourceRecordCreate(optionalIdn, 0, 0, ttl);
    set(&rr, args...);
    return rr;
}

New<InDnsResourceRecord> inDnsResourceRecordCreateCname(PbString* optionalIdn, int64_t cls, int64_t ttl,
                                                        PbString* cname) {
    // Args is deduced from the setter's parameters and again from the values passed, and the two
    // must agree exactly. An int for cls or a bare nullptr for cname would not compile.
    return createWith(optionalIdn, ttl, inDnsResourceRecordSetCname, cls, cname);
}

New<InDnsResourceRecord> inDnsResourceRecordCreateMx(PbString* optionalIdn, int64_t cls, int64_t ttl, InDnsDataMx* mx) {
    return createWith(optionalIdn, ttl, inDnsResourceRecordSetMx, cls, mx);
}

New<InDnsResourceRecord> inDnsResourceRecordCreateNs(PbString* optionalIdn, int64_t cls, int64_t ttl, PbString* ns) {
    return createWith(optionalIdn, ttl, inDnsResourceRecordSetNs, cls, ns);
}

New<InDnsResourceRecord> inDnsResourceRecordCreatePtr(PbString* optionalIdn, int64_t cls, int64_t ttl, PbString* ptr) {
    return createWith(optionalIdn, ttl, inDnsResourceRecordSetPtr, cls, ptr);
}

New<InDnsResourceRecord> inDnsResourceRecordCreateSoa(PbString* optionalIdn, int64_t cls, int64_t ttl,
                                                      InDnsDataSoa* soa) {
    return createWith(optionalIdn, ttl, inDnsResourceRecordSetSoa, cls, soa);
}

New<InDnsResourceRecord> inDnsResourceRecordCreateTxt(PbString* optionalIdn, int64_t cls, int64_t ttl,
                                                      InDnsDataTxt* txt) {
    return createWith(optionalIdn, ttl, inDnsResourceRecordSetTxt, cls, txt);
}

New<InDnsResourceRecord> inDnsResourceRecordCreateInA(PbString* optionalIdn, int64_t ttl, InAddress* ina) {
    // No class is passed on, as the setter fixes it: the record ends up with type 1 and class 1.
    return createWith(optionalIdn, ttl, inDnsResourceRecordSetInA, ina);
}

New<InDnsResourceRecord> inDnsResourceRecordCreateInAaaa(PbString* optionalIdn, int64_t ttl, InAddress* ina) {
    return createWith(optionalIdn, ttl, inDnsResourceRecordSetInAaaa, ina);
}

New<InDnsResourceRecord> inDnsResourceRecordCreateInSrv(PbString* optionalIdn, int64_t ttl, InDnsDataInSrv* srv) {
    return createWith(optionalIdn, ttl, inDnsResourceRecordSetInSrv, srv);
}
