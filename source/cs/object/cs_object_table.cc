// The monitor lets one thread at a time change the table and tell its observers. The observers' monitors, the trace and
// the trace callbacks of sorts are entered inside it. The region guards only the records, which are changed under both
// locks and read under either. No other lock is taken inside the region, so a record can be looked up anywhere, even
// inside an observer's monitor.
#include "cs/object/cs_object_table.h"
#include <map>
#include <set>
#include <vector>
#include "cs/base/cs_module.h"
#include "cs/object/cs_object_domain_observer.h"
#include "cs/object/cs_object_multi_observer.h"
#include "cs/object/cs_object_observer.h"
#include "cs/object/cs_object_record.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_vector.h"
#include "pb/sys/pb_int.h"
#include "tr/tr.h"

namespace {
struct Entry {
    Ref<CsObjectRecord> rec;
    Ref<TrStream> trs;
    Ref<TrMark> mark;
    // Set once cs___ObjectTableRecordsForConfigVector() has handed the record out. A record that
    // replaces another gets a fresh entry and so counts as new again.
    bool isInConfig = false;
};

// Orders objects faster than pbObjCompare does, and agrees with it on which are equal.
struct Less {
    using is_transparent = void;

    // Sorts are told apart by address, so a compareFunc only gets objects of its own sort. Without
    // a compareFunc, an object equals only itself. The order depends on addresses and may differ
    // from run to run, so nothing may rely on it.
    bool operator()(PbObj* a, PbObj* b) const {
        PbSort* sortA = pbObjSort(a);
        PbSort* sortB = pbObjSort(b);
        if (sortA != sortB) return sortA < sortB;
        return sortA->compareFunc ? sortA->compareFunc(a, b) < 0 : a < b;
    }
};

using Names = std::map<std::string, Entry>;  // UTF-8 sorts as the strings do

// Two indexes over the same entries: `objects` points into `names`. Iterators of a std::map stay
// valid while other elements come and go, but an entry must leave both maps together, or `objects`
// keeps a dangling iterator. An object has at most one name at a time.
struct Records {
    Names names;
    std::map<Ref<PbObj>, Names::iterator, Less> objects;
};

using Observers = std::set<Ref<PbObj>, Less>;

struct Table {
    const Ref<TrStream> trs = tr::stream("CS_OBJECT_TABLE");
    const Ref<PbMonitor> monitor = pbMonitorCreate();
    const Ref<PbRegion> region = pbRegionCreate();
    Records records;
    bool hasNewsForConfig PB_GUARDED_BY(region) = false;
    std::vector<Ref<CsObjectRecord>> removed PB_GUARDED_BY(monitor);  // since the observers were told
    Ref<PbDict> dict PB_GUARDED_BY(monitor);                          // what observers get, made when there are some
    Observers observers PB_GUARDED_BY(monitor);
    Observers multiObservers PB_GUARDED_BY(monitor);
    Observers domainObservers PB_GUARDED_BY(monitor);
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();
    bool isHalted PB_GUARDED_BY(monitor) = false;
    int64_t openBatches PB_GUARDED_BY(monitor) = 0;

    ~Table() { PB_CHECK_AS("!cs___UpdateInProgress", openBatches == 0); }
};
}  // namespace

static Table* table;

// Must run before any other function here, since they use `table` without a test.
void cs___ObjectTableStartup() {
    table = new Table;
    trAnchorComplete(tr::anchor(Ref(cs___ModuleTrStream()), TR_ANCHOR_USES), table->trs);
}

void cs___ObjectTableShutdown() { delete std::exchange(table, nullptr); }

// Looking up.
static Names::iterator findName(PbString* name) { return table->records.names.find(pb::text(name)); }

static New<CsObjectRecord> recordAt(Names::iterator found) {
    return found == table->records.names.end() ? nullptr : New(pb::retain<CsObjectRecord>(found->second.rec));
}

// Turns a miss in `objects` into the end of `names`, so callers have one value to test for both
// kinds of lookup.
static Names::iterator findObject(PbObj* object) {
    auto found = table->records.objects.find(object);
    return found == table->records.objects.end() ? table->records.names.end() : found->second;
}

New<CsObjectRecord> csObjectTableLookupRecordByName(PbString* name) {
    PB_CHECK( csObjectRecordNameOk( name ) );
    pb::Guard guard(table->region);
    return recordAt(findName(name));
}

New<CsObjectRecord> csObjectTableLookupRecordByObject(PbObj* object) {
    PB_CHECK( object );
    pb::Guard guard(table->region);
    return recordAt(findObject(object));
}

