// Stores as lines of text, one for each value and each empty store: a.b=value, a.c.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbLineSink;
struct PbLineSource;
struct PbStore;
struct PbVector;

extern "C" {
New<PbVector> pbStoreLegacyTextEncodeToStringVector(PbStore* store);
New<PbStore> pbStoreLegacyTextDecodeFromStringVector(PbVector* vec);  // drops the lines that it cannot read
int pbStoreLegacyTextTryEncodeToLineSink(PbStore* store, PbLineSink* lineSink);
New<PbStore> pbStoreLegacyTextTryDecodeFromLineSource(PbLineSource* lineSource);
New<PbBuffer> pbStoreLegacyTextTryEncodeToBuffer(PbStore* store, int64_t charset, int64_t charsetFlags,
                                                 int64_t nlfFlags);
New<PbStore> pbStoreLegacyTextTryDecodeFromBuffer(PbBuffer* buf, int64_t charset, int64_t charsetFlags,
                                                  int64_t nlfFlags);

New<PbString> pb___StoreAddressEscape(PbString* address);
New<PbString> pb___StoreAddressUnescape(PbString* address);
New<PbString> pb___StoreValueEscape(PbString* value);
New<PbString> pb___StoreValueUnescape(PbString* value);
void pb___StoreLegacyTextEncodeToStringVector(PbStore* store, PbString* prefix, PbVector** vec);
void pb___StoreLegacyTextEncodeToLineSink(PbStore* store, PbString* prefix, PbLineSink* lineSink);
New<PbStore> pb___StoreLegacyTextDecodeFromStringVector(PbVector* vec, int64_t depth);
}

namespace pb {
// Whether every line that is not blank has a member. Decoding alone would also accept what is no store at all.
bool isLegacyText(PbBuffer* buf);
}  // namespace pb
