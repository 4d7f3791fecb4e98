#include "cry/field/cry_x509_basic_constraints.h"
#include "cry/base/cry_openssl.h"

struct CryX509BasicConstraints : pb::Object<CryX509BasicConstraints, cry___sort_CRY_X509_BASIC_CONSTRAINTS> {
    bool isCa = false;
    int64_t pathlen = -1;
};

PB_DEFINE_TYPE(CryX509BasicConstraints, cryX509BasicConstraints, cry, CRY_X509_BASIC_CONSTRAINTS);

New<CryX509BasicConstraints> cryX509BasicConstraintsCreate() { return pb::make<CryX509BasicConstraints>(); }

New<CryX509BasicConstraints> cryX509BasicConstraintsCreateFrom(CryX509BasicConstraints* source) {
    PB_CHECK( source );
    return pb::make<CryX509BasicConstraints>(*source);
}

New<CryX509BasicConstraints> cry___X509BasicConstraintsCreateFromOpensslBasicConstraints(
    const BASIC_CONSTRAINTS* extension) {
    PB_CHECK( extension );
    cry::ErrorMark mark;
    Ref<CryX509BasicConstraints> constraints = cryX509BasicConstraintsCreate();
    constraints->isCa = extension->ca != 0;
    int64_t pathlen;
    if (extension->pathlen && ASN1_INTEGER_get_int64(&pathlen, extension->pathlen) && pathlen >= 0)
        constraints->pathlen = pathlen;
    return constraints;
}

New<PbStore> cryX509BasicConstraintsStore(CryX509BasicConstraints* constraints) {
    PB_CHECK( constraints );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "ca", constraints->isCa);
    if (pb::isPresent(constraints->pathlen)) pb::put(&store, "pathlen", constraints->pathlen);
    return store;
}

New<CryX509BasicConstraints> cryX509BasicConstraintsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CryX509BasicConstraints> constraints = cryX509BasicConstraintsCreate();
    pb::take(store, "ca", constraints->isCa);
    pb::take(store, "pathlen", constraints->pathlen, [](int64_t pathlen) { return pathlen >= 0; });
    return constraints;
}

PB_FIELD(cryX509BasicConstraints, constraints, CA, isCa, ca);
PB_OPTIONAL(cryX509BasicConstraints, constraints, Pathlen, pathlen, pathlen, pathlen >= 0);
