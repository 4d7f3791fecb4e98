// The pair of mapping functions of each single-byte charset. All of them read the same tables.
#include "pb/charset/pb_charset.h"
#include "pb/charset/pb_charset_single_byte_tables.h"

// Decoding is one lookup in the row of 256 code points that belongs to the charset. The charset
// number is not checked here or in charsOf, so it must be that of a charset with a filled table;
// the functions below pass constants for this reason.
static int toChar(int64_t charset, int64_t byte, uint32_t* charOut) {
    // The check comes before the lookup, so a null pointer ends the process even when the byte
    // would have been undefined.
    PB_CHECK( charOut );
    // The mask keeps the index between 0 and 255 whatever the caller passes. A byte that was
    // sign-extended from a signed char still works: -23 & 0xFF is 0xE9. Table entries have 16
    // bits, so no result is above 0xFFFF.
    uint16_t ch = pb::singlebyte::charsOf(charset)[byte & 0xFF];
    // The marker can share the table with real characters because no charset contains U+FFFD.
    // Returning before the store leaves the caller's variable as it was.
    if (ch == pb::singlebyte::undefined) return false;
    *charOut = ch;
    return true;
}

// Encoding goes through findByte, which finds one candidate byte and then confirms it in the
// decoding table. U+00E9 is 233, so it looks in column 1 (233 / 128) at place 105 (233 % 128). For
// ISO 8859-1 the candidate is 0xE9, and it counts because byte 0xE9 decodes to U+00E9 again.
// Without that second look, a character that the charset lacks would get some other character's
// byte.
static int toByte(int64_t charset, uint32_t ch, uint8_t* byteOut) {
    PB_CHECK( byteOut );
    // Characters above 0xFFFF are refused before the tables are read, since the column index
    // covers 16 bits. For a missing character the byte is left untouched, so the caller must test
    // the result before using it.
    return pb::singlebyte::findByte(charset, ch, byteOut);
}

