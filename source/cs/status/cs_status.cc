// The region guards the other fields but the end signal. Inside it no other lock is taken, but by what that one acts
// on.
#include "cs/status/cs_status.h"
#include "pb/base/sync/pb_signal.h"

struct CsStatus : pb::Object<CsStatus, cs___sort_CS_STATUS> {
    Ref<PbRegion> region = pbRegionCreate();
    Ref<PbSignal> endSignal = pbSignalCreate();
    Ref<PbSignal> updateSignal = pbSignalCreate();
    Ref<CsStatusItems> items = csStatusItemsCreate();
};

PB_DEFINE_TYPE(CsStatus, csStatus, cs, CS_STATUS);

New<CsStatusItems> csStatusItems(CsStatus* stat) {
    PB_CHECK( stat );
    pb::Guard guard(stat->region);
    return stat->items;
}

PB_UPDATE(csStatus, stat, Update, updateSignal, region);
PB_EVENT(csStatus, stat, End, endSignal);

New<CsStatus> cs___StatusCreate() { return pb::make<CsStatus>(); }

static void change(CsStatus* stat, auto changeItems) {
    PB_CHECK( stat );
    pb::Guard guard(stat->region);
    PB_CHECK( !pbSignalAsserted( stat->endSignal ) );
    changeItems();
    // Mostly nobody follows, and nobody else can have the signal: the same one will do.
    if (pbSignalHasSignalables(stat->updateSignal)) pb::renew(stat->updateSignal);
}

void cs___StatusSetItem(CsStatus* stat, PbString* name, CsStatusItem* item) {
    change(stat, [&] { csStatusItemsSetItem(&stat->items, name, item); });
}

void cs___StatusDelItem(CsStatus* stat, PbString* name) {
    change(stat, [&] { csStatusItemsDelItem(&stat->items, name); });
}

void cs___StatusSetItems(CsStatus* stat, CsStatusItems* items) {
    PB_CHECK( items );
    change(stat, [&] { pb::replace(stat->items, items); });
}

void cs___StatusSetEnd(CsStatus* stat) {
    change(stat, [&] { pbSignalAssert(stat->endSignal); });
}
