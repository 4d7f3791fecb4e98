// The monitor keeps the status and the trace in the same order of changes. Inside it the status's region is taken, then
// the locks of module tr.
#include "cs/status/cs_status_reporter.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/text/pb_string.h"
#include "tr/tr_anchor.h"
#include "tr/tr_property_value.h"
#include "tr/tr_stream.h"

struct CsStatusReporter : pb::Object<CsStatusReporter, cs___sort_CS_STATUS_REPORTER> {
    Ref<TrStream> trace = trStreamCreateCstr("CS_STATUS_REPORTER", -1);
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<CsStatus> status = cs___StatusCreate();
};

PB_DEFINE_TYPE(CsStatusReporter, csStatusReporter, cs, CS_STATUS_REPORTER);

static PbString* upName;

void cs___StatusReporterStartup() { upName = pb::string("csUp").obj; }

void cs___StatusReporterShutdown() { pb::drop(upName); }

New<CsStatusReporter> csStatusReporterCreate(TrAnchor* optionalAnchor) {
    Ref<CsStatusReporter> rep = pb::make<CsStatusReporter>();
    trAnchorComplete(optionalAnchor, rep->trace);
    return rep;
}

void csStatusReporterTraceCompleteAnchor(CsStatusReporter* rep, TrAnchor* anchor) {
    PB_CHECK( rep );
    trAnchorComplete(anchor, rep->trace);
}

New<CsStatus> csStatusReporterStatus(CsStatusReporter* rep) {
    PB_CHECK( rep );
    return rep->status;
}

New<CsStatusItem> csStatusReporterItem(CsStatusReporter* rep, PbString* name) {
    PB_CHECK( rep );
    return csStatusItemsItem(Ref(csStatusItems(rep->status)), name);
}

int csStatusReporterHasItem(CsStatusReporter* rep, PbString* name) {
    return Ref(csStatusReporterItem(rep, name)) != nullptr;
}

void csStatusReporterSetItem(CsStatusReporter* rep, PbString* name, CsStatusItem* item) {
    PB_CHECK( rep );
    Ref<TrPropertyValue> value = csStatusItemToTrPropertyValue(item);
    pb::Guard guard(rep->monitor);
    cs___StatusSetItem(rep->status, name, item);
    trStreamSetProperty(rep->trace, name, value);
}

void csStatusReporterDelItem(CsStatusReporter* rep, PbString* name) {
    PB_CHECK( rep );
    pb::Guard guard(rep->monitor);
    cs___StatusDelItem(rep->status, name);
    trStreamDelProperty(rep->trace, name);
}

void csStatusReporterSetUp(CsStatusReporter* rep, int up) { csStatusReporterSetItemBool(rep, upName, up); }

#define NAMED_BY_TEXT(Result, function, Kind, ...)                                                                    \
    Result function##Cstr##Kind(CsStatusReporter* rep, const char* name, int64_t length __VA_OPT__(, ) __VA_ARGS__) { \
        return function##Kind(rep, Ref(pbStringCreateFromCstr(name, length)) __VA_OPT__(, value));                    \
    }                                                                                                                 \
    Result function##Wcstr##Kind(CsStatusReporter* rep, const wchar_t* name,                                          \
                                 int64_t length __VA_OPT__(, ) __VA_ARGS__) {                                         \
        return function##Kind(rep, Ref(pbStringCreateFromWcstr(name, length)) __VA_OPT__(, value));                   \
    }
NAMED_BY_TEXT(New<CsStatusItem>, csStatusReporterItem, )
NAMED_BY_TEXT(int, csStatusReporterHasItem, )
NAMED_BY_TEXT(void, csStatusReporterDelItem, )
NAMED_BY_TEXT(void, csStatusReporterSetItem, , CsStatusItem* value)

#define SETTERS(Kind, Value)                                                                 \
    void csStatusReporterSetItem##Kind(CsStatusReporter* rep, PbString* name, Value value) { \
        csStatusReporterSetItem(rep, name, Ref(csStatusItemCreate##Kind(value)));            \
    }                                                                                        \
    NAMED_BY_TEXT(void, csStatusReporterSetItem, Kind, Value value)
SETTERS(Bool, int)
SETTERS(Int, int64_t)
SETTERS(String, PbString*)
SETTERS(Buffer, PbBuffer*)
SETTERS(Store, PbStore*)

#define LIST(...) __VA_ARGS__
#define FORMAT_SETTERS(Form, parameters, ...)                                                                         \
    void csStatusReporterSetItem##Form##StringFormat(CsStatusReporter* rep, LIST parameters, PbString* format, ...) { \
        Ref<PbString> value;                                                                                          \
        PB_WITH_ARGS(format, value = pbStringCreateFromFormatArgList(format, args));                                  \
        csStatusReporterSetItem##Form##String(rep, __VA_ARGS__, value);                                               \
    }                                                                                                                 \
    void csStatusReporterSetItem##Form##StringFormatCstr(CsStatusReporter* rep, LIST parameters, const char* format,  \
                                                         int64_t formatLength, ...) {                                 \
        Ref<PbString> value;                                                                                          \
        PB_WITH_ARGS(formatLength, value = pbStringCreateFromFormatCstrArgList(format, formatLength, args));          \
        csStatusReporterSetItem##Form##String(rep, __VA_ARGS__, value);                                               \
    }                                                                                                                 \
    void csStatusReporterSetItem##Form##StringFormatWcstr(CsStatusReporter* rep, LIST parameters,                     \
                                                          const wchar_t* format, int64_t formatLength, ...) {         \
        Ref<PbString> value;                                                                                          \
        PB_WITH_ARGS(formatLength, value = pbStringCreateFromFormatWcstrArgList(format, formatLength, args));         \
        csStatusReporterSetItem##Form##String(rep, __VA_ARGS__, value);                                               \
    }
FORMAT_SETTERS(, (PbString * name), name)
FORMAT_SETTERS(Cstr, (const char* name, int64_t length), name, length)
FORMAT_SETTERS(Wcstr, (const wchar_t* name, int64_t length), name, length)
