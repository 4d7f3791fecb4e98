// The options of module cs, which concern the system as a whole.
#pragma once
#include "pb/object/pb_object.h"

struct PbIdentifier;
struct PbStore;

extern "C" {
PB_TYPE(CsOptions, csOptions, cs, CS_OPTIONS);
New<CsOptions> csOptionsCreate(PbIdentifier* systemIdentifier);
New<CsOptions> csOptionsCreateFrom(CsOptions* source);
New<PbStore> csOptionsStore(CsOptions* opt);
New<CsOptions> csOptionsTryRestore(PbStore* store);  // null without a valid identifier

New<PbIdentifier> csOptionsSystemIdentifier(CsOptions* opt);
void csOptionsSetSystemIdentifier(CsOptions** opt, PbIdentifier* systemIdentifier);
New<PbString> csOptionsComment(CsOptions* opt);
int csOptionsHasComment(CsOptions* opt);
void csOptionsSetComment(CsOptions** opt, PbString* comment);
void csOptionsDelComment(CsOptions** opt);
int csOptionsIncludePrivateData(CsOptions* opt);  // whether the trace may show private data
void csOptionsSetIncludePrivateData(CsOptions** opt, int includePrivateData);
int csOptionsMaintenanceMode(CsOptions* opt);
void csOptionsSetMaintenanceMode(CsOptions** opt, int maintenanceMode);
}
