/*
 * Implements the policy as an object with two optional fields. Storing and restoring both rely on
 * eachField, which names each field once, and the accessors are generated at the end.
 */
#include "ins/base/ins_policy.h"
#include "cry/cry.h"
#include "in/name/in_dns_idna.h"
#include "pb/base/store/pb_store_fields.h"

struct InsPolicy : pb::Object<InsPolicy, ins___sort_INS_POLICY> {
    Ref<PbString> sniServerName;
    Ref<CryX509Sans> acceptableSans;

    // The server name is checked by the same function as in its setter, while the alternative
    // names bring their own store and restore functions.
    void eachField(auto with) {
        with("sniServerName", sniServerName, inDnsIdnaDomainNameOk);
        with("acceptableSans", acceptableSans, cryX509SansStore, cryX509SansRestore);
    }
};

PB_DEFINE_TYPE(InsPolicy, insPolicy, ins, INS_POLICY);

New<InsPolicy> insPolicyCreate() { return pb::make<InsPolicy>(); }

New<InsPolicy> insPolicyCreateFrom(InsPolicy* source) {
    PB_CHECK( source );
    return pb::make<InsPolicy>(*source);
}

New<PbStore> insPolicyStore(InsPolicy* pol) {
    PB_CHECK( pol );
    return pb::storeFields(pol);
}

New<InsPolicy> insPolicyRestore(PbStore* store) { return pb::restoreFields<InsPolicy>(store); }

PB_OPTIONAL(insPolicy, pol, SniServerName, sniServerName, idn, inDnsIdnaDomainNameOk( idn ));
PB_OPTIONAL(insPolicy, pol, AcceptableSans, acceptableSans, sans, sans);
