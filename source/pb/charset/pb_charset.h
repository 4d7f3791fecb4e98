// The character sets, their names, and conversion between text and bytes.
//
// Any thread may call. A null argument and a number that is no charset (PB_CHARSET_OK) end the process. The flags are
// those of pb_charset_flags.h.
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

constexpr bool PB_CHARSET_OK(int64_t charset) { return charset >= 0 && charset <= PB_CHARSET_UTF_32_LE; }

extern "C" {
// By the name of the constant. FromString returns -1 for an unknown name.
int64_t pbCharsetFromString(PbString* name);
New<PbString> pbCharsetToString(int64_t cs);

// By the registered name, such as "UTF-8". From also knows aliases, ignores case, and returns -1 for an unknown name.
int64_t pbCharsetFromIanaName(PbString* name);
New<PbString> pbCharsetToIanaName(int64_t cs);

// Both return -1 if there is no counterpart. A negative code page ends the process.
int64_t pbCharsetFromWindowsCodePage(int64_t cp);
int64_t pbCharsetToWindowsCodePage(int64_t cs);

// Converters for streams, which hold the byte source or sink. Never null. They work in blocks: a source reads ahead,
// and a sink keeps bytes back until it is flushed.
New<PbCharSource> pbCharsetCreateCharSource(PbByteSource* byteSource, int64_t charset, int64_t flags);
New<PbCharSink> pbCharsetCreateCharSink(PbByteSink* byteSink, int64_t charset, int64_t flags);

// These return null if there is an invalid character and PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER is in force.
New<PbString> pbCharsetTryConvertBufferToStringWithFlags(int64_t charset, PbBuffer* buf, int64_t flags);
New<PbBuffer> pbCharsetTryConvertStringToBufferWithFlags(int64_t charset, PbString* pbs, int64_t flags);

// The same without flags: invalid characters are replaced, and the result is never null.
New<PbString> pbCharsetConvertBufferToString(int64_t charset, PbBuffer* buf);
New<PbBuffer> pbCharsetConvertStringToBuffer(int64_t charset, PbString* pbs);

// Only for the start-up and shutdown of module pb: the tables of names have no lock.
void pb___CharsetStartup();
void pb___CharsetShutdown();
void pb___CharsetRegisterCharset(int64_t charset, const char* name, const char* ianaName);
void pb___CharsetRegisterAlias(int64_t charset, const char* alias);
void pb___CharsetRegisterWindowsCodePage(int64_t charset, int64_t cp);
}
