// The status of a component, for those who follow it: a set of named items that changes over time. Register with the
// update signal first, then read the items, and do both again at each change. The component writes its status through a
// CsStatusReporter. Any thread may call.
#pragma once
#include "cs/status/cs_status_items.h"

struct PbSignalable;

extern "C" {
PB_TYPE(CsStatus, csStatus, cs, CS_STATUS);

// The items as they are now. Later changes don't alter the result.
New<CsStatusItems> csStatusItems(CsStatus* stat);

// One wake-up, at the next write or at the end. A write counts even if it leaves the items as they were.
void csStatusUpdateAddSignalable(CsStatus* stat, PbSignalable* signalable);
void csStatusUpdateDelSignalable(CsStatus* stat, PbSignalable* signalable);

// Whether the writer has ended the status, so that it will never change again. Freeing a reporter does not end it.
int csStatusEnd(CsStatus* stat);
void csStatusEndAddSignalable(CsStatus* stat, PbSignalable* signalable);
void csStatusEndDelSignalable(CsStatus* stat, PbSignalable* signalable);

// For the writer. Any of these calls after SetEnd ends the process.
New<CsStatus> cs___StatusCreate();
void cs___StatusSetItem(CsStatus* stat, PbString* name, CsStatusItem* item);
void cs___StatusDelItem(CsStatus* stat, PbString* name);
void cs___StatusSetItems(CsStatus* stat, CsStatusItems* items);
void cs___StatusSetEnd(CsStatus* stat);
}
