// Records that modules have registered, by name. Any thread may call. The monitor is held for one access, never while a
// record's callback runs.
#pragma once
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/value/pb_dict.h"

namespace cs {
template <class Record> class RecordTable {
    const Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbDict> byName PB_GUARDED_BY(monitor) = pbDictCreate();

public:
    // Returns false if the name is taken.
    bool tryAdd(PbString* name, Record* rec) {
        pb::Guard guard(monitor);
        if (pbDictHasStringKey(byName, name)) return false;
        pbDictSetStringKey(&byName, name, rec);
        return true;
    }

    // A record that does not stand under the name ends the process.
    void remove(PbString* name, Record* rec) {
        pb::Guard guard(monitor);
        Ref<PbObj> oldRecord = pbDictStringKey(byName, name);
        PB_CHECK( oldRecord == rec );
        pbDictDelStringKey(&byName, name);
    }

    // Null when there is none.
    New<Record> find(PbString* name) const {
        pb::Guard guard(monitor);
        return pb::from<Record>(pbDictStringKey(byName, name));
    }

    New<PbDict> records() const {
        pb::Guard guard(monitor);
        return byName;
    }
};
}  // namespace cs