New<PbObj> csObjectTableLookupObjectByName(PbString* name) {
    Ref<CsObjectRecord> rec = csObjectTableLookupRecordByName(name);
    return rec ? csObjectRecordObject(rec) : nullptr;
}

New<PbObj> csObjectTableLookupObjectByNameAndSort(PbString* name, PbSort* sort) {
    PB_CHECK( sort );
    Ref<PbObj> object = csObjectTableLookupObjectByName(name);
    return object && pbObjSort(object) == sort ? object : nullptr;
}

New<PbString> csObjectTableLookupNameByObject(PbObj* object) {
    Ref<CsObjectRecord> rec = csObjectTableLookupRecordByObject(object);
    return rec ? csObjectRecordName(rec) : nullptr;
}

static New<PbVector> recordsOf(PbSort* optionalSort) {
    Ref<PbVector> vec = pbVectorCreate();
    pb::Guard guard(table->region);
    // Walks the map, so the records come in byte order of their names: "B" before "a".
    for (auto& [name, entry] : table->records.names)
        if (!optionalSort || csObjectRecordObjectSort(entry.rec) == optionalSort)
            pbVectorAppendObj(&vec, csObjectRecordObj(entry.rec));
    return vec;
}

New<PbVector> csObjectTableRecordsVector() { return recordsOf(nullptr); }

New<PbVector> csObjectTableRecordsVectorBySort(PbSort* sort) {
    PB_CHECK( sort );
    return recordsOf(sort);
}

New<PbVector> cs___ObjectTableRecordsForConfigVector(int onlyNew) {
    Ref<PbVector> vec = pbVectorCreate();
    pb::Guard guard(table->region);
    // Cleared in the same hold of the region that marks the entries. A record that enters later
    // sets it again and is not missed.
    table->hasNewsForConfig = false;
    // The exchange stands first so that each entry is marked even when all are wanted. With "a"
    // handed out before and "b" new, onlyNew gives "b", otherwise both are given; afterwards both
    // are marked.
    for (auto& [name, entry] : table->records.names)
        if (!std::exchange(entry.isInConfig, true) || !onlyNew) pbVectorAppendObj(&vec, csObjectRecordObj(entry.rec));
    return vec;
}

// Removals count as news too, so the answer may be yes while no record is new.
int cs___ObjectTableHasNewsForConfig() {
    pb::Guard guard(table->region);
    return table->hasNewsForConfig;
}

// Observers.
static PbDict* dictOfRecords() PB_REQUIRES(table->monitor) {
    // Null after a change, so several changes in a batch cost one rebuild at most. The table owns
    // the result, and the returned pointer is good only while the monitor is held.
    if (table->dict) return table->dict;
    table->dict = pbDictCreate();
    for (auto& [name, entry] : table->records.names)
        pbDictSetStringKey(&table->dict, Ref(csObjectRecordName(entry.rec)), csObjectRecordObj(entry.rec));
    return table->dict;
}

static void showRecords(CsObjectObserverImp* imp) PB_REQUIRES(table->monitor) {
    cs___ObjectObserverImpSetObjectTable(imp, dictOfRecords());
}

static void showRecords(CsObjectMultiObserverImp* imp) PB_REQUIRES(table->monitor) {
    cs___ObjectMultiObserverImpSetObjectTable(imp, dictOfRecords());
}

static void showRecords(CsObjectDomainObserverImp* imp) PB_REQUIRES(table->monitor) {
    cs___ObjectDomainObserverImpSetObjectTable(imp, dictOfRecords());
}

// Returns false if the observer was registered already.
template <class Imp> static bool addObserver(Observers Table::*observers, Imp* imp) {
    PB_CHECK( imp );
    pb::Guard guard(table->monitor);
    if (!(table->*observers).insert(reinterpret_cast<PbObj*>(imp)).second) return false;
    // In the same hold of the monitor as the insertion, so no change can slip in between. During a
    // batch the observer is left out here, because endChange() shows the records to all registered
    // ones.
    if (!table->openBatches) showRecords(imp);
    return true;
}

// Returns false if the observer was not registered.
static bool delObserver(Observers Table::*observers, PbObj* imp) {
    PB_CHECK( imp );
    // Declared before the guard and therefore destroyed after it. The reference that erase() drops
    // is then not the last, and no observer is freed inside the monitor.
    Ref<PbObj> held = imp;  // until the lock is left
    pb::Guard guard(table->monitor);
    return (table->*observers).erase(held) > 0;
}

void cs___ObjectTableObjectObserverImpRegister(CsObjectObserverImp* imp) {
    bool isNew = addObserver(&Table::observers, imp);
    PB_CHECK_AS("!pbDictHasObjKey( cs___ObjectObserverImpsDict, cs___ObjectObserverImpObj( imp ) )", isNew);
}

