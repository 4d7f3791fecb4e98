// The monitor keeps the status and the trace in the same order of changes. Inside it the status's region is taken, then
// the locks of module tr.
#include "cs/status/cs_status_reporter.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/text/pb_string.h"
#include "pb/object/pb_record.h"
#include "tr/tr_anchor.h"
#include "tr/tr_property_value.h"
#include "tr/tr_stream.h"

// Joins a status with the trace stream that mirrors it. Nothing here calls cs___StatusSetEnd, so
// followers who keep the status after the reporter is gone see no end.
struct CsStatusReporter : pb::Object<CsStatusReporter, cs___sort_CS_STATUS_REPORTER> {
    Ref<TrStream> trace = tr::stream("CS_STATUS_REPORTER");
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<CsStatus> status = cs___StatusCreate();
};

PB_DEFINE_TYPE(CsStatusReporter, csStatusReporter, cs, CS_STATUS_REPORTER);

// A plain pointer and not a Ref, so no destructor of a global runs at exit. It holds its string
// from startup to shutdown, and csStatusReporterSetUp may be called only between the two.
static PbString* upName;

void cs___StatusReporterStartup() { upName = pb::string("csUp").obj; }

void cs___StatusReporterShutdown() { pb::drop(upName); }

New<CsStatusReporter> csStatusReporterCreate(TrAnchor* optionalAnchor) {
    Ref<CsStatusReporter> rep = pb::make<CsStatusReporter>();
    // The field's initializer has already opened the stream, so the anchor is tied to it before
    // the caller gets the reporter. The anchor is handed on as it came, null included.
    trAnchorComplete(optionalAnchor, rep->trace);
    return rep;
}

void csStatusReporterTraceCompleteAnchor(CsStatusReporter* rep, TrAnchor* anchor) {
    PB_CHECK( rep );
    trAnchorComplete(anchor, rep->trace);
}

PB_GET(csStatusReporter, rep, Status, status);

New<CsStatusItem> csStatusReporterItem(CsStatusReporter* rep, PbString* name) {
    PB_CHECK( rep );
    // Looks in a snapshot and doesn't take the monitor, so it may see a write whose trace property
    // is not yet set. Another thread may replace the item at once, but the returned object keeps
    // its value.
    return csStatusItemsItem(Ref(csStatusItems(rep->status)), name);
}

int csStatusReporterHasItem(CsStatusReporter* rep, PbString* name) {
    // True for that moment only: the item may be gone before a second call fetches it. A caller
    // who needs the value should fetch it once and test for null.
    return Ref(csStatusReporterItem(rep, name)) != nullptr;
}

// The other setters all end here, whatever the form of their name and value; they only build the
// string and the item.
void csStatusReporterSetItem(CsStatusReporter* rep, PbString* name, CsStatusItem* item) {
    PB_CHECK( rep );
    // Converted before the monitor is taken, so this work doesn't hold up other writers. A null
    // item ends the process here, before status or trace has changed.
    Ref<TrPropertyValue> value = csStatusItemToTrPropertyValue(item);
    // Without the monitor, two threads that set the same name to 1 and 2 could leave 2 in the
    // status and 1 in the trace.
    pb::Guard guard(rep->monitor);
    // With the status first, a bad name or an ended status stops the call before it reaches the
    // trace.
    cs___StatusSetItem(rep->status, name, item);
    trStreamSetProperty(rep->trace, name, value);
}

void csStatusReporterDelItem(CsStatusReporter* rep, PbString* name) {
    PB_CHECK( rep );
    // The same monitor as for setting, so when one thread sets a name and another deletes it, the
    // item ends up in both status and trace or in neither.
    pb::Guard guard(rep->monitor);
    cs___StatusDelItem(rep->status, name);
    trStreamDelProperty(rep->trace, name);
}

// Takes the path of any boolean item, so an up of 5 is kept as true.
void csStatusReporterSetUp(CsStatusReporter* rep, int up) { csStatusReporterSetItemBool(rep, upName, up); }

void csStatusReporterSetItemBool(CsStatusReporter* rep, PbString* name, int value) {
    csStatusReporterSetItem(rep, name, Ref(csStatusItemCreateBool(value)));
}

void csStatusReporterSetItemInt(CsStatusReporter* rep, PbString* name, int64_t value) {
    csStatusReporterSetItem(rep, name, Ref(csStatusItemCreateInt(value)));
}

