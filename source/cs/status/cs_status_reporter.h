// The writing side of a status. A component keeps a reporter and hands out its CsStatus. The reporter's trace stream
// shows each item as a property.
//
// Any thread may call. Each Set and Del wakes those who follow the status, even if nothing changes. A name must be in
// camelCase (pbNameCamelCaseOk); any other ends the process. A length of -1 means that a text ends with a zero.
#pragma once
#include "cs/status/cs_status.h"

struct TrAnchor;

extern "C" {
PB_TYPE(CsStatusReporter, csStatusReporter, cs, CS_STATUS_REPORTER);
New<CsStatusReporter> csStatusReporterCreate(TrAnchor* optionalAnchor);
void csStatusReporterTraceCompleteAnchor(CsStatusReporter* rep, TrAnchor* anchor);

// Always the same status, which may outlive the reporter.
New<CsStatus> csStatusReporterStatus(CsStatusReporter* rep);

// These return null if there is no item of that name.
New<CsStatusItem> csStatusReporterItem(CsStatusReporter* rep, PbString* name);
New<CsStatusItem> csStatusReporterItemCstr(CsStatusReporter* rep, const char* name, int64_t length);
New<CsStatusItem> csStatusReporterItemWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length);

int csStatusReporterHasItem(CsStatusReporter* rep, PbString* name);
int csStatusReporterHasItemCstr(CsStatusReporter* rep, const char* name, int64_t length);
int csStatusReporterHasItemWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length);

void csStatusReporterDelItem(CsStatusReporter* rep, PbString* name);
void csStatusReporterDelItemCstr(CsStatusReporter* rep, const char* name, int64_t length);
void csStatusReporterDelItemWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length);

// Sets the boolean item "csUp".
void csStatusReporterSetUp(CsStatusReporter* rep, int up);

// These add an item or replace the one of that name. The formats are those of pbStringCreateFromFormat.
void csStatusReporterSetItem(CsStatusReporter* rep, PbString* name, CsStatusItem* item);
void csStatusReporterSetItemBool(CsStatusReporter* rep, PbString* name, int value);
void csStatusReporterSetItemInt(CsStatusReporter* rep, PbString* name, int64_t value);
void csStatusReporterSetItemString(CsStatusReporter* rep, PbString* name, PbString* value);
void csStatusReporterSetItemStringFormat(CsStatusReporter* rep, PbString* name, PbString* format, ...);
void csStatusReporterSetItemStringFormatCstr(CsStatusReporter* rep, PbString* name, const char* format,
                                             int64_t formatLength, ...);
void csStatusReporterSetItemStringFormatWcstr(CsStatusReporter* rep, PbString* name, const wchar_t* format,
                                              int64_t formatLength, ...);
void csStatusReporterSetItemBuffer(CsStatusReporter* rep, PbString* name, PbBuffer* value);
void csStatusReporterSetItemStore(CsStatusReporter* rep, PbString* name, PbStore* value);

// The same, with the name as a C string.
void csStatusReporterSetItemCstr(CsStatusReporter* rep, const char* name, int64_t length, CsStatusItem* item);
void csStatusReporterSetItemCstrBool(CsStatusReporter* rep, const char* name, int64_t length, int value);
void csStatusReporterSetItemCstrInt(CsStatusReporter* rep, const char* name, int64_t length, int64_t value);
void csStatusReporterSetItemCstrString(CsStatusReporter* rep, const char* name, int64_t length, PbString* value);
void csStatusReporterSetItemCstrStringFormat(CsStatusReporter* rep, const char* name, int64_t length, PbString* format,
                                             ...);
void csStatusReporterSetItemCstrStringFormatCstr(CsStatusReporter* rep, const char* name, int64_t length,
                                                 const char* format, int64_t formatLength, ...);
void csStatusReporterSetItemCstrStringFormatWcstr(CsStatusReporter* rep, const char* name, int64_t length,
                                                  const wchar_t* format, int64_t formatLength, ...);
void csStatusReporterSetItemCstrBuffer(CsStatusReporter* rep, const char* name, int64_t length, PbBuffer* value);
void csStatusReporterSetItemCstrStore(CsStatusReporter* rep, const char* name, int64_t length, PbStore* value);

// The same, with the name as a wide C string.
void csStatusReporterSetItemWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length, CsStatusItem* item);
void csStatusReporterSetItemWcstrBool(CsStatusReporter* rep, const wchar_t* name, int64_t length, int value);
void csStatusReporterSetItemWcstrInt(CsStatusReporter* rep, const wchar_t* name, int64_t length, int64_t value);
void csStatusReporterSetItemWcstrString(CsStatusReporter* rep, const wchar_t* name, int64_t length, PbString* value);
void csStatusReporterSetItemWcstrStringFormat(CsStatusReporter* rep, const wchar_t* name, int64_t length,
                                              PbString* format, ...);
void csStatusReporterSetItemWcstrStringFormatCstr(CsStatusReporter* rep, const wchar_t* name, int64_t length,
                                                  const char* format, int64_t formatLength, ...);
void csStatusReporterSetItemWcstrStringFormatWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length,
                                                   const wchar_t* format, int64_t formatLength, ...);
void csStatusReporterSetItemWcstrBuffer(CsStatusReporter* rep, const wchar_t* name, int64_t length, PbBuffer* value);
void csStatusReporterSetItemWcstrStore(CsStatusReporter* rep, const wchar_t* name, int64_t length, PbStore* value);

void cs___StatusReporterStartup();
void cs___StatusReporterShutdown();
}
