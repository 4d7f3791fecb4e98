// Sorts as objects, and snapshots of what lives. Snapshots are null unless the runtime lists its living objects.
#pragma once
#include "pb/object/pb_object.h"

struct PbVector;

extern "C" {
PB_TYPE(PbSort, pbSort, pb, PB_SORT);
PbModule* pbSortModule(PbSort* sort);
int pbSortHasModule(PbSort* sort);
New<PbString> pbSortName(PbSort* sort);
int64_t pbSortObjects(PbSort* sort);  // how many live
New<PbVector> pbSortSnapshot(PbSort* sort);

New<PbVector> pbModuleSnapshotSorts(PbModule* module);
New<PbVector> pbModuleSnapshotObjects(PbModule* module);
New<PbVector> pbRuntimeSnapshotSorts();
New<PbVector> pbRuntimeSnapshotObjects();

int pb___ObjOdbEnabled();
void pb___ObjOdbLock();
void pb___ObjOdbUnlock();

void pb___ObjLogAppend(PbObj* thisObj, PbString* logMessage);
void pb___ObjLogAppendVector(PbObj* thisObj, PbVector* logMessages);
void pb___ObjLogAppendCallStack(PbObj* thisObj, int64_t skip, int64_t maxLength);
New<PbVector> pb___ObjLog(PbObj* thisObj);  // null when it is empty
}
