#include "in/dns/in_dns_data_mx.h"
#include "in/dns/in_dns_unchecked.h"
#include "in/name/in_dns_idna.h"
#include "pb/object/pb_record.h"

struct InDnsDataMx : pb::Object<InDnsDataMx, in___sort_IN_DNS_DATA_MX> {
    int64_t preference = 0;
    Ref<PbString> exchange;
};

PB_DEFINE_TYPE(InDnsDataMx, inDnsDataMx, in, IN_DNS_DATA_MX);

Ref<InDnsDataMx> in::unchecked::createMx(int64_t preference, PbString* exchange) {
    Ref<InDnsDataMx> mx = pb::make<InDnsDataMx>();
    mx->preference = preference;
    mx->exchange = exchange;
    return mx;
}

New<InDnsDataMx> inDnsDataMxCreate(int64_t preference, PbString* exchange) {
    PB_CHECK( preference>=0 && preference<=65535 );
    PB_CHECK( inDnsIdnaDomainNameOk( exchange ) );
    return in::unchecked::createMx(preference, exchange);
}

New<InDnsDataMx> inDnsDataMxCreateFrom(InDnsDataMx* source) {
    PB_CHECK( source );
    return pb::make<InDnsDataMx>(*source);
}

PB_FIELD(inDnsDataMx, mx, Preference, preference, preference, preference>=0 && preference<=65535);
PB_FIELD(inDnsDataMx, mx, Exchange, exchange, idn, inDnsIdnaDomainNameOk( idn ));
