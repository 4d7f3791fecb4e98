// The settings of a map stack: which object does its mapping. They are a value: any thread may read them, and a setter
// copies shared options first. A null argument, or a name that no configured object can have, ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
PB_TYPE(InMapOptions, inMapOptions, in, IN_MAP_OPTIONS);
New<InMapOptions> inMapOptionsCreate();
New<InMapOptions> inMapOptionsCreateFrom(InMapOptions* source);
New<PbStore> inMapOptionsStore(InMapOptions* opt);
New<InMapOptions> inMapOptionsRestore(PbStore* store);  // an invalid name is left out

// The back end itself, or null. It goes before the name, and is never stored.
New<PbObj> inMapOptionsBackendStack(InMapOptions* opt);
int inMapOptionsHasBackendStack(InMapOptions* opt);
void inMapOptionsSetBackendStack(Ref<InMapOptions>* opt, PbObj* backendStack);
void inMapOptionsDelBackendStack(Ref<InMapOptions>* opt);

// The name of a configured back end, or null.
New<PbString> inMapOptionsBackendStackName(InMapOptions* opt);
int inMapOptionsHasBackendStackName(InMapOptions* opt);
void inMapOptionsSetBackendStackName(Ref<InMapOptions>* opt, PbString* name);
void inMapOptionsDelBackendStackName(Ref<InMapOptions>* opt);
}
