// The status of a component, for those who follow it. Every change asserts the update signal once: register first, then
// read the items, and do so again at each change. A component writes its status through a CsStatusReporter.
#pragma once
#include "cs/status/cs_status_items.h"

struct PbSignalable;

extern "C" {
PB_TYPE(CsStatus, csStatus, cs, CS_STATUS);
New<CsStatusItems> csStatusItems(CsStatus* stat);  // as they are now; later changes don't alter them
void csStatusUpdateAddSignalable(CsStatus* stat, PbSignalable* signalable);
void csStatusUpdateDelSignalable(CsStatus* stat, PbSignalable* signalable);
int csStatusEnd(CsStatus* stat);  // whether it will never change again
void csStatusEndAddSignalable(CsStatus* stat, PbSignalable* signalable);
void csStatusEndDelSignalable(CsStatus* stat, PbSignalable* signalable);

// For the writer.
New<CsStatus> cs___StatusCreate();
void cs___StatusSetItem(CsStatus* stat, PbString* name, CsStatusItem* item);
void cs___StatusDelItem(CsStatus* stat, PbString* name);
void cs___StatusSetItems(CsStatus* stat, CsStatusItems* items);
void cs___StatusSetEnd(CsStatus* stat);
}
