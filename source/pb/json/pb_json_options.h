// The options for reading and writing JSON, as a value. As with every value (see pb_object.h), any thread may read it,
// and a function that changes it first replaces the caller's reference by a copy if others hold it too.
//
// Each setting X has four functions: X reads it, SetX sets it, XDefault tells whether it has not been set, and
// SetXDefault resets it. Setters normalize flags. A null argument, an unknown charset or normal form, and a depth below
// 1 end the process.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t PB_JSON_FLAG_DECODE_LOCATIONS = 1;              // values and errors get a location
constexpr int64_t PB_JSON_FLAG_DECODE_NORMALIZE = 2;              // strings and names are brought into the normal form
constexpr int64_t PB_JSON_FLAG_DECODE_ACCEPT_ANY_WHITESPACE = 4;  // all white space of Unicode
constexpr int64_t PB_JSON_FLAG_DECODE_ACCEPT_ANY_HEXDIG = 8;      // after \u; otherwise only 0 to 9 and capital A to F
constexpr int64_t PB_JSON_FLAG_ENCODE_SINGLE_LINE = 16;
constexpr int64_t PB_JSON_FLAG_ENCODE_PACKED = 32;  // with SINGLE_LINE: no blanks between the tokens

struct PbStore;

extern "C" {
// Normalize drops unknown bits, and PACKED without SINGLE_LINE. The text of flags is their names, joined by "|".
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

// Store leaves out settings that have their default, unless storeDefaults is set. Restore never returns null: a setting
// that is absent or invalid keeps its default.
New<PbStore> pbJsonOptionsStore(PbJsonOptions* opt, int storeDefaults);
New<PbJsonOptions> pbJsonOptionsRestore(PbStore* store);

// PB_JSON_FLAG_* bits. Default: none.
int64_t pbJsonOptionsFlags(PbJsonOptions* opt);
int pbJsonOptionsFlagsDefault(PbJsonOptions* opt);
void pbJsonOptionsSetFlags(Ref<PbJsonOptions>* opt, int64_t flags);
void pbJsonOptionsSetFlagsDefault(Ref<PbJsonOptions>* opt);

// How the bytes of a buffer are read. Default: as UTF-8, with an invalid character being an error.
int64_t pbJsonOptionsDecodeCharset(PbJsonOptions* opt);
int pbJsonOptionsDecodeCharsetDefault(PbJsonOptions* opt);
void pbJsonOptionsSetDecodeCharset(Ref<PbJsonOptions>* opt, int64_t charset);
void pbJsonOptionsSetDecodeCharsetDefault(Ref<PbJsonOptions>* opt);
int64_t pbJsonOptionsDecodeCharsetFlags(PbJsonOptions* opt);
int pbJsonOptionsDecodeCharsetFlagsDefault(PbJsonOptions* opt);
void pbJsonOptionsSetDecodeCharsetFlags(Ref<PbJsonOptions>* opt, int64_t flags);
void pbJsonOptionsSetDecodeCharsetFlagsDefault(Ref<PbJsonOptions>* opt);

// How deeply values may be nested, the outermost counting as 1. Default: 50. The decoder never goes beyond 2000.
int64_t pbJsonOptionsDecodeMaxDepth(PbJsonOptions* opt);
int pbJsonOptionsDecodeMaxDepthDefault(PbJsonOptions* opt);
void pbJsonOptionsSetDecodeMaxDepth(Ref<PbJsonOptions>* opt, int64_t maxDepth);
void pbJsonOptionsSetDecodeMaxDepthDefault(Ref<PbJsonOptions>* opt);

// What ends a line when locations are counted, as PB_NLF_FLAG_* bits. Default: all of them.
int64_t pbJsonOptionsDecodeNlfFlags(PbJsonOptions* opt);
int pbJsonOptionsDecodeNlfFlagsDefault(PbJsonOptions* opt);
void pbJsonOptionsSetDecodeNlfFlags(Ref<PbJsonOptions>* opt, int64_t flags);
void pbJsonOptionsSetDecodeNlfFlagsDefault(Ref<PbJsonOptions>* opt);

// The normal form for PB_JSON_FLAG_DECODE_NORMALIZE. Default: NFC.
int64_t pbJsonOptionsDecodeUnicodeNormalForm(PbJsonOptions* opt);
int pbJsonOptionsDecodeUnicodeNormalFormDefault(PbJsonOptions* opt);
void pbJsonOptionsSetDecodeUnicodeNormalForm(Ref<PbJsonOptions>* opt, int64_t nf);
void pbJsonOptionsSetDecodeUnicodeNormalFormDefault(Ref<PbJsonOptions>* opt);

// How the bytes of a buffer are written. Default: as UTF-8, without flags.
int64_t pbJsonOptionsEncodeCharset(PbJsonOptions* opt);
int pbJsonOptionsEncodeCharsetDefault(PbJsonOptions* opt);
void pbJsonOptionsSetEncodeCharset(Ref<PbJsonOptions>* opt, int64_t charset);
void pbJsonOptionsSetEncodeCharsetDefault(Ref<PbJsonOptions>* opt);
int64_t pbJsonOptionsEncodeCharsetFlags(PbJsonOptions* opt);
int pbJsonOptionsEncodeCharsetFlagsDefault(PbJsonOptions* opt);
void pbJsonOptionsSetEncodeCharsetFlags(Ref<PbJsonOptions>* opt, int64_t flags);
void pbJsonOptionsSetEncodeCharsetFlagsDefault(Ref<PbJsonOptions>* opt);

// The indentation for each level and the line end, unless a single line is written. Default: a tab and a line feed.
New<PbString> pbJsonOptionsEncodeIndent(PbJsonOptions* opt);
int pbJsonOptionsEncodeIndentDefault(PbJsonOptions* opt);
void pbJsonOptionsSetEncodeIndent(Ref<PbJsonOptions>* opt, PbString* indent);
void pbJsonOptionsSetEncodeIndentDefault(Ref<PbJsonOptions>* opt);
int64_t pbJsonOptionsEncodeNlfFlags(PbJsonOptions* opt);
int pbJsonOptionsEncodeNlfFlagsDefault(PbJsonOptions* opt);
void pbJsonOptionsSetEncodeNlfFlags(Ref<PbJsonOptions>* opt, int64_t flags);
void pbJsonOptionsSetEncodeNlfFlagsDefault(Ref<PbJsonOptions>* opt);
}
