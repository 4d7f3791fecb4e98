/*
 * Appends values to a growing buffer in the older byte code that pbDecoder functions read back.
 * Every function reaches the buffer through written, which ends the process on a null encoder. The
 * Write functions add bytes as they are, while the Encode functions give each kind of item its
 * layout, the larger ones being made of integers, characters and buffers. No item carries its
 * type, so the order of calls is part of the format.
 */
#include "pb/deprecated/pb_encoder.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/base/value/pb_vector.h"
#include "pb/deprecated/pb_store_legacy_binary.h"

struct PbEncoder : pb::Object<PbEncoder, pb___sort_PB_ENCODER> {
    Ref<PbBuffer> buffer = pbBufferCreate();
};

PB_DEFINE_TYPE(PbEncoder, pbEncoder, pb, PB_ENCODER);

// Hands out the address of the reference, not the buffer, because the append functions take a Ref
// they can update.
static Ref<PbBuffer>* written(PbEncoder* enc) {
    PB_CHECK( enc );
    return &enc->buffer;
}

New<PbEncoder> pbEncoderCreate() { return pb::make<PbEncoder>(); }

New<PbBuffer> pbEncoderBuffer(PbEncoder* enc) { return *written(enc); }

int64_t pbEncoderLength(PbEncoder* enc) { return pbBufferLength(*written(enc)); }

void pbEncoderClear(PbEncoder* enc) { pbBufferClear(written(enc)); }

void pbEncoderWrite(PbEncoder* enc, PbBuffer* buf) { pbBufferAppend(written(enc), buf); }

void pbEncoderWriteLeading(PbEncoder* enc, PbBuffer* buf, int64_t byteCount) {
    pbBufferAppendLeading(written(enc), buf, byteCount);
}

void pbEncoderWriteTrailing(PbEncoder* enc, PbBuffer* buf, int64_t byteCount) {
    pbBufferAppendTrailing(written(enc), buf, byteCount);
}

void pbEncoderWriteInner(PbEncoder* enc, PbBuffer* buf, int64_t byteOffset, int64_t byteCount) {
    pbBufferAppendInner(written(enc), buf, byteOffset, byteCount);
}

void pbEncoderWriteOuter(PbEncoder* enc, PbBuffer* buf, int64_t byteOffset, int64_t byteCount) {
    pbBufferAppendOuter(written(enc), buf, byteOffset, byteCount);
}

void pbEncoderWriteByte(PbEncoder* enc, uint8_t byte) { pbBufferAppendByte(written(enc), byte); }

void pbEncoderWriteBytes(PbEncoder* enc, const uint8_t* bytes, int64_t byteCount) {
    pbBufferAppendBytes(written(enc), bytes, byteCount);
}

void pbEncoderWriteZero(PbEncoder* enc, int64_t byteCount) { pbBufferAppendZero(written(enc), byteCount); }

void pbEncoderWriteOne(PbEncoder* enc, int64_t byteCount) { pbBufferAppendOne(written(enc), byteCount); }

// Adds the bytes of src with no length before them, so a reader must know where they end.
void pbEncoderWriteEncoder(PbEncoder* enc, PbEncoder* src) { pbEncoderWrite(enc, *written(src)); }

// Any nonzero value becomes 1, as the decoder rejects bytes above 1.
void pbEncoderEncodeBool(PbEncoder* enc, int b) { pbEncoderWriteByte(enc, b != 0); }

void pbEncoderEncodeInt(PbEncoder* enc, int64_t i) {
    // Negating as unsigned is defined even for the lowest int64_t, whose magnitude is 2^63.
    uint64_t magnitude = i < 0 ? -uint64_t(i) : uint64_t(i);
    uint8_t bytes[9];  // filled from the end: the digits in base 256, and before them the sign and their number
    uint8_t* first = bytes + sizeof bytes;
    // Zero has no digits and becomes the single byte 00; 300 becomes 02 01 2C and -300 becomes 82
    // 01 2C. Eight digits are the most, so the decoder's 0x7F escape is never written.
    for (; magnitude; magnitude >>= 8) *--first = uint8_t(magnitude);
    int64_t digits = bytes + sizeof bytes - first;
    *--first = uint8_t(digits | (i < 0 ? 0x80 : 0));
    pbEncoderWriteBytes(enc, first, digits + 1);
}

