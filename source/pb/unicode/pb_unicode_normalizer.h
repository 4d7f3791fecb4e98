// Brings a stream of code points into a normal form. Text becomes readable once no later input can change it. Surrogate
// pairs are joined; lone surrogates and values above 0x10FFFF are dropped. At most 4096 code points wait for what
// follows, so a longer run of marks is ordered in pieces.
//
// A normaliser changes in place and has no lock: one thread at a time. An unknown form, a negative count and a range
// outside the string end the process.
#pragma once
#include "pb/object/pb_object.h"
#include "pb/unicode/pb_unicode_normal_form.h"

extern "C" {
PB_TYPE(PbUnicodeNormalizer, pbUnicodeNormalizer, pb, PB_UNICODE_NORMALIZER);
New<PbUnicodeNormalizer> pbUnicodeNormalizerCreate(int64_t normalForm);

// Offsets and counts are in code points. Inner writes the given range, Outer all but that range.
void pbUnicodeNormalizerWriteChar(PbUnicodeNormalizer* norm, uint32_t ch);
void pbUnicodeNormalizerWriteChars(PbUnicodeNormalizer* norm, const uint32_t* chs, int64_t chsLength);
void pbUnicodeNormalizerWrite(PbUnicodeNormalizer* norm, PbString* src);
void pbUnicodeNormalizerWriteInner(PbUnicodeNormalizer* norm, PbString* src, int64_t offset, int64_t count);
void pbUnicodeNormalizerWriteLeading(PbUnicodeNormalizer* norm, PbString* src, int64_t count);
void pbUnicodeNormalizerWriteTrailing(PbUnicodeNormalizer* norm, PbString* src, int64_t count);
void pbUnicodeNormalizerWriteOuter(PbUnicodeNormalizer* norm, PbString* src, int64_t offset, int64_t count);

// Flush makes all input readable; what is written afterwards does not combine with it. Clear drops everything.
void pbUnicodeNormalizerFlush(PbUnicodeNormalizer* norm);
void pbUnicodeNormalizerClear(PbUnicodeNormalizer* norm);

// These return a number of code points. Read appends to *dest, and a maxLen of -1 is no limit.
int64_t pbUnicodeNormalizerReadable(PbUnicodeNormalizer* norm);
int64_t pbUnicodeNormalizerRead(PbUnicodeNormalizer* norm, Ref<PbString>* dest, int64_t maxLen);
int64_t pbUnicodeNormalizerReadChars(PbUnicodeNormalizer* norm, uint32_t* dest, int64_t destLen);
}
