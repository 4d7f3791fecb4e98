// One process reads the addresses of the host and lets each interface take over its part, so the cost grows with the
// number of interfaces and not with its square. Asking the kernel about interfaces may take seconds, while it makes
// containers for instance. So the process has a domain of its own, and the workers that serve sockets never wait.
//
// No other lock is taken inside the monitor.
#include "in/interface/in_nw_interfaces.h"
#include <map>
#include "in/interface/in_nw_kernel.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_process_domain.h"
#include "pb/exec/pb_thread_priority.h"
#include "pb/exec/pb_timer.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"
#include "unix/unix_error.h"

constexpr int64_t scanPeriod = 5000;  // milliseconds
constexpr int64_t workerCount = 4;

namespace {
struct InterfaceList {
    struct Entry {
        Ref<InNwInterfaceImp> imp;
        Ref<InNwInterface> interface;
    };

    Ref<TrStream> trace = tr::stream("IN_NW_INTERFACES");
    Ref<PbProcessDomain> domain =
        pbProcessDomainTryCreateWithFallback(Ref(pbProcessDomainOptionsCreate()), Ref(pb::string("IN_NW")), workerCount,
                                             PB_THREAD_PRIORITY_NORMAL, PB_FALSE, PB_FALSE);
    Ref<PbProcess> process = pb___ProcessCreateWithDomain(domain, run, nullptr, "in___NwInterfacesProcessFunc");
    Ref<PbTimer> scanTimer = pbTimerCreateWithProcess(process);
    std::map<std::string, Entry> entries;  // by the kernel's name

    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbDict> published PB_GUARDED_BY(monitor) = pbDictCreate();  // from identifiers to interfaces
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();

    static void run(PbObj* argument);
    void scan();
    bool follow(const in::kernel::Reading& reading);
    void publish();

    Ref<PbDict> interfaces() const {
        pb::Guard guard(monitor);
        return published;
    }
};
}  // namespace

static InterfaceList* list;

void InterfaceList::run(PbObj* argument) {
    PB_CHECK( !argument );
    list->scan();
}

void InterfaceList::scan() {
    std::optional<in::kernel::Reading> reading = in::kernel::takeReading();
    if (reading) trStreamDelNotable(trace);
    else tr::fail(trace, "[in___NwInterfacesProcessFunc()] getifaddrs(): %~s", unixErrorErrnoToString());

    bool hasOtherEntries = reading && follow(*reading);
    for (const auto& [name, entry] : entries) in___NwInterfaceImpPoll(entry.imp, reading);
    if (hasOtherEntries) publish();
    pbTimerSchedule(scanTimer, scanPeriod);
}

// Ends the interfaces that are gone and adds those that are new. Returns whether there are any.
bool InterfaceList::follow(const in::kernel::Reading& reading) {
    auto endIfGone = [&reading](const auto& named) {
        if (reading.entries.contains(named.first)) return false;
        in___NwInterfaceImpSetEnd(named.second.imp);
        return true;
    };
    bool isChange = std::erase_if(entries, endIfGone) > 0;

    for (const auto& [name, ignored] : reading.entries) {
        if (entries.contains(name)) continue;
        Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_CREATES);
        Ref<InNwInterfaceImp> imp = in___NwInterfaceImpCreate(Ref(pb::string(name)), PB_TRUE, anchor);
        entries[name] = {imp, in___NwInterfaceCreate(imp)};
        isChange = true;
    }
    return isChange;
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
    return pb::from<InNwInterface>(pbDictStringKey(list->interfaces(), identifier));
}

void inNwInterfacesUpdateAddSignalable(PbSignalable* signalable) {
    pb::Guard guard(list->monitor);
    pbSignalAddSignalable(list->updateSignal, signalable);
}

void inNwInterfacesUpdateDelSignalable(PbSignalable* signalable) {
    pb::Guard guard(list->monitor);
    pbSignalDelSignalable(list->updateSignal, signalable);
}

New<PbProcessDomain> in___NwInterfacesProcessDomain() { return list->domain; }
