// A random name of 128 bits, written as 32 digits 0-9 and A-F. Identifiers are ordered as their texts are. An
// identifier never changes, and any thread may use it. A null argument ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;

extern "C" {
PB_TYPE(PbIdentifier, pbIdentifier, pb, PB_IDENTIFIER);
New<PbIdentifier> pbIdentifierCreate();

// These return null unless the text is exactly 32 such digits; small letters are refused. A buffer holds the text in
// ASCII, not the 16 bytes.
New<PbIdentifier> pbIdentifierTryCreateFromString(PbString* pbs);
New<PbIdentifier> pbIdentifierTryCreateFromBuffer(PbBuffer* buf);

New<PbString> pbIdentifierString(PbIdentifier* id);
New<PbBuffer> pbIdentifierBuffer(PbIdentifier* id);  // the text in ASCII
uint64_t pb___IdentifierHash(PbIdentifier* id);      // equal identifiers have the same hash
}
