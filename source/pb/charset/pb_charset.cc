/*
 * Converts between bytes and text in any of the supported charsets, either piece by piece through
 * a character source or sink, or a whole buffer or string at once. Everything rests on one
 * constant table, which the charset's value indexes directly. A whole conversion first tries the
 * charset's shortcut, if it has one, and falls back to a source or sink over a buffer when the
 * shortcut returns null. The Try functions report a failed conversion as null, while their plain
 * counterparts treat it as a failed check.
 */
#include "pb/charset/pb_charset.h"
#include "pb/base/value/pb_indexed.h"
#include "pb/charset/pb_charset_codec.h"
#include "pb/charset/pb_charset_single_byte_tables.h"
#include "pb/charset/pb_charset_utf.h"
#include "pb/io/pb_buffer_byte_sink.h"
#include "pb/io/pb_buffer_byte_source.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_utf8.h"

namespace {
// How a charset is read and written.
struct Codec {
    // Must equal the entry's position in the table, since codecOf finds an entry by position
    // alone.
    int64_t value;     // the charset
    // Divides the byte count in expectedLength, so it must not be 0. Being the least size, it
    // gives an upper estimate: a UTF-16 surrogate pair takes 4 bytes and is counted as 2 code
    // points.
    int64_t unitSize;  // the bytes of a code point, at least
    // Both create functions receive flags that pbCharsetFlagsNormalize has already been through.
    New<PbCharSource> (*createSource)(PbByteSource* byteSource, int64_t flags);
    New<PbCharSink> (*createSink)(PbByteSink* byteSink, int64_t flags);

    // Shortcuts that convert a whole text at once, if there are any. They return null when the full codec is needed.
    New<PbString> (*decodePlain)(PbBuffer* buf) = nullptr;
    // Takes no flags, so the caller must not use it when the flags ask for something that changes
    // the output, such as a byte order mark.
    New<PbBuffer> (*encodePlain)(PbString* pbs) = nullptr;
};

// The charset and its two mapping functions are template arguments, not captured values. The
// lambdas thus capture nothing and convert to the plain function pointers that Codec holds, and
// each charset gets its own set of functions in a constant table.
template <int64_t charset, PbCharsetMapByteToCharFunc toChar, PbCharsetMapCharToByteFunc toByte>
constexpr Codec singleByte = {
    charset,
    1,
    [](PbByteSource* source, int64_t flags) { return pb::singlebyte::createSource(source, flags, toChar, charset); },
    [](PbByteSink* sink, int64_t flags) { return pb::singlebyte::createSink(sink, flags, toByte, charset); },
    [](PbBuffer* buf) { return pb::singlebyte::decodePlain(charset, buf); },
    [](PbString* pbs) { return pb::singlebyte::encodePlain(charset, pbs); },
};
}  // namespace

