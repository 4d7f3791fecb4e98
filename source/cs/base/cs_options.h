// The options of module cs, which concern the system as a whole.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too.
#pragma once
#include "pb/object/pb_object.h"

struct PbIdentifier;
struct PbStore;

extern "C" {
PB_TYPE(CsOptions, csOptions, cs, CS_OPTIONS);

// The new options have no comment, and both flags are false.
New<CsOptions> csOptionsCreate(PbIdentifier* systemIdentifier);
New<CsOptions> csOptionsCreateFrom(CsOptions* source);
New<PbStore> csOptionsStore(CsOptions* opt);

// Returns null if the store has no valid "systemIdentifier".
New<CsOptions> csOptionsTryRestore(PbStore* store);

New<PbIdentifier> csOptionsSystemIdentifier(CsOptions* opt);
void csOptionsSetSystemIdentifier(Ref<CsOptions>* opt, PbIdentifier* systemIdentifier);

// Null if there is none.
New<PbString> csOptionsComment(CsOptions* opt);
int csOptionsHasComment(CsOptions* opt);
void csOptionsSetComment(Ref<CsOptions>* opt, PbString* comment);
void csOptionsDelComment(Ref<CsOptions>* opt);

// Whether the trace of the whole configuration shows private data.
int csOptionsIncludePrivateData(CsOptions* opt);
void csOptionsSetIncludePrivateData(Ref<CsOptions>* opt, int includePrivateData);

// Module cs only publishes this, as csModuleMaintenanceModeActive and as a status item.
int csOptionsMaintenanceMode(CsOptions* opt);
void csOptionsSetMaintenanceMode(Ref<CsOptions>* opt, int maintenanceMode);
}
