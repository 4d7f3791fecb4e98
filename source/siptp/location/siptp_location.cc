#include "siptp/location/siptp_location.h"
#include "cry/cry.h"
#include "inws/inws.h"
#include "pb/base/store/pb_store.h"
#include "pb/object/pb_record.h"
#include "sipsn/sipsn.h"

struct SiptpLocation : pb::Object<SiptpLocation, siptp___sort_SIPTP_LOCATION> {
    Ref<SiptpAddress> address;
    Ref<PbString> host;
    Ref<CryX509Sans> sans;
    Ref<PbString> inwsPath;
    Ref<PbString> inwsQuery;

    explicit SiptpLocation(SiptpAddress* address) : address(address) {}

    auto operator<=>(const SiptpLocation&) const = default;
};

PB_DEFINE_TYPE(SiptpLocation, siptpLocation, siptp, SIPTP_LOCATION);

New<SiptpLocation> siptpLocationCreate(SiptpAddress* addr) {
    PB_CHECK( addr );
    return pb::make<SiptpLocation>(addr);
}

New<SiptpLocation> siptpLocationCreateFrom(SiptpLocation* source) {
    PB_CHECK( source );
    return pb::make<SiptpLocation>(*source);
}

New<PbStore> siptpLocationStore(SiptpLocation* loc) {
    PB_CHECK( loc );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "address", loc->address, siptpAddressStore);
    pb::put(&store, "host", loc->host);
    pb::put(&store, "sans", loc->sans, cryX509SansStore);
    pb::put(&store, "inwsPath", loc->inwsPath);
    pb::put(&store, "inwsQuery", loc->inwsQuery);
    return store;
}

New<SiptpLocation> siptpLocationTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<SiptpAddress> address;
    pb::restore(store, "address", address, siptpAddressTryRestore);
    if (!address) return nullptr;

    Ref<SiptpLocation> loc = siptpLocationCreate(address);
    pb::take(store, "host", loc->host);
    pb::restore(store, "sans", loc->sans, cryX509SansRestore);
    pb::take(store, "inwsPath", loc->inwsPath);
    pb::take(store, "inwsQuery", loc->inwsQuery);
    if (loc->host && !sipsnHostOk(loc->host)) return nullptr;
    if (loc->inwsPath && !inwsValidatePath(loc->inwsPath)) return nullptr;
    if (loc->inwsQuery && !inwsValidateQuery(loc->inwsQuery)) return nullptr;
    return loc;
}

PB_FIELD(siptpLocation, loc, Address, address, addr, addr);
PB_OPTIONAL(siptpLocation, loc, Host, host, host, sipsnHostOk( host ));
PB_OPTIONAL(siptpLocation, loc, Sans, sans, sans, sans);
PB_OPTIONAL(siptpLocation, loc, InwsPath, inwsPath, inwsPath, inwsValidatePath( inwsPath ));
PB_OPTIONAL(siptpLocation, loc, InwsQuery, inwsQuery, inwsQuery, inwsValidateQuery( inwsQuery ));

New<CryX509Sans> siptp::sansOf(InAddress* address) {
    Ref<CryX509Sans> sans = cryX509SansCreate();
    cryX509SansSet(&sans, Ref(cryX509SanCreateIpAddress(address)));
    return sans;
}