void cs___ObjectTableObjectObserverImpUnregister(CsObjectObserverImp* imp) {
    bool wasKnown = delObserver(&Table::observers, cs___ObjectObserverImpObj(imp));
    PB_CHECK_AS("pbDictHasObjKey( cs___ObjectObserverImpsDict, cs___ObjectObserverImpObj( imp ) )", wasKnown);
}

void cs___ObjectTableObjectMultiObserverImpRegister(CsObjectMultiObserverImp* imp) {
    bool isNew = addObserver(&Table::multiObservers, imp);
    PB_CHECK_AS("!pbDictHasObjKey( cs___ObjectMultiObserverImpsDict, cs___ObjectMultiObserverImpObj( imp ) )", isNew);
}

void cs___ObjectTableObjectMultiObserverImpUnregister(CsObjectMultiObserverImp* imp) {
    bool wasKnown = delObserver(&Table::multiObservers, cs___ObjectMultiObserverImpObj(imp));
    PB_CHECK_AS("pbDictHasObjKey( cs___ObjectMultiObserverImpsDict, cs___ObjectMultiObserverImpObj( imp ) )", wasKnown);
}

void cs___ObjectTableObjectDomainObserverImpRegister(CsObjectDomainObserverImp* imp) {
    bool isNew = addObserver(&Table::domainObservers, imp);
    PB_CHECK_AS("!pbDictHasObjKey( cs___ObjectDomainObserverImpsDict, cs___ObjectDomainObserverImpObj( imp ) )", isNew);
}

void cs___ObjectTableObjectDomainObserverImpUnregister(CsObjectDomainObserverImp* imp) {
    bool wasKnown = delObserver(&Table::domainObservers, cs___ObjectDomainObserverImpObj(imp));
    PB_CHECK_AS("pbDictHasObjKey( cs___ObjectDomainObserverImpsDict, cs___ObjectDomainObserverImpObj( imp ) )",
                wasKnown);
}

static void showRecords() PB_REQUIRES(table->monitor) {
    for (PbObj* imp : table->observers) showRecords(reinterpret_cast<CsObjectObserverImp*>(imp));
    for (PbObj* imp : table->multiObservers) showRecords(reinterpret_cast<CsObjectMultiObserverImp*>(imp));
    for (PbObj* imp : table->domainObservers) showRecords(reinterpret_cast<CsObjectDomainObserverImp*>(imp));
}

static New<PbSignal> updateSignal() {
    pb::Guard guard(table->monitor);
    return table->updateSignal;
}

void csObjectTableUpdateAddSignalable(PbSignalable* signalable) {
    pbSignalAddSignalable(Ref(updateSignal()), signalable);
}

void csObjectTableUpdateDelSignalable(PbSignalable* signalable) {
    pbSignalDelSignalable(Ref(updateSignal()), signalable);
}

// Changing. Removed records, and their objects with them, live until the observers know.
static void endChange() PB_REQUIRES(table->monitor) {
    // While a batch is open, changes only pile up in the table and in `removed`; the end of the
    // last batch comes back here.
    if (table->openBatches) return;
    pb::renew(table->updateSignal);
    showRecords();
    // Frees the oldest removal first; std::vector::clear() alone promises no order.
    for (Ref<CsObjectRecord>& rec : table->removed) pb::replace(rec, nullptr);
    table->removed.clear();
}

// Batches nest and count for all threads together, as the monitor is not held between begin and
// end. After two begins and one change, the first end lowers the count to 1 and tells nobody; the
// second reaches 0 and tells the observers once. Another thread's change in between waits as well.
void cs___ObjectTableUpdateBegin() {
    pb::Guard guard(table->monitor);
    PB_CHECK_AS("PB_INT_ADD_OK( cs___UpdateInProgress, 1 )", PB_INT_ADD_OK(table->openBatches, 1));
    ++table->openBatches;
}

void cs___ObjectTableUpdateEnd() {
    pb::Guard guard(table->monitor);
    PB_CHECK_AS("cs___UpdateInProgress > 0", table->openBatches > 0);
    --table->openBatches;
    // Runs even if the batch changed nothing. The observers compare their results themselves.
    endChange();
}

// The caller must have removed the old entries of both the name and the object, because emplace()
// leaves an existing element as it is. The returned reference stays valid until the entry is
// erased.
static Entry& enter(CsObjectRecord* rec) PB_REQUIRES(table->monitor) PB_REQUIRES(table->region) {
    pb::replace(table->dict, nullptr);
    table->hasNewsForConfig = true;
    auto entered =
        table->records.names.emplace(pb::text(Ref(csObjectRecordName(rec))), Entry{rec, nullptr, nullptr}).first;
    table->records.objects.emplace(csObjectRecordObject(rec), entered);
    return entered->second;
}