void csStatusReporterSetItemString(CsStatusReporter* rep, PbString* name, PbString* value) {
    // A null value ends the process in the create function; it doesn't remove the item, which is
    // what csStatusReporterDelItem is for.
    csStatusReporterSetItem(rep, name, Ref(csStatusItemCreateString(value)));
}

void csStatusReporterSetItemBuffer(CsStatusReporter* rep, PbString* name, PbBuffer* value) {
    csStatusReporterSetItem(rep, name, Ref(csStatusItemCreateBuffer(value)));
}

void csStatusReporterSetItemStore(CsStatusReporter* rep, PbString* name, PbStore* value) {
    csStatusReporterSetItem(rep, name, Ref(csStatusItemCreateStore(value)));
}

void csStatusReporterSetItemStringFormat(CsStatusReporter* rep, PbString* name, PbString* format, ...) {
    Ref<PbString> value;
    // PB_WITH_ARGS gets the last named parameter, after which the variable arguments begin, and
    // provides args. The text is complete before the monitor is taken.
    PB_WITH_ARGS(format, value = pbStringCreateFromFormatArgList(format, args));
    csStatusReporterSetItemString(rep, name, value);
}

void csStatusReporterSetItemStringFormatCstr(CsStatusReporter* rep, PbString* name, const char* format,
                                             int64_t formatLength, ...) {
    Ref<PbString> value;
    // The last named parameter is formatLength here, not format; the macro must get that one to
    // find the arguments.
    PB_WITH_ARGS(formatLength, value = pbStringCreateFromFormatCstrArgList(format, formatLength, args));
    csStatusReporterSetItemString(rep, name, value);
}

void csStatusReporterSetItemStringFormatWcstr(CsStatusReporter* rep, PbString* name, const wchar_t* format,
                                              int64_t formatLength, ...) {
    Ref<PbString> value;
    // The format is wide, but the result is a PbString like any other, so the rest of the path is
    // shared.
    PB_WITH_ARGS(formatLength, value = pbStringCreateFromFormatWcstrArgList(format, formatLength, args));
    csStatusReporterSetItemString(rep, name, value);
}

// With the name as a C string.
New<CsStatusItem> csStatusReporterItemCstr(CsStatusReporter* rep, const char* name, int64_t length) {
    return csStatusReporterItem(rep, Ref(pbStringCreateFromCstr(name, length)));
}

int csStatusReporterHasItemCstr(CsStatusReporter* rep, const char* name, int64_t length) {
    return csStatusReporterHasItem(rep, Ref(pbStringCreateFromCstr(name, length)));
}

void csStatusReporterDelItemCstr(CsStatusReporter* rep, const char* name, int64_t length) {
    // The name is not checked here but in csStatusItemsDelItem, at the far end of the call.
    csStatusReporterDelItem(rep, Ref(pbStringCreateFromCstr(name, length)));
}

void csStatusReporterSetItemCstr(CsStatusReporter* rep, const char* name, int64_t length, CsStatusItem* item) {
    csStatusReporterSetItem(rep, Ref(pbStringCreateFromCstr(name, length)), item);
}

void csStatusReporterSetItemCstrBool(CsStatusReporter* rep, const char* name, int64_t length, int value) {
    csStatusReporterSetItemBool(rep, Ref(pbStringCreateFromCstr(name, length)), value);
}

void csStatusReporterSetItemCstrInt(CsStatusReporter* rep, const char* name, int64_t length, int64_t value) {
    csStatusReporterSetItemInt(rep, Ref(pbStringCreateFromCstr(name, length)), value);
}

// Also the last step of the three formatted setters below, which bring their finished text as
// value.
void csStatusReporterSetItemCstrString(CsStatusReporter* rep, const char* name, int64_t length, PbString* value) {
    csStatusReporterSetItemString(rep, Ref(pbStringCreateFromCstr(name, length)), value);
}

void csStatusReporterSetItemCstrBuffer(CsStatusReporter* rep, const char* name, int64_t length, PbBuffer* value) {
    csStatusReporterSetItemBuffer(rep, Ref(pbStringCreateFromCstr(name, length)), value);
}

void csStatusReporterSetItemCstrStore(CsStatusReporter* rep, const char* name, int64_t length, PbStore* value) {
    csStatusReporterSetItemStore(rep, Ref(pbStringCreateFromCstr(name, length)), value);
}

void csStatusReporterSetItemCstrStringFormat(CsStatusReporter* rep, const char* name, int64_t length, PbString* format,
                                             ...) {
    Ref<PbString> value;
    PB_WITH_ARGS(format, value = pbStringCreateFromFormatArgList(format, args));
    csStatusReporterSetItemCstrString(rep, name, length, value);
}

