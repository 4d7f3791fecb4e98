// How JSON is read and written.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t PB_JSON_FLAG_DECODE_LOCATIONS = 1;  // values and errors tell where they stand
constexpr int64_t PB_JSON_FLAG_DECODE_NORMALIZE = 2;  // strings and names
constexpr int64_t PB_JSON_FLAG_DECODE_ACCEPT_ANY_WHITESPACE = 4;
constexpr int64_t PB_JSON_FLAG_DECODE_ACCEPT_ANY_HEXDIG = 8;  // otherwise 0 to 9 and A to F
constexpr int64_t PB_JSON_FLAG_ENCODE_SINGLE_LINE = 16;
constexpr int64_t PB_JSON_FLAG_ENCODE_PACKED = 32;  // a single line without blanks

struct PbStore;

extern "C" {
int64_t pbJsonFlagsNormalize(int64_t flags);
int64_t pbJsonFlagsFromString(PbString* pbs);
New<PbString> pbJsonFlagsToString(int64_t flags);
void pb___JsonFlagsStartup();
void pb___JsonFlagsShutdown();

PB_TYPE(PbJsonOptions, pbJsonOptions, pb, PB_JSON_OPTIONS);
void pb___JsonOptionsStartup();
void pb___JsonOptionsShutdown();
New<PbJsonOptions> pbJsonOptionsCreate();
New<PbJsonOptions> pbJsonOptionsCreateFrom(PbJsonOptions* source);
New<PbStore> pbJsonOptionsStore(PbJsonOptions* opt, int storeDefaults);
New<PbJsonOptions> pbJsonOptionsRestore(PbStore* store);

int64_t pbJsonOptionsFlags(PbJsonOptions* opt);
int pbJsonOptionsFlagsDefault(PbJsonOptions* opt);
void pbJsonOptionsSetFlags(PbJsonOptions** opt, int64_t flags);
void pbJsonOptionsSetFlagsDefault(PbJsonOptions** opt);

int64_t pbJsonOptionsDecodeCharset(PbJsonOptions* opt);
int pbJsonOptionsDecodeCharsetDefault(PbJsonOptions* opt);
void pbJsonOptionsSetDecodeCharset(PbJsonOptions** opt, int64_t charset);
void pbJsonOptionsSetDecodeCharsetDefault(PbJsonOptions** opt);
int64_t pbJsonOptionsDecodeCharsetFlags(PbJsonOptions* opt);
int pbJsonOptionsDecodeCharsetFlagsDefault(PbJsonOptions* opt);
void pbJsonOptionsSetDecodeCharsetFlags(PbJsonOptions** opt, int64_t flags);
void pbJsonOptionsSetDecodeCharsetFlagsDefault(PbJsonOptions** opt);
int64_t pbJsonOptionsDecodeMaxDepth(PbJsonOptions* opt);
int pbJsonOptionsDecodeMaxDepthDefault(PbJsonOptions* opt);
void pbJsonOptionsSetDecodeMaxDepth(PbJsonOptions** opt, int64_t maxDepth);
void pbJsonOptionsSetDecodeMaxDepthDefault(PbJsonOptions** opt);
int64_t pbJsonOptionsDecodeNlfFlags(PbJsonOptions* opt);  // what ends a line, for locations
int pbJsonOptionsDecodeNlfFlagsDefault(PbJsonOptions* opt);
void pbJsonOptionsSetDecodeNlfFlags(PbJsonOptions** opt, int64_t flags);
void pbJsonOptionsSetDecodeNlfFlagsDefault(PbJsonOptions** opt);
int64_t pbJsonOptionsDecodeUnicodeNormalForm(PbJsonOptions* opt);
int pbJsonOptionsDecodeUnicodeNormalFormDefault(PbJsonOptions* opt);
void pbJsonOptionsSetDecodeUnicodeNormalForm(PbJsonOptions** opt, int64_t nf);
void pbJsonOptionsSetDecodeUnicodeNormalFormDefault(PbJsonOptions** opt);

int64_t pbJsonOptionsEncodeCharset(PbJsonOptions* opt);
int pbJsonOptionsEncodeCharsetDefault(PbJsonOptions* opt);
void pbJsonOptionsSetEncodeCharset(PbJsonOptions** opt, int64_t charset);
void pbJsonOptionsSetEncodeCharsetDefault(PbJsonOptions** opt);
int64_t pbJsonOptionsEncodeCharsetFlags(PbJsonOptions* opt);
int pbJsonOptionsEncodeCharsetFlagsDefault(PbJsonOptions* opt);
void pbJsonOptionsSetEncodeCharsetFlags(PbJsonOptions** opt, int64_t flags);
void pbJsonOptionsSetEncodeCharsetFlagsDefault(PbJsonOptions** opt);
New<PbString> pbJsonOptionsEncodeIndent(PbJsonOptions* opt);
int pbJsonOptionsEncodeIndentDefault(PbJsonOptions* opt);
void pbJsonOptionsSetEncodeIndent(PbJsonOptions** opt, PbString* indent);
void pbJsonOptionsSetEncodeIndentDefault(PbJsonOptions** opt);
int64_t pbJsonOptionsEncodeNlfFlags(PbJsonOptions* opt);
int pbJsonOptionsEncodeNlfFlagsDefault(PbJsonOptions* opt);
void pbJsonOptionsSetEncodeNlfFlags(PbJsonOptions** opt, int64_t flags);
void pbJsonOptionsSetEncodeNlfFlagsDefault(PbJsonOptions** opt);
}
