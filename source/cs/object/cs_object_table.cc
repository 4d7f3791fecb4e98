// The monitor lets one thread at a time change the table and tell its observers. Their monitors, the trace and the
// trace callbacks of sorts are entered inside it. The region guards the records alone, and no other lock is taken
// inside it: so a record can be looked up anywhere, in an observer's monitor, too.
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
};

// Equal as for pbObjCompare, but in an order that costs less.
struct Less {
    using is_transparent = void;

    bool operator()(PbObj* a, PbObj* b) const {
        PbSort *sortA = pbObjSort(a), *sortB = pbObjSort(b);
        if (sortA != sortB) return sortA < sortB;
        return sortA->compareFunc ? sortA->compareFunc(a, b) < 0 : a < b;
    }
};

using Names = std::map<std::string, Entry>;  // by bytes, which is the order of the strings, too

struct Records {
    Names names;
    std::map<Ref<PbObj>, Names::iterator, Less> objects;
};

using Observers = std::set<Ref<PbObj>, Less>;

struct Table {
    Ref<TrStream> trs = trStreamCreateCstr("CS_OBJECT_TABLE", -1);
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbRegion> region = pbRegionCreate();
    Records records;
    std::vector<Ref<CsObjectRecord>> removed;  // since the observers were told
    Ref<PbDict> dict;                          // what observers get, made when there are some
    Observers observers, multiObservers, domainObservers;
    Ref<PbSignal> updateSignal = pbSignalCreate();
};
}  // namespace

static Table* table;
static bool cs___Halted;
static int64_t cs___UpdateInProgress;  // how many batches are open

void cs___ObjectTableStartup() {
    table = new Table;
    trAnchorComplete(Ref(trAnchorCreate(Ref(cs___ModuleTrStream()), TR_ANCHOR_USES)), table->trs);
}

void cs___ObjectTableShutdown() {
    PB_CHECK( !cs___UpdateInProgress );
    delete std::exchange(table, nullptr);
    cs___Halted = false;
}

// Looking up.
static Names::iterator findName(PbString* name) { return table->records.names.find(pb::text(name)); }

static New<CsObjectRecord> recordAt(Names::iterator found) {
    return found == table->records.names.end() ? nullptr : New(pb::retain<CsObjectRecord>(found->second.rec));
}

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

// Observers.
static PbDict* dictOfRecords() {
    if (table->dict) return table->dict;
    table->dict = pbDictCreate();
    for (auto& [name, entry] : table->records.names)
        pbDictSetStringKey(&table->dict, Ref(csObjectRecordName(entry.rec)), csObjectRecordObj(entry.rec));
    return table->dict;
}

static void showRecords(CsObjectObserverImp* imp) { cs___ObjectObserverImpSetObjectTable(imp, dictOfRecords()); }

static void showRecords(CsObjectMultiObserverImp* imp) {
    cs___ObjectMultiObserverImpSetObjectTable(imp, dictOfRecords());
}

static void showRecords(CsObjectDomainObserverImp* imp) {
    cs___ObjectDomainObserverImpSetObjectTable(imp, dictOfRecords());
}

static bool pbDictHasObjKey(const Observers& observers, PbObj* imp) { return observers.contains(imp); }

