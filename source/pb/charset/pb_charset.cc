#include "pb/charset/pb_charset.h"
#include "pb/charset/pb_charset_codec.h"
#include "pb/charset/pb_charset_single_byte_tables.h"
#include "pb/charset/pb_charset_utf.h"
#include "pb/io/pb_buffer_byte_sink.h"
#include "pb/io/pb_buffer_byte_source.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_utf8.h"

// In the order of the charsets' numbers, from PB_CHARSET_UTF_8 on.
static const struct {
    New<PbCharSource> (*createSource)(PbByteSource* byteSource, int64_t flags);
    New<PbCharSink> (*createSink)(PbByteSink* byteSink, int64_t flags);
} codecs[] = {
    {pb___CharsetUtf8CharSourceCreate, pb___CharsetUtf8CharSinkCreate},
    {pb___CharsetUtf16CharSourceCreate, pb___CharsetUtf16CharSinkCreate},
    {pb___CharsetUtf16BECharSourceCreate, pb___CharsetUtf16BECharSinkCreate},
    {pb___CharsetUtf16LECharSourceCreate, pb___CharsetUtf16LECharSinkCreate},
    {pb___CharsetUtf32CharSourceCreate, pb___CharsetUtf32CharSinkCreate},
    {pb___CharsetUtf32BECharSourceCreate, pb___CharsetUtf32BECharSinkCreate},
    {pb___CharsetUtf32LECharSourceCreate, pb___CharsetUtf32LECharSinkCreate},
};

New<PbCharSource> pbCharsetCreateCharSource(PbByteSource* byteSource, int64_t charset, int64_t flags) {
    PB_CHECK( byteSource );
    PB_CHECK( PB_CHARSET_OK( charset ) );
    flags = pbCharsetFlagsNormalize(flags);
    if (charset < PB_CHARSET_UTF_8)
        return pb___CharsetMapCharSourceCreate(byteSource, flags, pb::singlebyte::mapFuncs[charset].toChar);
    return codecs[charset - PB_CHARSET_UTF_8].createSource(byteSource, flags);
}

New<PbCharSink> pbCharsetCreateCharSink(PbByteSink* byteSink, int64_t charset, int64_t flags) {
    PB_CHECK( byteSink );
    PB_CHECK( PB_CHARSET_OK( charset ) );
    flags = pbCharsetFlagsNormalize(flags);
    if (charset < PB_CHARSET_UTF_8)
        return pb___CharsetMapCharSinkCreate(byteSink, flags, pb::singlebyte::mapFuncs[charset].toByte);
    return codecs[charset - PB_CHARSET_UTF_8].createSink(byteSink, flags);
}

// How many code points the buffer holds if all of them are valid.
static int64_t expectedLength(int64_t charset, PbBuffer* buf) {
    int64_t length = pbBufferLength(buf);
    if (charset >= PB_CHARSET_UTF_32) return length / 4;
    if (charset >= PB_CHARSET_UTF_16) return length / 2;
    if (charset < PB_CHARSET_UTF_8) return length;
    return pb::utf8Length(pbBufferBacking(buf), length);
}

// Reads most of the text, if not all, into an array that becomes the string's own.
static New<PbString> readLong(PbCharSource* chs, int64_t length) {
    length = pbIntConstrain(length, 1, 1 << 26);
    auto* chars = static_cast<uint32_t*>(pbMemAllocN(length, sizeof(uint32_t)));
    int64_t charsRead = pbCharSourceReadChars(chs, chars, length);
    if (charsRead == 0) {
        pbMemFree(chars);
        return pbStringCreate();
    }
    if (charsRead < length) chars = static_cast<uint32_t*>(pbMemReallocN(chars, charsRead, sizeof(uint32_t)));
    return pbStringCreateFromCharsUse(chars, charsRead);
}

New<PbString> pbCharsetTryConvertBufferToStringWithFlags(int64_t charset, PbBuffer* buf, int64_t flags) {
    PB_CHECK( buf );
    if (PB_CHARSET_OK(charset) && charset < PB_CHARSET_UTF_8)
        if (Ref<PbString> plain = pb::singlebyte::decodePlain(charset, buf)) return plain;
    if (charset == PB_CHARSET_UTF_8)
        if (Ref<PbString> plain = pb::decodePlainUtf8(buf)) return plain;
    Ref<PbByteSource> bs = pbBufferByteSourceByteSource(Ref(pbBufferByteSourceCreate(buf)));
    Ref<PbCharSource> chs = pbCharsetCreateCharSource(bs, charset, flags);
    bool isLong = pbBufferLength(buf) > 1024;
    Ref<PbString> result = isLong ? readLong(chs, expectedLength(charset, buf)) : pbStringCreate();
    pbCharSourceRead(chs, &result, -1);
    return pbCharSourceError(chs) ? nullptr : result;
}

New<PbString> pbCharsetConvertBufferToString(int64_t charset, PbBuffer* buf) {
    Ref<PbString> result = pbCharsetTryConvertBufferToStringWithFlags(charset, buf, 0);
    PB_CHECK( result );
    return result;
}

New<PbBuffer> pbCharsetTryConvertStringToBufferWithFlags(int64_t charset, PbString* pbs, int64_t flags) {
    if (PB_CHARSET_OK(charset) && charset < PB_CHARSET_UTF_8)
        if (Ref<PbBuffer> plain = pb::singlebyte::encodePlain(charset, pbs)) return plain;
    if (charset == PB_CHARSET_UTF_8 && !(flags & PB_CHARSET_FLAG_INSERT_BYTE_ORDER_MARK))
        if (Ref<PbBuffer> plain = pb::encodePlainUtf8(pbs)) return plain;
    Ref<PbBufferByteSink> bytes = pbBufferByteSinkCreate();
    Ref<PbCharSink> chs = pbCharsetCreateCharSink(Ref(pbBufferByteSinkByteSink(bytes)), charset, flags);
    pbCharSinkWrite(chs, pbs);
    pbCharSinkFlush(chs);
    return pbCharSinkError(chs) ? nullptr : pbBufferByteSinkBuffer(bytes);
}

New<PbBuffer> pbCharsetConvertStringToBuffer(int64_t charset, PbString* pbs) {
    Ref<PbBuffer> result = pbCharsetTryConvertStringToBufferWithFlags(charset, pbs, 0);
    PB_CHECK( result );
    return result;
}
