// The configuration of the whole running system as one store: "modules", "objects", "sorts" and "info". No callback of
// a module or sort may call these functions.
#pragma once
#include "pb/object/pb_object.h"

struct PbSignalable;
struct PbStore;

extern "C" {
int64_t csConfigSetConfig(PbStore* config);  // applies it: the new version
int64_t csConfigGather();                    // reads it anew from modules and objects
New<PbStore> csConfigConfig(int64_t* optionalVersion);
int64_t csConfigVersion();
void csConfigUpdateAddSignalable(PbSignalable* signalable);  // for the next version
void csConfigUpdateDelSignalable(PbSignalable* signalable);
void cs___ConfigStartup();
void cs___ConfigShutdown();
}
