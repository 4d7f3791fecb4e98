// Stores as lines of text, one for each value ("a.b=value") and one for each empty store ("a.c."). Decoding skips lines
// that it can't read, and whatever is nested more than 100 deep. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbLineSink;
struct PbLineSource;
struct PbStore;
struct PbVector;

extern "C" {
// One string for each line. Neither returns null. A vector that holds anything but strings ends the process.
New<PbVector> pbStoreLegacyTextEncodeToStringVector(PbStore* store);
New<PbStore> pbStoreLegacyTextDecodeFromStringVector(PbVector* vec);

// These fail, with false or null, only if the sink or source reports an error. The sink is flushed.
int pbStoreLegacyTextTryEncodeToLineSink(PbStore* store, PbLineSink* lineSink);
New<PbStore> pbStoreLegacyTextTryDecodeFromLineSource(PbLineSource* lineSource);

// These return null if the charset flags make an invalid character an error and there is one.
New<PbBuffer> pbStoreLegacyTextTryEncodeToBuffer(PbStore* store, int64_t charset, int64_t charsetFlags,
                                                 int64_t nlfFlags);
New<PbStore> pbStoreLegacyTextTryDecodeFromBuffer(PbBuffer* buf, int64_t charset, int64_t charsetFlags,
                                                  int64_t nlfFlags);

// In an address, a backslash stands before each dot. In a value, "%%" is a percent sign, and "%" with six hexadecimal
// digits is any character.
New<PbString> pb___StoreAddressEscape(PbString* address);
New<PbString> pb___StoreAddressUnescape(PbString* address);
New<PbString> pb___StoreValueEscape(PbString* value);
New<PbString> pb___StoreValueUnescape(PbString* value);

// Each line begins with the prefix. depth is the number of stores around the one that is decoded.
void pb___StoreLegacyTextEncodeToStringVector(PbStore* store, PbString* prefix, Ref<PbVector>* vec);
void pb___StoreLegacyTextEncodeToLineSink(PbStore* store, PbString* prefix, PbLineSink* lineSink);
New<PbStore> pb___StoreLegacyTextDecodeFromStringVector(PbVector* vec, int64_t depth);
}

namespace pb {
// Whether every line that is not blank has a member. Decoding alone would also accept what is no store at all.
bool isLegacyText(PbBuffer* buf);
}  // namespace pb