// The order is that of the charset values, so a new charset has to go in at the position of its
// value. The UTF-16 and UTF-32 entries leave out both shortcuts, which are then null, and always
// take the full codec.
static constexpr Codec codecs[] = {
    singleByte<PB_CHARSET_ASCII, pb___CharsetAsciiMapByteToChar, pb___CharsetAsciiMapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_1, pb___CharsetIso8859_1MapByteToChar, pb___CharsetIso8859_1MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_2, pb___CharsetIso8859_2MapByteToChar, pb___CharsetIso8859_2MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_3, pb___CharsetIso8859_3MapByteToChar, pb___CharsetIso8859_3MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_4, pb___CharsetIso8859_4MapByteToChar, pb___CharsetIso8859_4MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_5, pb___CharsetIso8859_5MapByteToChar, pb___CharsetIso8859_5MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_6, pb___CharsetIso8859_6MapByteToChar, pb___CharsetIso8859_6MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_7, pb___CharsetIso8859_7MapByteToChar, pb___CharsetIso8859_7MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_8, pb___CharsetIso8859_8MapByteToChar, pb___CharsetIso8859_8MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_9, pb___CharsetIso8859_9MapByteToChar, pb___CharsetIso8859_9MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_10, pb___CharsetIso8859_10MapByteToChar, pb___CharsetIso8859_10MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_11, pb___CharsetIso8859_11MapByteToChar, pb___CharsetIso8859_11MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_13, pb___CharsetIso8859_13MapByteToChar, pb___CharsetIso8859_13MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_14, pb___CharsetIso8859_14MapByteToChar, pb___CharsetIso8859_14MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_15, pb___CharsetIso8859_15MapByteToChar, pb___CharsetIso8859_15MapCharToByte>,
    singleByte<PB_CHARSET_ISO_8859_16, pb___CharsetIso8859_16MapByteToChar, pb___CharsetIso8859_16MapCharToByte>,
    singleByte<PB_CHARSET_KOI_8R, pb___CharsetKoi8RMapByteToChar, pb___CharsetKoi8RMapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP037, pb___CharsetMsftCp037MapByteToChar, pb___CharsetMsftCp037MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP437, pb___CharsetMsftCp437MapByteToChar, pb___CharsetMsftCp437MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP500, pb___CharsetMsftCp500MapByteToChar, pb___CharsetMsftCp500MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP850, pb___CharsetMsftCp850MapByteToChar, pb___CharsetMsftCp850MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP852, pb___CharsetMsftCp852MapByteToChar, pb___CharsetMsftCp852MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP855, pb___CharsetMsftCp855MapByteToChar, pb___CharsetMsftCp855MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP857, pb___CharsetMsftCp857MapByteToChar, pb___CharsetMsftCp857MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP860, pb___CharsetMsftCp860MapByteToChar, pb___CharsetMsftCp860MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP861, pb___CharsetMsftCp861MapByteToChar, pb___CharsetMsftCp861MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP862, pb___CharsetMsftCp862MapByteToChar, pb___CharsetMsftCp862MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP863, pb___CharsetMsftCp863MapByteToChar, pb___CharsetMsftCp863MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP864, pb___CharsetMsftCp864MapByteToChar, pb___CharsetMsftCp864MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP865, pb___CharsetMsftCp865MapByteToChar, pb___CharsetMsftCp865MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP866, pb___CharsetMsftCp866MapByteToChar, pb___CharsetMsftCp866MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP869, pb___CharsetMsftCp869MapByteToChar, pb___CharsetMsftCp869MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP874, pb___CharsetMsftCp874MapByteToChar, pb___CharsetMsftCp874MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP875, pb___CharsetMsftCp875MapByteToChar, pb___CharsetMsftCp875MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP1026, pb___CharsetMsftCp1026MapByteToChar, pb___CharsetMsftCp1026MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP1250, pb___CharsetMsftCp1250MapByteToChar, pb___CharsetMsftCp1250MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP1251, pb___CharsetMsftCp1251MapByteToChar, pb___CharsetMsftCp1251MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP1252, pb___CharsetMsftCp1252MapByteToChar, pb___CharsetMsftCp1252MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP1253, pb___CharsetMsftCp1253MapByteToChar, pb___CharsetMsftCp1253MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP1254, pb___CharsetMsftCp1254MapByteToChar, pb___CharsetMsftCp1254MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP1255, pb___CharsetMsftCp1255MapByteToChar, pb___CharsetMsftCp1255MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP1256, pb___CharsetMsftCp1256MapByteToChar, pb___CharsetMsftCp1256MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP1257, pb___CharsetMsftCp1257MapByteToChar, pb___CharsetMsftCp1257MapCharToByte>,
    singleByte<PB_CHARSET_MSFT_CP1258, pb___CharsetMsftCp1258MapByteToChar, pb___CharsetMsftCp1258MapCharToByte>,
    {PB_CHARSET_UTF_8, 1, pb___CharsetUtf8CharSourceCreate, pb___CharsetUtf8CharSinkCreate, pb::decodePlainUtf8,
     pb::encodePlainUtf8},
    {PB_CHARSET_UTF_16, 2, pb___CharsetUtf16CharSourceCreate, pb___CharsetUtf16CharSinkCreate},
    {PB_CHARSET_UTF_16_BE, 2, pb___CharsetUtf16BECharSourceCreate, pb___CharsetUtf16BECharSinkCreate},
    {PB_CHARSET_UTF_16_LE, 2, pb___CharsetUtf16LECharSourceCreate, pb___CharsetUtf16LECharSinkCreate},
    {PB_CHARSET_UTF_32, 4, pb___CharsetUtf32CharSourceCreate, pb___CharsetUtf32CharSinkCreate},
    {PB_CHARSET_UTF_32_BE, 4, pb___CharsetUtf32BECharSourceCreate, pb___CharsetUtf32BECharSinkCreate},
    {PB_CHARSET_UTF_32_LE, 4, pb___CharsetUtf32LECharSourceCreate, pb___CharsetUtf32LECharSinkCreate},
};
// Stops the build if an entry is out of place or missing, which would otherwise pair a charset
// with the wrong codec. The count covers the whole table, the UTF entries included, although its
// name lies in the singlebyte namespace.
static_assert(pb::isIndexedByValue(codecs) && std::size(codecs) == pb::singlebyte::charsetCount);

static const Codec& codecOf(int64_t charset) {
    // The check has to come before the access, because the value serves as an array index as it
    // is.
    PB_CHECK( PB_CHARSET_OK( charset ) );
    return codecs[charset];
}

New<PbCharSource> pbCharsetCreateCharSource(PbByteSource* byteSource, int64_t charset, int64_t flags) {
    PB_CHECK( byteSource );
    // Flags are normalized here and in pbCharsetCreateCharSink, so callers, the conversions below
    // among them, may pass them as they got them.
    return codecOf(charset).createSource(byteSource, pbCharsetFlagsNormalize(flags));
}

New<PbCharSink> pbCharsetCreateCharSink(PbByteSink* byteSink, int64_t charset, int64_t flags) {
    PB_CHECK( byteSink );
    return codecOf(charset).createSink(byteSink, pbCharsetFlagsNormalize(flags));
}