// What it returns holds no record: freeing one runs foreign code.
static Entry remove(Names::iterator found) PB_REQUIRES(table->monitor) PB_REQUIRES(table->region) {
    // A miss is allowed and gives an entry whose mark is null, so csObjectTableSet() need not test
    // first.
    if (found == table->records.names.end()) return {};
    pb::replace(table->dict, nullptr);
    table->hasNewsForConfig = true;
    Entry old = found->second;
    // Goes first, while the record is still at hand to name the object and before the iterator
    // stored in `objects` loses its target. The move below then empties `old.rec`.
    table->records.objects.erase(csObjectRecordObject(old.rec));
    table->records.names.erase(found);
    table->removed.push_back(std::move(old.rec));
    return old;
}

// Chooses the mark of a new record from those of the records that it replaces, either of which may be null. An object
// keeps its mark when it is configured anew or renamed. A mark that is not taken over is scrubbed.
static New<TrMark> markOf(CsObjectRecord* rec, TrMark* markOfName, TrMark* markOfObject) {
    bool hasMark = csObjectRecordTrMark(rec);
    // The marks come from two different entries, so they must differ. If the new record wants a
    // mark, the object's goes before the name's: with M1 from the name and M2 from the object, M1
    // is scrubbed and M2 returned. A single old mark is kept, and without one a new mark is made.
    // If it wants none, both are scrubbed.
    if (hasMark && markOfName && markOfObject) PB_CHECK_AS("oldTrmName != oldTrmObj", markOfName != markOfObject);
    if (markOfName && (markOfObject || !hasMark)) tr___SystemMarkScrub(markOfName);
    if (markOfObject && !hasMark) tr___SystemMarkScrub(markOfObject);
    if (!hasMark) return nullptr;
    if (!markOfName && !markOfObject) return trMarkCreate();
    return New(pb::retain(markOfObject ? markOfObject : markOfName));
}

// Replaces up to two entries. If "a" holds X and "b" holds Y, setting a record "a" with Y removes
// both and leaves "a" with Y; X is no longer in the table. After the halt the call does nothing.
void csObjectTableSet(CsObjectRecord* rec) {
    PB_CHECK( rec );
    Ref<PbString> name = csObjectRecordName(rec);
    pb::Guard guard(table->monitor);
    if (table->isHalted) return;
    Entry oldOfName;
    Entry oldOfObject;
    Entry* entry;
    {
        pb::Guard region(table->region);  // a lookup finds the old record or the new one, never neither
        oldOfName = remove(findName(name));
        // Searched only after the first removal. If name and object belonged to the same entry,
        // this finds nothing, and the entry is not erased twice.
        oldOfObject = remove(findObject(Ref(csObjectRecordObject(rec))));
        entry = &enter(rec);
    }
    // Marks and tracing take other locks, so this waits until the region is left. The monitor is
    // still held, which keeps `entry` valid.
    entry->mark = markOf(rec, oldOfName.mark, oldOfObject.mark);
    entry->trs = cs___ObjectRecordTrace(rec, Ref(trAnchorCreateWithAnnotation(table->trs, TR_ANCHOR_CREATES, name)),
                                        entry->mark);
    endChange();
}

// `found` must come from the same hold of the monitor. If nothing was found, nobody is woken.
static void del(Names::iterator found) PB_REQUIRES(table->monitor) {
    if (found == table->records.names.end()) return;
    // Declared outside the block so that the trace stream and the mark are released after the
    // region is left.
    Entry old;
    {
        pb::Guard region(table->region);
        old = remove(found);
    }
    if (old.mark) tr___SystemMarkScrub(old.mark);
    endChange();
}

void csObjectTableDelByName(PbString* name) {
    PB_CHECK( csObjectRecordNameOk( name ) );
    pb::Guard guard(table->monitor);
    del(findName(name));
}

void csObjectTableDelByObject(PbObj* object) {
    PB_CHECK( object );
    pb::Guard guard(table->monitor);
    del(findObject(object));
}

void cs___ObjectTableHalt() {
    // Declared before the guard, so the records are freed after the monitor is left. Freeing
    // objects runs foreign code, which may call the table again.
    Records old;
    pb::Guard guard(table->monitor);
    PB_CHECK_AS("!cs___Halted", !table->isHalted);
    table->isHalted = true;
    pb::replace(table->dict, nullptr);
    {
        pb::Guard region(table->region);
        std::swap(table->records, old);
    }
    // Shows the observers an empty dictionary, so they let go of what they found by name. In a
    // batch, its end does this.
    if (!table->openBatches) showRecords();
}
