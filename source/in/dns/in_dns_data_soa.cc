#include "in/dns/in_dns_data_soa.h"
#include "in/dns/in_dns_unchecked.h"
#include "in/name/in_dns_idna.h"
#include "pb/object/pb_record.h"

struct InDnsDataSoa : pb::Object<InDnsDataSoa, in___sort_IN_DNS_DATA_SOA> {
    Ref<PbString> mname;
    Ref<PbString> rname;
    int64_t serial = 0;
    int64_t refresh = 0;
    int64_t retry = 0;
    int64_t expire = 0;
    int64_t minimum = 0;
};

PB_DEFINE_TYPE(InDnsDataSoa, inDnsDataSoa, in, IN_DNS_DATA_SOA);

Ref<InDnsDataSoa> in::unchecked::createSoa(PbString* mname, PbString* rname) {
    Ref<InDnsDataSoa> soa = pb::make<InDnsDataSoa>();
    soa->mname = mname;
    soa->rname = rname;
    return soa;
}

New<InDnsDataSoa> inDnsDataSoaCreate(PbString* mname, PbString* rname, int64_t serial, int64_t refresh, int64_t retry,
                                     int64_t expire, int64_t minimum) {
    PB_CHECK( inDnsIdnaDomainNameOk( mname ) );
    PB_CHECK( inDnsIdnaDomainNameOk( rname ) );
    Ref<InDnsDataSoa> soa = in::unchecked::createSoa(mname, rname);
    inDnsDataSoaSetSerial(&soa, serial);
    inDnsDataSoaSetRefresh(&soa, refresh);
    inDnsDataSoaSetRetry(&soa, retry);
    inDnsDataSoaSetExpire(&soa, expire);
    inDnsDataSoaSetMinimum(&soa, minimum);
    return soa;
}

New<InDnsDataSoa> inDnsDataSoaCreateFrom(InDnsDataSoa* source) {
    PB_CHECK( source );
    return pb::make<InDnsDataSoa>(*source);
}

PB_FIELD(inDnsDataSoa, soa, Mname, mname, idn, inDnsIdnaDomainNameOk( idn ));
PB_FIELD(inDnsDataSoa, soa, Rname, rname, idn, inDnsIdnaDomainNameOk( idn ));
PB_FIELD(inDnsDataSoa, soa, Refresh, refresh, refresh, refresh>=0 && refresh<=0x7FFFFFFF);
PB_FIELD(inDnsDataSoa, soa, Retry, retry, retry, retry>=0 && retry<=0x7FFFFFFF);
PB_FIELD(inDnsDataSoa, soa, Expire, expire, expire, expire>=0 && expire<=0x7FFFFFFF);
PB_FIELD(inDnsDataSoa, soa, Minimum, minimum, minimum, minimum>=0 && minimum<=0x7FFFFFFF);
PB_GET(inDnsDataSoa, soa, Serial, serial);

void inDnsDataSoaSetSerial(Ref<InDnsDataSoa>* soa, int64_t serial) {
    PB_CHECK_AS("serial>=(PB_INT_FROM(-2147483647)-PB_INT_FROM(1)) && serial<=(PB_INT_FROM(2147483647))", serial >= INT32_MIN && serial <= INT32_MAX);
    PB_EDIT( soa ).serial = serial;
}