// How many code points the buffer holds if all of them are valid.
static int64_t expectedLength(int64_t charset, PbBuffer* buf) {
    int64_t length = pbBufferLength(buf);
    // A UTF-8 code point takes 1 to 4 bytes, so a division would not do and the bytes themselves
    // are looked at. The 3 bytes of "a" and "é" make 2 code points.
    if (charset == PB_CHARSET_UTF_8) return pb::utf8Length(pbBufferBacking(buf), length);
    // Rounds down: 7 bytes of UTF-16 give 3. The result only sizes an array, so it need not be
    // exact.
    return length / codecOf(charset).unitSize;
}

// Reads most of the text, if not all, into an array that becomes the string's own.
static New<PbString> readLong(PbCharSource* chs, int64_t length) {
    // At least 1 keeps the allocation from being empty. At most 1 << 26 code points limits the
    // block to 256 MiB, at 4 bytes each; the caller reads whatever lies beyond that.
    length = pbIntConstrain(length, 1, 1 << 26);
    auto* chars = static_cast<uint32_t*>(pbMemAllocN(length, sizeof(uint32_t)));
    int64_t charsRead = pbCharSourceReadChars(chs, chars, length);
    if (charsRead == 0) {
        // No string takes over the block in this case, so it has to be freed here.
        pbMemFree(chars);
        return pbStringCreate();
    }
    // Gives back what the estimate had too much. 2000 bytes of UTF-16 with 200 surrogate pairs and
    // 600 single units are estimated at 1000 code points but yield 800, so the block shrinks from
    // 4000 to 3200 bytes.
    if (charsRead < length) chars = static_cast<uint32_t*>(pbMemReallocN(chars, charsRead, sizeof(uint32_t)));
    // The string owns the block from here on, so it must not be freed or used through chars again.
    return pbStringCreateFromCharsUse(chars, charsRead);
}

New<PbString> pbCharsetTryConvertBufferToStringWithFlags(int64_t charset, PbBuffer* buf, int64_t flags) {
    PB_CHECK( buf );
    const Codec& codec = codecOf(charset);
    // The shortcut is tried whatever the flags are, and a null from it is no error yet: the full
    // codec below decides.
    if (codec.decodePlain)
        if (Ref<PbString> plain = codec.decodePlain(buf)) return plain;
    Ref<PbByteSource> bs = pbBufferByteSourceByteSource(Ref(pbBufferByteSourceCreate(buf)));
    Ref<PbCharSource> chs = pbCharsetCreateCharSource(bs, charset, flags);
    // Counts bytes, not code points. Up to and including 1024 bytes the text is gathered from an
    // empty string; above that, one large array saves the string from growing piece by piece.
    bool isLong = pbBufferLength(buf) > 1024;
    Ref<PbString> result = isLong ? readLong(chs, expectedLength(charset, buf)) : pbStringCreate();
    // Adds all that is left to what readLong has already put in the result. For a short buffer
    // that is the whole text, and for a long one whatever did not fit the array.
    pbCharSourceRead(chs, &result, -1);
    // Asked only after the last read, so an error anywhere in the buffer counts. The text read up
    // to then is dropped, not returned in part.
    return pbCharSourceError(chs) ? nullptr : result;
}

New<PbString> pbCharsetConvertBufferToString(int64_t charset, PbBuffer* buf) {
    Ref<PbString> result = pbCharsetTryConvertBufferToStringWithFlags(charset, buf, 0);
    // Meant for bytes that are known to be valid in the charset. For input that may be malformed,
    // the Try function lets the caller handle the null.
    PB_CHECK( result );
    return result;
}

New<PbBuffer> pbCharsetTryConvertStringToBufferWithFlags(int64_t charset, PbString* pbs, int64_t flags) {
    const Codec& codec = codecOf(charset);
    // The shortcut cannot be told to write a byte order mark, so a request for one goes straight
    // to the full codec.
    if (codec.encodePlain && !(flags & PB_CHARSET_FLAG_INSERT_BYTE_ORDER_MARK))
        if (Ref<PbBuffer> plain = codec.encodePlain(pbs)) return plain;
    // Held separately from the character sink, because the finished buffer is taken from it at the
    // end.
    Ref<PbBufferByteSink> bytes = pbBufferByteSinkCreate();
    Ref<PbCharSink> chs = pbCharsetCreateCharSink(Ref(pbBufferByteSinkByteSink(bytes)), charset, flags);
    pbCharSinkWrite(chs, pbs);
    // Has to come before the error is asked for and the buffer taken, so that output still held
    // back gets into the buffer and a failure in writing it is noticed.
    pbCharSinkFlush(chs);
    return pbCharSinkError(chs) ? nullptr : pbBufferByteSinkBuffer(bytes);
}

New<PbBuffer> pbCharsetConvertStringToBuffer(int64_t charset, PbString* pbs) {
    Ref<PbBuffer> result = pbCharsetTryConvertStringToBufferWithFlags(charset, pbs, 0);
    // Fails for a string that the charset cannot express under flags of 0, so a caller with
    // arbitrary text needs the Try function.
    PB_CHECK( result );
    return result;
}
