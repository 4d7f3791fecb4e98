#include "ins/base/ins_policy.h"
#include "cry/cry.h"
#include "in/name/in_dns_idna.h"
#include "pb/base/store/pb_store.h"

struct InsPolicy : pb::Object<InsPolicy, ins___sort_INS_POLICY> {
    Ref<PbString> sniServerName;
    Ref<CryX509Sans> acceptableSans;
};

PB_DEFINE_TYPE(InsPolicy, insPolicy, ins, INS_POLICY);

New<InsPolicy> insPolicyCreate() { return pb::make<InsPolicy>(); }

New<InsPolicy> insPolicyCreateFrom(InsPolicy* source) {
    PB_CHECK( source );
    return pb::make<InsPolicy>(*source);
}

New<PbStore> insPolicyStore(InsPolicy* pol) {
    PB_CHECK( pol );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "sniServerName", pol->sniServerName);
    pb::put(&store, "acceptableSans", pol->acceptableSans, cryX509SansStore);
    return store;
}

New<InsPolicy> insPolicyRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InsPolicy> pol = insPolicyCreate();
    pb::take(store, "sniServerName", pol->sniServerName, inDnsIdnaDomainNameOk);
    pb::restore(store, "acceptableSans", pol->acceptableSans, cryX509SansRestore);
    return pol;
}

PB_OPTIONAL(insPolicy, pol, SniServerName, sniServerName, idn, inDnsIdnaDomainNameOk( idn ));
PB_OPTIONAL(insPolicy, pol, AcceptableSans, acceptableSans, sans, sans);