void pbEncoderEncodeChar(PbEncoder* enc, uint32_t ch) { pbEncoderEncodeChars(enc, &ch, 1); }

void pbEncoderEncodeChars(PbEncoder* enc, const uint32_t* chs, int64_t length) {
    PB_CHECK( length >= 0 );
    PB_CHECK( length == 0 || chs );
    // Collected first and appended in one go after the loop, once every character has passed its
    // check.
    std::string bytes;
    for (int64_t i = 0; i < length; ++i) {
        uint32_t ch = chs[i];
        PB_CHECK( PB_CHAR_OK( ch ) );
        // From 0x80 up, a character takes three bytes, the first with its high bit set: 0x20AC
        // becomes 80 20 AC. Smaller ones take a single byte.
        if (ch >= 0x80) {
            bytes += char(0x80 | ch >> 16);
            bytes += char(ch >> 8);
        }
        bytes += char(ch);
    }
    pb::append(written(enc), bytes);
}

void pbEncoderEncodeString(PbEncoder* enc, PbString* pbs) {
    // The count is in characters, not bytes, as the decoder expects. A string of just 0x20AC is 01
    // 01 80 20 AC.
    pbEncoderEncodeInt(enc, pbStringLength(pbs));
    pbEncoderEncodeChars(enc, pbStringBacking(pbs), pbStringLength(pbs));
}

void pbEncoderEncodeBuffer(PbEncoder* enc, PbBuffer* buf) {
    // The length written next counts whole bytes and could not describe a partial last one.
    // Checking first also means that nothing has been written when this fails.
    PB_CHECK( pbBufferBitIsAligned( buf ) );
    pbEncoderEncodeInt(enc, pbBufferLength(buf));
    pbEncoderWrite(enc, buf);
}

void pbEncoderEncodeStore(PbEncoder* enc, PbStore* store) { pbStoreLegacyBinaryEncodeToEncoder(store, enc); }

void pbEncoderEncodeStringVector(PbEncoder* enc, PbVector* vec) {
    pbEncoderEncodeInt(enc, pbVectorLength(vec));
    // The number of elements goes first, and each string then carries its own length. Ref holds
    // the converted string until it has been encoded.
    for (PbObj* element : pb::elements(vec)) pbEncoderEncodeString(enc, Ref(pbObjToString(element)));
}

void pbEncoderEncodeIdentifier(PbEncoder* enc, PbIdentifier* id) {
    // Stored just like a buffer; only the decoder's identifier function checks that the bytes form
    // one.
    pbEncoderEncodeBuffer(enc, Ref(pbIdentifierBuffer(id)));
}

void pbEncoderEncodeOptionalString(PbEncoder* enc, PbString* pbs) {
    // The presence byte keeps null apart from empty: null is 00, an empty string 01 00.
    pbEncoderEncodeBool(enc, pbs != nullptr);
    if (pbs) pbEncoderEncodeString(enc, pbs);
}

void pbEncoderEncodeOptionalBuffer(PbEncoder* enc, PbBuffer* buf) {
    pbEncoderEncodeBool(enc, buf != nullptr);
    if (buf) pbEncoderEncodeBuffer(enc, buf);
}

void pbEncoderEncodeOptionalStore(PbEncoder* enc, PbStore* store) {
    pbEncoderEncodeBool(enc, store != nullptr);
    if (store) pbEncoderEncodeStore(enc, store);
}

void pbEncoderEncodeOptionalStringVector(PbEncoder* enc, PbVector* vec) {
    // An empty vector counts as present and becomes 01 00, a null one 00.
    pbEncoderEncodeBool(enc, vec != nullptr);
    if (vec) pbEncoderEncodeStringVector(enc, vec);
}

void pbEncoderEncodeOptionalIdentifier(PbEncoder* enc, PbIdentifier* id) {
    pbEncoderEncodeBool(enc, id != nullptr);
    if (id) pbEncoderEncodeIdentifier(enc, id);
}
