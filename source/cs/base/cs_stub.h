// A configurable object that does nothing but keep its configuration, whatever that is.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
PB_TYPE(CsStub, csStub, cs, CS_STUB);
New<CsStub> csStubCreate();
New<PbStore> csStubConfig(CsStub* stub);
void csStubSetConfig(CsStub* stub, PbStore* config);

void cs___StubCsStartup();
void cs___StubCsShutdown();
}
