/*
 * Gives the TLS stack name its newer key in a store; the entry under the older key stays.
 */
#include "siptp/update/siptp_csupdate_20220401.h"
#include "pb/base/store/pb_store.h"

void siptp___Csupdate20220401TlsStackName(Ref<PbStore>* store) {
    PB_CHECK( store );
    PB_CHECK( *store );
    if (pbStoreHasValueCstr(*store, "insStackName", -1)) return;
    pb::put(store, "insStackName", Ref(pbStoreValueCstr(*store, "inTlsStackName", -1)));
}