#define OBSERVERS(Kind, observers)                                                                     \
    void cs___ObjectTableObject##Kind##ImpRegister(CsObject##Kind##Imp* imp) {                         \
        PB_CHECK( imp );                                                                               \
        pb::Guard guard(table->monitor);                                                               \
        Observers& cs___Object##Kind##ImpsDict = table->observers;                                     \
        PB_CHECK( !pbDictHasObjKey( cs___Object##Kind##ImpsDict, cs___Object##Kind##ImpObj( imp ) ) ); \
        cs___Object##Kind##ImpsDict.insert(cs___Object##Kind##ImpObj(imp));                            \
        if (!cs___UpdateInProgress) showRecords(imp);                                                  \
    }                                                                                                  \
    void cs___ObjectTableObject##Kind##ImpUnregister(CsObject##Kind##Imp* imp) {                       \
        PB_CHECK( imp );                                                                               \
        Ref<PbObj> held = cs___Object##Kind##ImpObj(imp);                                              \
        pb::Guard guard(table->monitor);                                                               \
        Observers& cs___Object##Kind##ImpsDict = table->observers;                                     \
        PB_CHECK( pbDictHasObjKey( cs___Object##Kind##ImpsDict, cs___Object##Kind##ImpObj( imp ) ) );  \
        cs___Object##Kind##ImpsDict.erase(held);                                                       \
    }
OBSERVERS(Observer, observers)
OBSERVERS(MultiObserver, multiObservers)
OBSERVERS(DomainObserver, domainObservers)

static void showRecords() {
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
static void endChange() {
    if (cs___UpdateInProgress) return;
    pb::renew(table->updateSignal);
    showRecords();
    for (Ref<CsObjectRecord>& rec : table->removed) pb::replace(rec, nullptr);
    table->removed.clear();
}

void cs___ObjectTableUpdateBegin() {
    pb::Guard guard(table->monitor);
    PB_CHECK( PB_INT_ADD_OK( cs___UpdateInProgress, 1 ) );
    ++cs___UpdateInProgress;
}

void cs___ObjectTableUpdateEnd() {
    pb::Guard guard(table->monitor);
    PB_CHECK( cs___UpdateInProgress > 0 );
    --cs___UpdateInProgress;
    endChange();
}

// These two are called in the region. What remove() returns holds no record: freeing one runs foreign code.
static Entry& enter(CsObjectRecord* rec) {
    pb::replace(table->dict, nullptr);
    auto entered =
        table->records.names.emplace(pb::text(Ref(csObjectRecordName(rec))), Entry{rec, nullptr, nullptr}).first;
    table->records.objects.emplace(csObjectRecordObject(rec), entered);
    return entered->second;
}

static Entry remove(Names::iterator found) {
    if (found == table->records.names.end()) return {};
    pb::replace(table->dict, nullptr);
    Entry old = found->second;
    table->records.objects.erase(csObjectRecordObject(old.rec));
    table->records.names.erase(found);
    table->removed.push_back(std::move(old.rec));
    return old;
}

// Who looks at an object goes on to see it when it is configured anew, under another name, too.
static New<TrMark> markOf(CsObjectRecord* rec, TrMark* oldTrmName, TrMark* oldTrmObj) {
    bool hasMark = csObjectRecordTrMark(rec);
    if (hasMark && oldTrmName && oldTrmObj) PB_CHECK( oldTrmName != oldTrmObj );
    if (oldTrmName && (oldTrmObj || !hasMark)) tr___SystemMarkScrub(oldTrmName);
    if (oldTrmObj && !hasMark) tr___SystemMarkScrub(oldTrmObj);
    if (!hasMark) return nullptr;
    if (!oldTrmName && !oldTrmObj) return trMarkCreate();
    return New(pb::retain(oldTrmObj ? oldTrmObj : oldTrmName));
}

void csObjectTableSet(CsObjectRecord* rec) {
    PB_CHECK( rec );
    Ref<PbString> name = csObjectRecordName(rec);
    pb::Guard guard(table->monitor);
    if (cs___Halted) return;
    Entry oldOfName, oldOfObject, *entry;
    {
        pb::Guard region(table->region);  // who looks for the name or the object meanwhile finds the old or the new
        oldOfName = remove(findName(name));
        oldOfObject = remove(findObject(Ref(csObjectRecordObject(rec))));
        entry = &enter(rec);
    }
    entry->mark = markOf(rec, oldOfName.mark, oldOfObject.mark);
    entry->trs = cs___ObjectRecordTrace(rec, Ref(trAnchorCreateWithAnnotation(table->trs, TR_ANCHOR_CREATES, name)),
                                        entry->mark);
    endChange();
}

static void del(Names::iterator found) {
    if (found == table->records.names.end()) return;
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
    Records old;
    pb::Guard guard(table->monitor);
    PB_CHECK( !cs___Halted );
    cs___Halted = true;
    pb::replace(table->dict, nullptr);
    {
        pb::Guard region(table->region);
        std::swap(table->records, old);
    }
    if (!cs___UpdateInProgress) showRecords();
}
