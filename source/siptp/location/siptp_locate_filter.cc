#include "siptp/location/siptp_locate_filter.h"
#include <map>
#include "cry/cry.h"
#include "in/address/in_address.h"
#include "pb/base/value/pb_vector.h"
#include "siptp/location/siptp_location.h"

static void checkLocations(Ref<PbVector>* vec) {
    PB_CHECK( vec );
    PB_CHECK( *vec );
    PB_CHECK( pbVectorContainsOnly( *vec, siptpLocationSort() ) );
}

void siptp___LocateFilterIncompatible(Ref<PbVector>* vec, InAddress* ina) {
    checkLocations(vec);
    PB_CHECK( ina );
    auto all = pb::elements<SiptpLocation>(*vec);
    pbVectorClear(vec);
    for (SiptpLocation* location : all) {
        Ref<InAddress> address = siptpAddressInAddress(Ref(siptpLocationAddress(location)));
        if (inAddressVersion(address) == inAddressVersion(ina)) pbVectorAppendObj(vec, siptpLocationObj(location));
    }
}

static void addSans(Ref<SiptpLocation>* location, CryX509Sans* more) {
    Ref<CryX509Sans> sans = siptpLocationSans(*location);
    if (sans) cryX509SansInclude(&sans, more);
    else sans = more;
    siptpLocationSetSans(location, sans);
}

void siptp___LocateFilterDuplicates(Ref<PbVector>* vec) {
    checkLocations(vec);
    auto all = pb::elements<SiptpLocation>(*vec);
    pbVectorClear(vec);
    std::map<Ref<SiptpAddress>, int64_t, decltype([](auto& a, auto& b) { return siptpAddressCompare(a, b) < 0; })>
        places;
    for (SiptpLocation* location : all) {
        auto [place, isFirst] = places.try_emplace(Ref(siptpLocationAddress(location)), pbVectorLength(*vec));
        if (isFirst) {
            pbVectorAppendObj(vec, siptpLocationObj(location));
        } else if (Ref<CryX509Sans> sans = siptpLocationSans(location)) {
            Ref<SiptpLocation> first = siptpLocationFrom(pbVectorBacking(*vec)[place->second]);
            addSans(&first, sans);
            pbVectorSetObjAt(vec, place->second, siptpLocationObj(first));
        }
    }
}
