#include "cry/stack/cry_x509_policy.h"
#include "pb/base/store/pb_store.h"

struct CryX509Policy : pb::Object<CryX509Policy, cry___sort_CRY_X509_POLICY> {
    int64_t flags = 0;
    Ref<PbTime> time;
    Ref<CryX509Sans> acceptableSans;
    Ref<InAddress> lenientAddress;
};

PB_DEFINE_TYPE(CryX509Policy, cryX509Policy, cry, CRY_X509_POLICY);

New<CryX509Policy> cryX509PolicyCreate() { return pb::make<CryX509Policy>(); }

New<CryX509Policy> cryX509PolicyCreateFrom(CryX509Policy* source) {
    PB_CHECK( source );
    return pb::make<CryX509Policy>(*source);
}

New<PbStore> cryX509PolicyStore(CryX509Policy* pol) {
    PB_CHECK( pol );
    Ref<PbStore> store = pbStoreCreate();
    if (pol->flags != 0) pb::put(&store, "flags", pol->flags, cryX509PolicyFlagsToString);
    pb::put(&store, "time", pol->time, pbTimeToString);
    pb::put(&store, "acceptableSans", pol->acceptableSans, cryX509SansStore);
    pb::put(&store, "lenientSubjectChecksIpAddress", pol->lenientAddress, inAddressToString);
    return store;
}

New<CryX509Policy> cryX509PolicyRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CryX509Policy> pol = cryX509PolicyCreate();
    pb::restore(store, "flags", pol->flags, cryX509PolicyFlagsFromString);
    pb::restore(store, "time", pol->time, pbTimeTryCreateFromString);
    pb::restore(store, "acceptableSans", pol->acceptableSans, cryX509SansRestore);
    pb::restore(store, "lenientSubjectChecksIpAddress", pol->lenientAddress, inAddressTryCreateFromString);
    return pol;
}

PB_GET(cryX509Policy, pol, Flags, flags);

void cryX509PolicySetFlags(Ref<CryX509Policy>* pol, int64_t flags) {
    PB_EDIT( pol ).flags = cryX509PolicyFlagsNormalize(flags);
}

PB_OPTIONAL(cryX509Policy, pol, Time, time, time, time);
PB_OPTIONAL(cryX509Policy, pol, AcceptableSans, acceptableSans, sans, sans);
PB_OPTIONAL(cryX509Policy, pol, LenientSubjectChecksIpAddress, lenientAddress, address, address);