// clang-format off
int pb___CharsetAsciiMapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ASCII, byte, ch); }
// Both halves of a pair must pass the same charset constant. If they differ, text is decoded by
// one table and encoded by another, and nothing here would notice. The parameter order also
// differs between the helpers: toChar takes the byte second, toByte the character.
int pb___CharsetAsciiMapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ASCII, ch, byte); }
int pb___CharsetIso8859_1MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_1, byte, ch); }
int pb___CharsetIso8859_1MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_1, ch, byte); }
// Byte 0xA1 gives U+0104 here, but U+00A1 in ISO 8859-1. The constant is all that separates the
// two functions.
int pb___CharsetIso8859_2MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_2, byte, ch); }
int pb___CharsetIso8859_2MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_2, ch, byte); }
// Not each byte is in use: 0xA1 gives U+0126, while 0xA5 holds the marker and makes toChar return
// false.
int pb___CharsetIso8859_3MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_3, byte, ch); }
int pb___CharsetIso8859_3MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_3, ch, byte); }
int pb___CharsetIso8859_4MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_4, byte, ch); }
int pb___CharsetIso8859_4MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_4, ch, byte); }
// Byte 0xB0 gives U+0410, the first letter of the Russian alphabet. Compare KOI8-R below, where
// the letters stand in another order.
int pb___CharsetIso8859_5MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_5, byte, ch); }
int pb___CharsetIso8859_5MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_5, ch, byte); }
int pb___CharsetIso8859_6MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_6, byte, ch); }
int pb___CharsetIso8859_6MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_6, ch, byte); }
int pb___CharsetIso8859_7MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_7, byte, ch); }
int pb___CharsetIso8859_7MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_7, ch, byte); }
int pb___CharsetIso8859_8MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_8, byte, ch); }
int pb___CharsetIso8859_8MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_8, ch, byte); }
// This differs from ISO 8859-1 in a few Turkish letters: byte 0xFD is the dotless i, U+0131, and
// U+00FD, which has that place in ISO 8859-1, has no byte here.
int pb___CharsetIso8859_9MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_9, byte, ch); }
int pb___CharsetIso8859_9MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_9, ch, byte); }
int pb___CharsetIso8859_10MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_10, byte, ch); }
int pb___CharsetIso8859_10MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_10, ch, byte); }
int pb___CharsetIso8859_11MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_11, byte, ch); }
// U+0E01 is 3585, so findByte looks in column 28 at place 1, and the candidate 0xA1 is confirmed
// by the decoding table.
int pb___CharsetIso8859_11MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_11, ch, byte); }
int pb___CharsetIso8859_13MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_13, byte, ch); }
int pb___CharsetIso8859_13MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_13, ch, byte); }
int pb___CharsetIso8859_14MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_14, byte, ch); }
int pb___CharsetIso8859_14MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_14, ch, byte); }
int pb___CharsetIso8859_15MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_15, byte, ch); }
int pb___CharsetIso8859_15MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_15, ch, byte); }
int pb___CharsetIso8859_16MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_ISO_8859_16, byte, ch); }
int pb___CharsetIso8859_16MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_ISO_8859_16, ch, byte); }
// The Cyrillic letters follow the sound of Latin ones, not the alphabet: 0xC0 gives U+044E and
// 0xC1 gives U+0430. No fixed offset would do, so a table is needed.
int pb___CharsetKoi8RMapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_KOI_8R, byte, ch); }
int pb___CharsetKoi8RMapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_KOI_8R, ch, byte); }
int pb___CharsetMsftCp037MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP037, byte, ch); }
int pb___CharsetMsftCp037MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP037, ch, byte); }
// The upper half mixes letters with line drawing: 0x82 gives U+00E9 and 0xC4 gives U+2500.
int pb___CharsetMsftCp437MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP437, byte, ch); }
int pb___CharsetMsftCp437MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP437, ch, byte); }
// This and CP037 are both EBCDIC but place some punctuation differently: the left square bracket
// is 0x4A here and 0xBA in CP037. Letters and digits agree, so a mix-up of the two can go unseen
// in simple text.
int pb___CharsetMsftCp500MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP500, byte, ch); }
int pb___CharsetMsftCp500MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP500, ch, byte); }
int pb___CharsetMsftCp850MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP850, byte, ch); }
int pb___CharsetMsftCp850MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP850, ch, byte); }
int pb___CharsetMsftCp852MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP852, byte, ch); }
int pb___CharsetMsftCp852MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP852, ch, byte); }
// Small and capital letters alternate: 0xA0 gives U+0430 and 0xA1 gives U+0410.
int pb___CharsetMsftCp855MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP855, byte, ch); }
int pb___CharsetMsftCp855MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP855, ch, byte); }
int pb___CharsetMsftCp857MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP857, byte, ch); }
int pb___CharsetMsftCp857MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP857, ch, byte); }
int pb___CharsetMsftCp860MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP860, byte, ch); }
int pb___CharsetMsftCp860MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP860, ch, byte); }
int pb___CharsetMsftCp861MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP861, byte, ch); }
int pb___CharsetMsftCp861MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP861, ch, byte); }
// The Hebrew letters begin at 0x80, which gives U+05D0, whereas ISO 8859-8 and CP1255 have that
// letter at 0xE0.
int pb___CharsetMsftCp862MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP862, byte, ch); }
int pb___CharsetMsftCp862MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP862, ch, byte); }
int pb___CharsetMsftCp863MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP863, byte, ch); }
int pb___CharsetMsftCp863MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP863, ch, byte); }
int pb___CharsetMsftCp864MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP864, byte, ch); }
int pb___CharsetMsftCp864MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP864, ch, byte); }
// A close relative of CP437, with Nordic letters in place of some signs: 0x9B is U+00F8 here and
// the cent sign U+00A2 there.
int pb___CharsetMsftCp865MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP865, byte, ch); }
int pb___CharsetMsftCp865MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP865, ch, byte); }
// The small letters are split in two runs: 0xA0 gives U+0430, but U+0440, 16 letters on, is at
// 0xE0 and not at 0xB0.
int pb___CharsetMsftCp866MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP866, byte, ch); }
int pb___CharsetMsftCp866MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP866, ch, byte); }
int pb___CharsetMsftCp869MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP869, byte, ch); }
int pb___CharsetMsftCp869MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP869, ch, byte); }
int pb___CharsetMsftCp874MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP874, byte, ch); }
int pb___CharsetMsftCp874MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP874, ch, byte); }
int pb___CharsetMsftCp875MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP875, byte, ch); }
int pb___CharsetMsftCp875MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP875, ch, byte); }
int pb___CharsetMsftCp1026MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP1026, byte, ch); }
int pb___CharsetMsftCp1026MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP1026, ch, byte); }
int pb___CharsetMsftCp1250MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP1250, byte, ch); }
int pb___CharsetMsftCp1250MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP1250, ch, byte); }
int pb___CharsetMsftCp1251MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP1251, byte, ch); }
int pb___CharsetMsftCp1251MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP1251, ch, byte); }
// Bytes from 0x80 to 0x9F hold printable characters here, such as 0x80 for the euro sign U+20AC
// and 0x93 for U+201C, where ISO 8859-1 has control codes.
int pb___CharsetMsftCp1252MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP1252, byte, ch); }
int pb___CharsetMsftCp1252MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP1252, ch, byte); }
int pb___CharsetMsftCp1253MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP1253, byte, ch); }
int pb___CharsetMsftCp1253MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP1253, ch, byte); }
int pb___CharsetMsftCp1254MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP1254, byte, ch); }
int pb___CharsetMsftCp1254MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP1254, ch, byte); }
int pb___CharsetMsftCp1255MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP1255, byte, ch); }
int pb___CharsetMsftCp1255MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP1255, ch, byte); }
int pb___CharsetMsftCp1256MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP1256, byte, ch); }
// U+0627 gives 0xC7, as in ISO 8859-6, but U+067E gives 0x81 here and has no byte there.
int pb___CharsetMsftCp1256MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP1256, ch, byte); }
int pb___CharsetMsftCp1257MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP1257, byte, ch); }
int pb___CharsetMsftCp1257MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP1257, ch, byte); }
int pb___CharsetMsftCp1258MapByteToChar(int64_t byte, uint32_t* ch) { return toChar(PB_CHARSET_MSFT_CP1258, byte, ch); }
// The lookup does not take characters apart. U+1EBF returns false although its parts U+00EA and
// U+0301 both have bytes, so splitting it is left to the caller.
int pb___CharsetMsftCp1258MapCharToByte(uint32_t ch, uint8_t* byte) { return toByte(PB_CHARSET_MSFT_CP1258, ch, byte); }

// clang-format on