// length belongs to the name and formatLength to the format. With the name "abcd" and a length of
// 2 the item is called "ab", whatever formatLength is.
void csStatusReporterSetItemCstrStringFormatCstr(CsStatusReporter* rep, const char* name, int64_t length,
                                                 const char* format, int64_t formatLength, ...) {
    Ref<PbString> value;
    PB_WITH_ARGS(formatLength, value = pbStringCreateFromFormatCstrArgList(format, formatLength, args));
    csStatusReporterSetItemCstrString(rep, name, length, value);
}

void csStatusReporterSetItemCstrStringFormatWcstr(CsStatusReporter* rep, const char* name, int64_t length,
                                                  const wchar_t* format, int64_t formatLength, ...) {
    Ref<PbString> value;
    PB_WITH_ARGS(formatLength, value = pbStringCreateFromFormatWcstrArgList(format, formatLength, args));
    csStatusReporterSetItemCstrString(rep, name, length, value);
}

// With the name as a wide C string.
New<CsStatusItem> csStatusReporterItemWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length) {
    // Wide names become a PbString too, so an item set under a narrow name is found under the same
    // name in wide characters.
    return csStatusReporterItem(rep, Ref(pbStringCreateFromWcstr(name, length)));
}

int csStatusReporterHasItemWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length) {
    return csStatusReporterHasItem(rep, Ref(pbStringCreateFromWcstr(name, length)));
}

void csStatusReporterDelItemWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length) {
    csStatusReporterDelItem(rep, Ref(pbStringCreateFromWcstr(name, length)));
}

void csStatusReporterSetItemWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length, CsStatusItem* item) {
    csStatusReporterSetItem(rep, Ref(pbStringCreateFromWcstr(name, length)), item);
}

void csStatusReporterSetItemWcstrBool(CsStatusReporter* rep, const wchar_t* name, int64_t length, int value) {
    csStatusReporterSetItemBool(rep, Ref(pbStringCreateFromWcstr(name, length)), value);
}

void csStatusReporterSetItemWcstrInt(CsStatusReporter* rep, const wchar_t* name, int64_t length, int64_t value) {
    csStatusReporterSetItemInt(rep, Ref(pbStringCreateFromWcstr(name, length)), value);
}

// The formatted setters with a wide name end up here, so the name is converted in this one place
// for them.
void csStatusReporterSetItemWcstrString(CsStatusReporter* rep, const wchar_t* name, int64_t length, PbString* value) {
    csStatusReporterSetItemString(rep, Ref(pbStringCreateFromWcstr(name, length)), value);
}

void csStatusReporterSetItemWcstrBuffer(CsStatusReporter* rep, const wchar_t* name, int64_t length, PbBuffer* value) {
    csStatusReporterSetItemBuffer(rep, Ref(pbStringCreateFromWcstr(name, length)), value);
}

void csStatusReporterSetItemWcstrStore(CsStatusReporter* rep, const wchar_t* name, int64_t length, PbStore* value) {
    csStatusReporterSetItemStore(rep, Ref(pbStringCreateFromWcstr(name, length)), value);
}

void csStatusReporterSetItemWcstrStringFormat(CsStatusReporter* rep, const wchar_t* name, int64_t length,
                                              PbString* format, ...) {
    Ref<PbString> value;
    PB_WITH_ARGS(format, value = pbStringCreateFromFormatArgList(format, args));
    csStatusReporterSetItemWcstrString(rep, name, length, value);
}

// Name and format may differ in character width, since each has its own conversion: here the name
// is wide and the format narrow.
void csStatusReporterSetItemWcstrStringFormatCstr(CsStatusReporter* rep, const wchar_t* name, int64_t length,
                                                  const char* format, int64_t formatLength, ...) {
    Ref<PbString> value;
    PB_WITH_ARGS(formatLength, value = pbStringCreateFromFormatCstrArgList(format, formatLength, args));
    csStatusReporterSetItemWcstrString(rep, name, length, value);
}

// The arguments must fit the format, as the ellipsis carries no types that could be checked
// against it.
void csStatusReporterSetItemWcstrStringFormatWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length,
                                                   const wchar_t* format, int64_t formatLength, ...) {
    Ref<PbString> value;
    PB_WITH_ARGS(formatLength, value = pbStringCreateFromFormatWcstrArgList(format, formatLength, args));
    csStatusReporterSetItemWcstrString(rep, name, length, value);
}
