// A random name of 128 bits, written as 32 digits 0-9 and A-F.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;

extern "C" {
PB_TYPE(PbIdentifier, pbIdentifier, pb, PB_IDENTIFIER);
New<PbIdentifier> pbIdentifierCreate();
New<PbIdentifier> pbIdentifierTryCreateFromString(PbString* pbs);  // null if it is no identifier
New<PbIdentifier> pbIdentifierTryCreateFromBuffer(PbBuffer* buf);
New<PbString> pbIdentifierString(PbIdentifier* id);
New<PbBuffer> pbIdentifierBuffer(PbIdentifier* id);
uint64_t pb___IdentifierHash(PbIdentifier* id);  // the same for equal ones
}
