#include "pb/charset/pb_charset.h"
#include "pb/charset/pb_charset_single_byte_tables.h"

// clang-format off
#define CHARSETS(X) \
    X(ASCII, Ascii) X(ISO_8859_1, Iso8859_1) X(ISO_8859_2, Iso8859_2) X(ISO_8859_3, Iso8859_3) \
    X(ISO_8859_4, Iso8859_4) X(ISO_8859_5, Iso8859_5) X(ISO_8859_6, Iso8859_6) X(ISO_8859_7, Iso8859_7) \
    X(ISO_8859_8, Iso8859_8) X(ISO_8859_9, Iso8859_9) X(ISO_8859_10, Iso8859_10) X(ISO_8859_11, Iso8859_11) \
    X(ISO_8859_13, Iso8859_13) X(ISO_8859_14, Iso8859_14) X(ISO_8859_15, Iso8859_15) \
    X(ISO_8859_16, Iso8859_16) X(KOI_8R, Koi8R) X(MSFT_CP037, MsftCp037) X(MSFT_CP437, MsftCp437) \
    X(MSFT_CP500, MsftCp500) X(MSFT_CP850, MsftCp850) X(MSFT_CP852, MsftCp852) X(MSFT_CP855, MsftCp855) \
    X(MSFT_CP857, MsftCp857) X(MSFT_CP860, MsftCp860) X(MSFT_CP861, MsftCp861) X(MSFT_CP862, MsftCp862) \
    X(MSFT_CP863, MsftCp863) X(MSFT_CP864, MsftCp864) X(MSFT_CP865, MsftCp865) X(MSFT_CP866, MsftCp866) \
    X(MSFT_CP869, MsftCp869) X(MSFT_CP874, MsftCp874) X(MSFT_CP875, MsftCp875) X(MSFT_CP1026, MsftCp1026) \
    X(MSFT_CP1250, MsftCp1250) X(MSFT_CP1251, MsftCp1251) X(MSFT_CP1252, MsftCp1252) \
    X(MSFT_CP1253, MsftCp1253) X(MSFT_CP1254, MsftCp1254) X(MSFT_CP1255, MsftCp1255) \
    X(MSFT_CP1256, MsftCp1256) X(MSFT_CP1257, MsftCp1257) X(MSFT_CP1258, MsftCp1258)
// clang-format on

#define DEFINE(NAME, stem)                                                     \
    int pb___Charset##stem##MapByteToChar(int64_t byte, uint32_t* charOut) {   \
        PB_CHECK( charOut );                                                   \
        uint16_t ch = pb::singlebyte::charsOf(PB_CHARSET_##NAME)[byte & 0xFF]; \
        if (ch != pb::singlebyte::undefined) *charOut = ch;                    \
        return ch != pb::singlebyte::undefined;                                \
    }                                                                          \
    int pb___Charset##stem##MapCharToByte(uint32_t ch, uint8_t* byteOut) {     \
        PB_CHECK( byteOut );                                                   \
        return pb::singlebyte::findByte(PB_CHARSET_##NAME, ch, byteOut);       \
    }
CHARSETS(DEFINE)

#define ROW(NAME, stem) {pb___Charset##stem##MapByteToChar, pb___Charset##stem##MapCharToByte},
const pb::singlebyte::MapFuncs pb::singlebyte::mapFuncs[] = {CHARSETS(ROW)};
