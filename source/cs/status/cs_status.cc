// The end signal is asserted inside the region. No other lock is taken there.
#include "cs/status/cs_status.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/object/pb_record.h"

struct CsStatus : pb::Object<CsStatus, cs___sort_CS_STATUS> {
    Ref<PbRegion> region = pbRegionCreate();
    Ref<PbSignal> endSignal = pbSignalCreate();
    Ref<PbSignal> updateSignal PB_GUARDED_BY(region) = pbSignalCreate();
    Ref<CsStatusItems> items PB_GUARDED_BY(region) = csStatusItemsCreate();
};

PB_DEFINE_TYPE(CsStatus, csStatus, cs, CS_STATUS);

PB_GET_LOCKED(csStatus, stat, Items, items, region);
PB_UPDATE(csStatus, stat, Update, updateSignal, region);
PB_EVENT(csStatus, stat, End, endSignal);

New<CsStatus> cs___StatusCreate() { return pb::make<CsStatus>(); }

// Check, change and wake-up form one step under the region, so a reader gets the items from before
// or after a write, not from its middle.
static void change(CsStatus* stat, auto changeItems) {
    PB_CHECK( stat );
    pb::Guard guard(stat->region);
    // Checked under the region, so no write can slip in after another thread's SetEnd. A second
    // SetEnd stops here as well.
    PB_CHECK( !pbSignalAsserted( stat->endSignal ) );
    changeItems(stat->items);
    // While nobody waits, the signal need not be replaced: it is never handed out.
    if (pbSignalHasSignalables(stat->updateSignal)) pb::renew(stat->updateSignal);
}

void cs___StatusSetItem(CsStatus* stat, PbString* name, CsStatusItem* item) {
    change(stat, [&](auto& items) { csStatusItemsSetItem(&items, name, item); });
}

void cs___StatusDelItem(CsStatus* stat, PbString* name) {
    change(stat, [&](auto& items) { csStatusItemsDelItem(&items, name); });
}

void cs___StatusSetItems(CsStatus* stat, CsStatusItems* items) {
    PB_CHECK( items );
    // Swaps the reference, not the content, so a set that a reader took earlier keeps its items.
    change(stat, [&](auto& present) { pb::replace(present, items); });
}

void cs___StatusSetEnd(CsStatus* stat) {
    // change renews the update signal after this, so a follower that waits only for updates wakes
    // at the end too.
    change(stat, [&](auto&) { pbSignalAssert(stat->endSignal); });
}
