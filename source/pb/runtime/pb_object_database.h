// The object database: lists of all living objects by sort and module, for snapshots and leak reports. It is kept only
// with PB_RUNTIME_FLAG_OBJECT_DATABASE. This header is for the object core; any thread may call.
#pragma once
#include <vector>
#include "pb/object/pb_object.h"

namespace pb {
// Once the database has been on, objects may be in its lists, even after shutdown.
extern bool databaseWasOn;

// For an object that is being made, and one that is being freed. Leaving is harmless if it was never entered.
void enterDatabase(PbObj* obj);
void leaveDatabase(PbObj* obj);

// The sorts of a module that have living objects, also when the database is off.
std::vector<PbSort*> livingSorts(PbModule* module);

// Frees the lines that pb___ObjLogAppend has attached to the object.
void freeLog(PbObj* obj);
}  // namespace pb
