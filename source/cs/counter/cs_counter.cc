// The locks of the status reporter are taken inside the monitor.
//
// Every message of a busy server may change a counter. So the value itself takes no lock, and threads don't queue up to
// show it: one shows it, a second waits to do so next, and all others leave their changes to the second.
#include "cs/counter/cs_counter.h"
#include "cs/status/cs_status_reporter.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"
#include "pb/sys/pb_int.h"

struct CsCounterImp : pb::Object<CsCounterImp, cs___sort_CS___COUNTER_IMP> {
    const Ref<CsStatusReporter> reporter;
    const Ref<PbString> name;
    const Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();
    std::atomic<int64_t> value = 0;
    std::atomic<bool> isAboutToShow = false;  // a thread will show the value, and has not read it yet

    CsCounterImp(CsStatusReporter* reporter, PbString* name) : reporter(reporter), name(name) { show(); }

    ~CsCounterImp() { csStatusReporterDelItem(reporter, name); }

    void show() PB_REQUIRES(monitor) { csStatusReporterSetItemInt(reporter, name, value); }
};

PB_DEFINE_TYPE(CsCounterImp, cs___CounterImp, cs, CS___COUNTER_IMP);

New<CsCounterImp> cs___CounterImpCreate(CsStatusReporter* rep, PbString* name) {
    PB_CHECK( rep );
    PB_CHECK( pbNameCamelCaseOk( name, PB_TRUE ) );
    return pb::make<CsCounterImp>(rep, name);
}

void cs___CounterImpHalt(CsCounterImp* imp) { PB_CHECK( imp ); }

New<PbString> cs___CounterImpName(CsCounterImp* imp) {
    PB_CHECK( imp );
    return imp->name;
}

int64_t cs___CounterImpValue(CsCounterImp* imp) {
    PB_CHECK( imp );
    return imp->value;
}

void cs___CounterImpModifyValue(CsCounterImp* imp, int64_t delta) {
    PB_CHECK( imp );
    if (delta == 0) return;
    int64_t before = imp->value.fetch_add(delta);
    PB_CHECK_AS("PB_INT_ADD_OK( imp->extValue, delta )", PB_INT_ADD_OK(before, delta));
    if (imp->isAboutToShow.exchange(true)) return;
    pb::Guard guard(imp->monitor);
    imp->isAboutToShow = false;
    imp->show();
    if (pbSignalHasSignalables(imp->updateSignal)) pb::renew(imp->updateSignal);
}

PB_UPDATE(cs___CounterImp, imp, Update, updateSignal, monitor);

struct CsCounter : pb::Object<CsCounter, cs___sort_CS_COUNTER> {
    Ref<CsCounterImp> imp;
};

PB_DEFINE_TYPE(CsCounter, csCounter, cs, CS_COUNTER);

New<CsCounter> csCounterCreate(CsStatusReporter* rep, PbString* name) {
    Ref<CsCounter> cnt = pb::make<CsCounter>();
    cnt->imp = cs___CounterImpCreate(rep, name);
    return cnt;
}

New<CsCounter> csCounterCreateCstr(CsStatusReporter* rep, const char* name, int64_t length) {
    return csCounterCreate(rep, Ref(pbStringCreateFromCstr(name, length)));
}

New<CsCounter> csCounterCreateWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length) {
    return csCounterCreate(rep, Ref(pbStringCreateFromWcstr(name, length)));
}

static CsCounterImp* impOf(CsCounter* cnt) {
    PB_CHECK( cnt );
    return cnt->imp;
}

New<PbString> csCounterName(CsCounter* cnt) { return cs___CounterImpName(impOf(cnt)); }

int64_t csCounterValue(CsCounter* cnt) { return cs___CounterImpValue(impOf(cnt)); }

void csCounterModifyValue(CsCounter* cnt, int64_t delta) { cs___CounterImpModifyValue(impOf(cnt), delta); }

void csCounterUpdateAddSignalable(CsCounter* cnt, PbSignalable* signalable) {
    cs___CounterImpUpdateAddSignalable(impOf(cnt), signalable);
}

void csCounterUpdateDelSignalable(CsCounter* cnt, PbSignalable* signalable) {
    cs___CounterImpUpdateDelSignalable(impOf(cnt), signalable);
}
