// A configurable object that does nothing but keep its configuration, whatever that is. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
PB_TYPE(CsStub, csStub, cs, CS_STUB);
New<CsStub> csStubCreate();

// Empty at first, never null.
New<PbStore> csStubConfig(CsStub* stub);
void csStubSetConfig(CsStub* stub, PbStore* config);

// These register the sort as configurable, and take that back.
void cs___StubCsStartup();
void cs___StubCsShutdown();
}
