// The codecs of UTF-8, UTF-16 and UTF-32, behind pbCharsetCreateCharSource and pbCharsetCreateCharSink. Any thread may
// create one. The flags must be normalised, and the result is never null.
//
// Without BE or LE in their name, UTF-16 and UTF-32 are written little-endian, and read so unless a byte order mark at
// the beginning says otherwise. The decoders pass surrogates on as they are, without joining pairs, and that of UTF-8
// accepts overlong forms. To refuse such UTF-8, use pb_utf8_strict.h first.
#pragma once
#include "pb/io/pb_byte_sink.h"
#include "pb/io/pb_byte_source.h"
#include "pb/io/pb_char_sink.h"
#include "pb/io/pb_char_source.h"

extern "C" {
PB_TYPE(PbCharsetUtf8CharSourceClosure, pb___CharsetUtf8CharSourceClosure, pb, PB___CHARSET_UTF8_CHAR_SOURCE_CLOSURE);
PB_TYPE(PbCharsetUtf8CharSinkClosure, pb___CharsetUtf8CharSinkClosure, pb, PB___CHARSET_UTF8_CHAR_SINK_CLOSURE);
PB_TYPE(PbCharsetUtf16CharSourceClosure, pb___CharsetUtf16CharSourceClosure, pb,
        PB___CHARSET_UTF16_CHAR_SOURCE_CLOSURE);
PB_TYPE(PbCharsetUtf16CharSinkClosure, pb___CharsetUtf16CharSinkClosure, pb, PB___CHARSET_UTF16_CHAR_SINK_CLOSURE);
PB_TYPE(PbCharsetUtf32CharSourceClosure, pb___CharsetUtf32CharSourceClosure, pb,
        PB___CHARSET_UTF32_CHAR_SOURCE_CLOSURE);
PB_TYPE(PbCharsetUtf32CharSinkClosure, pb___CharsetUtf32CharSinkClosure, pb, PB___CHARSET_UTF32_CHAR_SINK_CLOSURE);

New<PbCharSource> pb___CharsetUtf8CharSourceCreate(PbByteSource* src, int64_t flags);
New<PbCharSource> pb___CharsetUtf16CharSourceCreate(PbByteSource* byteSource, int64_t flags);
New<PbCharSource> pb___CharsetUtf16BECharSourceCreate(PbByteSource* byteSource, int64_t flags);
New<PbCharSource> pb___CharsetUtf16LECharSourceCreate(PbByteSource* byteSource, int64_t flags);
New<PbCharSource> pb___CharsetUtf32CharSourceCreate(PbByteSource* byteSource, int64_t flags);
New<PbCharSource> pb___CharsetUtf32BECharSourceCreate(PbByteSource* byteSource, int64_t flags);
New<PbCharSource> pb___CharsetUtf32LECharSourceCreate(PbByteSource* byteSource, int64_t flags);

New<PbCharSink> pb___CharsetUtf8CharSinkCreate(PbByteSink* byteSink, int64_t flags);
New<PbCharSink> pb___CharsetUtf16CharSinkCreate(PbByteSink* byteSink, int64_t flags);
New<PbCharSink> pb___CharsetUtf16BECharSinkCreate(PbByteSink* byteSink, int64_t flags);
New<PbCharSink> pb___CharsetUtf16LECharSinkCreate(PbByteSink* byteSink, int64_t flags);
New<PbCharSink> pb___CharsetUtf32CharSinkCreate(PbByteSink* byteSink, int64_t flags);
New<PbCharSink> pb___CharsetUtf32BECharSinkCreate(PbByteSink* byteSink, int64_t flags);
New<PbCharSink> pb___CharsetUtf32LECharSinkCreate(PbByteSink* byteSink, int64_t flags);
}
