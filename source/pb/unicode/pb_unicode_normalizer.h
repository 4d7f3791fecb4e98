// Brings a stream of code points into a normal form. Text becomes readable once no later input can change it; a flush
// ends the input and makes everything readable. Surrogate pairs are joined; lone surrogates and values above 0x10FFFF
// are dropped. One thread at a time.
#pragma once
#include "pb/object/pb_object.h"
#include "pb/unicode/pb_unicode_normal_form.h"

extern "C" {
PB_TYPE(PbUnicodeNormalizer, pbUnicodeNormalizer, pb, PB_UNICODE_NORMALIZER);
New<PbUnicodeNormalizer> pbUnicodeNormalizerCreate(int64_t normalForm);
void pbUnicodeNormalizerWriteChar(PbUnicodeNormalizer* norm, uint32_t ch);
void pbUnicodeNormalizerWriteChars(PbUnicodeNormalizer* norm, const uint32_t* chs, int64_t chsLength);
void pbUnicodeNormalizerWrite(PbUnicodeNormalizer* norm, PbString* src);
void pbUnicodeNormalizerWriteInner(PbUnicodeNormalizer* norm, PbString* src, int64_t offset, int64_t count);
void pbUnicodeNormalizerWriteLeading(PbUnicodeNormalizer* norm, PbString* src, int64_t count);
void pbUnicodeNormalizerWriteTrailing(PbUnicodeNormalizer* norm, PbString* src, int64_t count);
void pbUnicodeNormalizerWriteOuter(PbUnicodeNormalizer* norm, PbString* src, int64_t offset, int64_t count);
void pbUnicodeNormalizerFlush(PbUnicodeNormalizer* norm);
void pbUnicodeNormalizerClear(PbUnicodeNormalizer* norm);
int64_t pbUnicodeNormalizerReadable(PbUnicodeNormalizer* norm);
int64_t pbUnicodeNormalizerRead(PbUnicodeNormalizer* norm, PbString** dest, int64_t maxLen);  // appends; -1: no limit
int64_t pbUnicodeNormalizerReadChars(PbUnicodeNormalizer* norm, uint32_t* dest, int64_t destLen);
}
