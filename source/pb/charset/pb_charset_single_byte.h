// The codec of the 44 charsets that have one byte for each character, and the pair of mapping functions of each. The
// encoder composes its text first (normal form C), because these charsets have accented letters but few separate
// accents. If a charset has an accented letter only as letter and accent, both are written. Any thread may call the
// mapping functions.
#pragma once
#include "pb/io/pb_byte_sink.h"
#include "pb/io/pb_byte_source.h"
#include "pb/io/pb_char_sink.h"
#include "pb/io/pb_char_source.h"

extern "C" {
// Both return false, and store nothing, for a byte or character that the charset does not have. Only the low 8 bits of
// the byte count. A null pointer ends the process.
using PbCharsetMapByteToCharFunc = int (*)(int64_t byte, uint32_t* charOut);
using PbCharsetMapCharToByteFunc = int (*)(uint32_t ch, uint8_t* byteOut);

// The callbacks below receive their state as a bare PbObj pointer. These two types are that state,
// one for decoding and one for encoding, so a closure of one kind must not reach the callbacks of
// the other.
PB_TYPE(PbCharsetMapCharSourceClosure, pb___CharsetMapCharSourceClosure, pb, PB___CHARSET_MAP_CHAR_SOURCE_CLOSURE);
PB_TYPE(PbCharsetMapCharSinkClosure, pb___CharsetMapCharSinkClosure, pb, PB___CHARSET_MAP_CHAR_SINK_CLOSURE);

// The mapping function may be one of those below or any other. The flags must be normalised.
New<PbCharSource> pb___CharsetMapCharSourceCreate(PbByteSource* byteSource, int64_t flags,
                                                  PbCharsetMapByteToCharFunc mapFunc);
// The mapping function gets the text after composition. A letter e followed by U+0301 reaches it
// as U+00E9, so a charset with that accented letter yields one byte, not two. A function of your
// own must therefore know the composed characters, not just the separate accents.
New<PbCharSink> pb___CharsetMapCharSinkCreate(PbByteSink* byteSink, int64_t flags, PbCharsetMapCharToByteFunc mapFunc);

// The callbacks of these sources and sinks. They return false on an error. Push encodes what the normaliser has ready.
int pb___CharsetMapCharSourceReadFunc(PbObj* closure, uint32_t* chars, int64_t charCount, int64_t* charsRead);
// The normaliser stands between these characters and the mapping function. A letter at the end of
// one call may still be joined by an accent at the start of the next, so success here does not
// mean that the last character has already become a byte.
int pb___CharsetMapCharSinkWriteFunc(PbObj* closure, const uint32_t* chars, int64_t count);
int pb___CharsetMapCharSinkFlushFunc(PbObj* closure);
// It takes no characters because its input is what the earlier calls have left in the normaliser.
// A false result means an error, not that nothing was ready.
int pb___CharsetMapCharSinkPush(PbObj* closure);
void pb___CharsetMapCharSourceClosureFreeFunc(PbObj* csc);
// It returns nothing, so a failure cannot be reported from here. A caller that must know whether
// its text was written has to look at the results of the write and flush callbacks.
void pb___CharsetMapCharSinkClosureFreeFunc(PbObj* csc);

// The signatures of a pair are those of the two function types above, so its halves can be given
// to the create functions as they are. ASCII ends at 0x7F: byte 0xE9 returns false, and so does
// -23, whose low 8 bits are 0xE9.
int pb___CharsetAsciiMapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetAsciiMapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetIso8859_1MapByteToChar(int64_t byte, uint32_t* charOut);
// The bytes of this charset equal their code points, so U+00E9 gives 0xE9, while U+0100 is the
// first character beyond its range and returns false.
int pb___CharsetIso8859_1MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetIso8859_2MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_2MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetIso8859_3MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_3MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetIso8859_4MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_4MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetIso8859_5MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_5MapCharToByte(uint32_t ch, uint8_t* byteOut);
// This charset has gaps in its upper half. Byte 0xC7 gives U+0627, but 0xA1 stands for nothing and
// returns false, so a caller must be ready for failure even with bytes from 0xA0 up.
int pb___CharsetIso8859_6MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_6MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetIso8859_7MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_7MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetIso8859_8MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_8MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetIso8859_9MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_9MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetIso8859_10MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_10MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetIso8859_11MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_11MapCharToByte(uint32_t ch, uint8_t* byteOut);
// The numbers go from 11 to 13 because ISO 8859 has no part 12.
int pb___CharsetIso8859_13MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_13MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetIso8859_14MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_14MapCharToByte(uint32_t ch, uint8_t* byteOut);
// Near relatives are not interchangeable: byte 0xA4 is the euro sign U+20AC here but the currency
// sign U+00A4 in ISO 8859-1.
int pb___CharsetIso8859_15MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_15MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetIso8859_16MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetIso8859_16MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetKoi8RMapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetKoi8RMapCharToByte(uint32_t ch, uint8_t* byteOut);
// This is an EBCDIC charset, so not even ASCII text keeps its byte values: the letter A is 0xC1,
// not 0x41. Code that looks for ASCII bytes must do so after decoding, not before.
int pb___CharsetMsftCp037MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp037MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp437MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp437MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp500MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp500MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp850MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp850MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp852MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp852MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp855MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp855MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp857MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp857MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp860MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp860MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp861MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp861MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp862MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp862MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp863MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp863MapCharToByte(uint32_t ch, uint8_t* byteOut);
// This charset codes the shapes of Arabic letters. Byte 0xC7 gives U+FE8D, the isolated form of
// alef, and not the plain letter U+0627. Composition does not turn one into the other.
int pb___CharsetMsftCp864MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp864MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp865MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp865MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp866MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp866MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp869MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp869MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp874MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp874MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp875MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp875MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp1026MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp1026MapCharToByte(uint32_t ch, uint8_t* byteOut);
// The Windows charsets differ from their ISO counterparts in places: U+0160 is byte 0x8A here but
// 0xA9 in ISO 8859-2.
int pb___CharsetMsftCp1250MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp1250MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp1251MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp1251MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp1252MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp1252MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp1253MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp1253MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp1254MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp1254MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp1255MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp1255MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp1256MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp1256MapCharToByte(uint32_t ch, uint8_t* byteOut);
int pb___CharsetMsftCp1257MapByteToChar(int64_t byte, uint32_t* charOut);
int pb___CharsetMsftCp1257MapCharToByte(uint32_t ch, uint8_t* byteOut);
// Some bytes here are combining accents, such as 0xEC for U+0301, so one letter on the page may be
// two bytes and come back from this function as two characters.
int pb___CharsetMsftCp1258MapByteToChar(int64_t byte, uint32_t* charOut);
// U+1EBF has no byte of its own, so this function alone returns false for it. The sink writes it
// as letter and accent: U+00EA as 0xEA, then U+0301 as 0xEC.
int pb___CharsetMsftCp1258MapCharToByte(uint32_t ch, uint8_t* byteOut);
}
