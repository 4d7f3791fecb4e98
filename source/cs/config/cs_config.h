// The configuration of the whole running system as one store, with the members "modules", "objects", "sorts" and
// "info". Each change of this store gets the next version number.
//
// Once the module has begun to stop, the last configuration stays: it can still be saved, but neither applied nor
// gathered anew.
//
// Any thread may call. One lock is held while a configuration is applied or gathered, so no callback of a module or
// sort may call these functions.
#pragma once
#include "pb/object/pb_object.h"

struct PbSignalable;
struct PbStore;

extern "C" {
// Applies a configuration and returns the new version. It runs no updates (cs_update_table.h).
//
// Modules come first; one that is not listed gets an empty configuration. Then the objects are changed, in one batch of
// the object table. An object that exists with the same name and sort is configured anew. Others are created, or
// wrapped if that fails. An empty entry leaves its object as it is. An object without a valid entry is deleted, unless
// it is protected.
int64_t csConfigSetConfig(PbStore* config);

// Reads the configuration anew from the modules and the object table, and returns the new version.
int64_t csConfigGather();

// The configuration as last applied or gathered, private data included, but with the objects that the table has now.
// Other changes that were made directly to an object show only after csConfigGather. Asking for the version is cheap
// while the table stays the same.
New<PbStore> csConfigConfig(int64_t* optionalVersion);
int64_t csConfigVersion();

// One wake-up, at the next version.
void csConfigUpdateAddSignalable(PbSignalable* signalable);
void csConfigUpdateDelSignalable(PbSignalable* signalable);

// Steps of the module's start-up and shutdown. Halt comes before that of the object table, which empties it.
void cs___ConfigStartup();
void cs___ConfigHalt();
void cs___ConfigShutdown();
}
