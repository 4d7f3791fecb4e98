// The character sets, their names, and the way between text and bytes.
#pragma once
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/charset/pb_charset_flags.h"
#include "pb/io/pb_byte_sink.h"
#include "pb/io/pb_byte_source.h"
#include "pb/io/pb_char_sink.h"
#include "pb/io/pb_char_source.h"

enum : int64_t {
    PB_CHARSET_ASCII,
    PB_CHARSET_ISO_8859_1,
    PB_CHARSET_ISO_8859_2,
    PB_CHARSET_ISO_8859_3,
    PB_CHARSET_ISO_8859_4,
    PB_CHARSET_ISO_8859_5,
    PB_CHARSET_ISO_8859_6,
    PB_CHARSET_ISO_8859_7,
    PB_CHARSET_ISO_8859_8,
    PB_CHARSET_ISO_8859_9,
    PB_CHARSET_ISO_8859_10,
    PB_CHARSET_ISO_8859_11,
    PB_CHARSET_ISO_8859_13,
    PB_CHARSET_ISO_8859_14,
    PB_CHARSET_ISO_8859_15,
    PB_CHARSET_ISO_8859_16,
    PB_CHARSET_KOI_8R,
    PB_CHARSET_MSFT_CP037,
    PB_CHARSET_MSFT_CP437,
    PB_CHARSET_MSFT_CP500,
    PB_CHARSET_MSFT_CP850,
    PB_CHARSET_MSFT_CP852,
    PB_CHARSET_MSFT_CP855,
    PB_CHARSET_MSFT_CP857,
    PB_CHARSET_MSFT_CP860,
    PB_CHARSET_MSFT_CP861,
    PB_CHARSET_MSFT_CP862,
    PB_CHARSET_MSFT_CP863,
    PB_CHARSET_MSFT_CP864,
    PB_CHARSET_MSFT_CP865,
    PB_CHARSET_MSFT_CP866,
    PB_CHARSET_MSFT_CP869,
    PB_CHARSET_MSFT_CP874,
    PB_CHARSET_MSFT_CP875,
    PB_CHARSET_MSFT_CP1026,
    PB_CHARSET_MSFT_CP1250,
    PB_CHARSET_MSFT_CP1251,
    PB_CHARSET_MSFT_CP1252,
    PB_CHARSET_MSFT_CP1253,
    PB_CHARSET_MSFT_CP1254,
    PB_CHARSET_MSFT_CP1255,
    PB_CHARSET_MSFT_CP1256,
    PB_CHARSET_MSFT_CP1257,
    PB_CHARSET_MSFT_CP1258,
    PB_CHARSET_UTF_8,
    PB_CHARSET_UTF_16,
    PB_CHARSET_UTF_16_BE,
    PB_CHARSET_UTF_16_LE,
    PB_CHARSET_UTF_32,
    PB_CHARSET_UTF_32_BE,
    PB_CHARSET_UTF_32_LE
};

constexpr bool PB_CHARSET_OK(int64_t charset) { return charset >= 0 && charset <= 50; }

extern "C" {
int64_t pbCharsetFromString(PbString* name);  // these give -1 for what they don't know
New<PbString> pbCharsetToString(int64_t cs);
int64_t pbCharsetFromIanaName(PbString* name);  // in any case
New<PbString> pbCharsetToIanaName(int64_t cs);
int64_t pbCharsetFromWindowsCodePage(int64_t cp);
int64_t pbCharsetToWindowsCodePage(int64_t cs);

New<PbCharSource> pbCharsetCreateCharSource(PbByteSource* byteSource, int64_t charset, int64_t flags);
New<PbCharSink> pbCharsetCreateCharSink(PbByteSink* byteSink, int64_t charset, int64_t flags);

// Null when the flags make an invalid character an error and there is one.
New<PbString> pbCharsetTryConvertBufferToStringWithFlags(int64_t charset, PbBuffer* buf, int64_t flags);
New<PbBuffer> pbCharsetTryConvertStringToBufferWithFlags(int64_t charset, PbString* pbs, int64_t flags);
New<PbString> pbCharsetConvertBufferToString(int64_t charset, PbBuffer* buf);
New<PbBuffer> pbCharsetConvertStringToBuffer(int64_t charset, PbString* pbs);

void pb___CharsetStartup();
void pb___CharsetShutdown();
void pb___CharsetRegisterCharset(int64_t charset, const char* name, const char* ianaName);
void pb___CharsetRegisterAlias(int64_t charset, const char* alias);
void pb___CharsetRegisterWindowsCodePage(int64_t charset, int64_t cp);
}
