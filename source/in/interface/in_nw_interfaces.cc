// The process keeps the entries and publishes a dictionary of them after each change. The monitor guards only that
// dictionary and the update signal, and no other lock is taken inside it.
#include "in/interface/in_nw_interfaces.h"
#include <map>
#include "in/interface/in_nw_kernel.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_timer.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"
#include "unix/unix_error.h"

constexpr int64_t scanPeriod = 5000;  // milliseconds

namespace {
struct InterfaceList {
    struct Entry {
        Ref<InNwInterfaceImp> imp;
        Ref<InNwInterface> interface;
    };

    Ref<TrStream> trace = trStreamCreateCstr("IN_NW_INTERFACES", -1);
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, nullptr, "in___NwInterfacesProcessFunc");
    Ref<PbSignalable> signalable = pbSignalableCreateWithProcess(process);
    Ref<PbTimer> scanTimer = pbTimerCreateWithProcess(process);
    std::map<std::string, Entry> entries;  // by the kernel's name

    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbDict> published = pbDictCreate();  // from identifiers to interfaces
    Ref<PbSignal> updateSignal = pbSignalCreate();

    static void run(PbObj* argument);
    void scan();
    void dropEnded();
    void publish();

    Ref<PbDict> interfaces() const {
        pb::Guard guard(monitor);
        return published;
    }
};
}  // namespace

static InterfaceList* list;

// Every change of an interface brings a run, but only the timer brings a scan.
void InterfaceList::run(PbObj* argument) {
    PB_CHECK( !argument );
    if (!pbTimerScheduled(list->scanTimer)) list->scan();
    list->dropEnded();
}

// Adds the interfaces that are new and ends those that are gone. These stay listed until they have published their end.
void InterfaceList::scan() {
    auto names = in::kernel::interfaceNames();
    if (!names) {
        tr::fail(trace, "[in___NwInterfacesProcessFunc()] getifaddrs(): %~s", unixErrorErrnoToString().obj);
        pbTimerSchedule(scanTimer, scanPeriod);
        return;
    }
    trStreamDelNotable(trace);
    for (const auto& [name, entry] : entries)
        if (!names->contains(name)) in___NwInterfaceImpSetEnd(entry.imp);

    size_t countBefore = entries.size();
    for (const std::string& name : *names) {
        if (entries.contains(name)) continue;
        Ref<TrAnchor> anchor = trAnchorCreate(trace, TR_ANCHOR_CREATES);
        Ref<InNwInterfaceImp> imp = in___NwInterfaceImpCreate(Ref(pb::string(name)), PB_TRUE, anchor);
        entries[name] = {imp, in___NwInterfaceCreate(imp)};
    }
    if (entries.size() != countBefore) publish();
    pbTimerSchedule(scanTimer, scanPeriod);
}

void InterfaceList::dropEnded() {
    for (const auto& [name, entry] : entries) inNwInterfaceUpdateAddSignalable(entry.interface, signalable);
    auto hasEnded = [](const auto& named) {
        return inNwInterfaceStateEnd(Ref(inNwInterfaceState(named.second.interface)));
    };
    if (std::erase_if(entries, hasEnded) > 0) publish();
}

void InterfaceList::publish() {
    Ref<PbDict> dict = pbDictCreate();
    for (const auto& [name, entry] : entries)
        pbDictSetStringKey(&dict, Ref(inNwInterfaceIdentifier(entry.interface)), inNwInterfaceObj(entry.interface));
    pb::Guard guard(monitor);
    pb::replace(published, dict);
    pb::renew(updateSignal);
}

void in___NwInterfacesStartup() {
    list = new InterfaceList;
    list->scan();
    pbProcessSchedule(list->process);  // to follow the interfaces
}

// Nobody is told: stacks that still live keep their addresses until they go.
void in___NwInterfacesShutdown() {
    pbProcessHalt(list->process);
    pb___ProcessEndWait(list->process);
    list->entries.clear();
    pb::Guard guard(list->monitor);
    pb::replace(list->published, pbDictCreate());
}

void in___NwInterfacesShutdownWait() { delete std::exchange(list, nullptr); }

New<PbVector> inNwInterfacesVector() { return pbDictValuesVector(list->interfaces()); }

New<InNwInterface> inNwInterfacesInterfaceByIdentifier(PbString* identifier) {
    PB_CHECK( identifier );
    return New(inNwInterfaceFrom(pbDictStringKey(list->interfaces(), identifier).obj));
}

void inNwInterfacesUpdateAddSignalable(PbSignalable* signalable) {
    pb::Guard guard(list->monitor);
    pbSignalAddSignalable(list->updateSignal, signalable);
}

void inNwInterfacesUpdateDelSignalable(PbSignalable* signalable) {
    pb::Guard guard(list->monitor);
    pbSignalDelSignalable(list->updateSignal, signalable);
}
