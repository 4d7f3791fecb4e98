// Sorts (the types of objects at run time) as objects, and aids for finding leaked objects. Sorts are static and never
// freed, so they are returned without a reference. Any thread may call. A null argument ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbVector;

extern "C" {
PB_TYPE(PbSort, pbSort, pb, PB_SORT);
PbModule* pbSortModule(PbSort* sort);  // null if it belongs to none
int pbSortHasModule(PbSort* sort);
New<PbString> pbSortName(PbSort* sort);

// The number of living objects, immortal ones excepted. It may be too high while other threads create and free some.
int64_t pbSortObjects(PbSort* sort);

// A snapshot holds the living objects, or the sorts that have some, of one sort, one module or all loaded modules. It
// is null unless the runtime was started with PB_RUNTIME_FLAG_OBJECT_DATABASE.
New<PbVector> pbSortSnapshot(PbSort* sort);
New<PbVector> pbModuleSnapshotSorts(PbModule* module);
New<PbVector> pbModuleSnapshotObjects(PbModule* module);
New<PbVector> pbRuntimeSnapshotSorts();
New<PbVector> pbRuntimeSnapshotObjects();

// Whether the runtime keeps those lists of living objects, and the lock that guards them. Its holder must not create or
// free an object. Lock and Unlock end the process if the lists are not kept.
int pb___ObjOdbEnabled();
void pb___ObjOdbLock();
void pb___ObjOdbUnlock();

// Every object has a log of text lines for debugging. AppendVector adds the text of each element. AppendCallStack adds
// the caller's stack (skip and maxLength as for pbStackTraceCreate) and an empty line. pb___ObjLog returns the lines as
// strings, or null if there are none.
void pb___ObjLogAppend(PbObj* thisObj, PbString* logMessage);
void pb___ObjLogAppendVector(PbObj* thisObj, PbVector* logMessages);
void pb___ObjLogAppendCallStack(PbObj* thisObj, int64_t skip, int64_t maxLength);
New<PbVector> pb___ObjLog(PbObj* thisObj);
}
