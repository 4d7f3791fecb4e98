/*
 * Reads typed items one after another from a buffer in the older byte code. Every read of raw
 * bytes comes down to pbDecoderTrySkip, which checks the bounds and moves the offset; the item
 * functions build on it and on each other, so a string is a count followed by characters. Errors
 * stick: once the flag is set, nothing remains and later reads fail. The item functions clear a
 * single result first and store the value only when it is complete.
 */
#include "pb/deprecated/pb_decoder.h"
#include <vector>
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/base/value/pb_vector.h"
#include "pb/deprecated/pb_store_legacy_binary.h"
#include "pb/object/pb_record.h"

struct PbDecoder : pb::Object<PbDecoder, pb___sort_PB_DECODER> {
    Ref<PbBuffer> buffer;
    // Stays between 0 and the buffer's length, since only pbDecoderTrySkip moves it, after its
    // check.
    int64_t offset = 0;
    bool error = false;

    explicit PbDecoder(PbBuffer* buffer) : buffer(buffer) {}

    // Returns false so that a caller can record the error and leave in one statement.
    int fail() {
        error = true;
        return false;
    }
};

PB_DEFINE_TYPE(PbDecoder, pbDecoder, pb, PB_DECODER);
PB_GET(pbDecoder, dec, Buffer, buffer);
PB_GET(pbDecoder, dec, Error, error);

New<PbDecoder> pbDecoderCreate(PbBuffer* buf) {
    PB_CHECK( buf );
    return pb::make<PbDecoder>(buf);
}

int64_t pbDecoderLength(PbDecoder* dec) {
    PB_CHECK( dec );
    return pbBufferLength(dec->buffer);
}

// After an error the stored offset is passed over in favour of the length, which makes the
// remaining count 0.
int64_t pbDecoderOffset(PbDecoder* dec) { return pbDecoderError(dec) ? pbDecoderLength(dec) : dec->offset; }

int64_t pbDecoderRemaining(PbDecoder* dec) { return pbDecoderLength(dec) - pbDecoderOffset(dec); }

void pbDecoderSetError(PbDecoder* dec) {
    PB_CHECK( dec );
    dec->error = true;
}

int pbDecoderTrySkip(PbDecoder* dec, int64_t length) {
    PB_CHECK( length >= 0 );
    // Comparing with what remains, rather than adding length to the offset, cannot overflow. The
    // error test makes even a skip of 0 bytes fail after an error.
    if (pbDecoderError(dec) || length > pbDecoderRemaining(dec)) return dec->fail();
    dec->offset += length;
    return true;
}

int pbDecoderTryRead(PbDecoder* dec, Ref<PbBuffer>* dest, int64_t length) {
    PB_CHECK( length == 0 || ( dest && *dest ) );
    if (!pbDecoderTrySkip(dec, length)) return false;
    // The offset has already moved past the bytes, so they begin at offset - length.
    if (length) pbBufferAppendInner(dest, dec->buffer, dec->offset - length, length);
    return true;
}

int pbDecoderTryReadBytes(PbDecoder* dec, uint8_t* bytes, int64_t length) {
    PB_CHECK( length == 0 || bytes );
    if (!pbDecoderTrySkip(dec, length)) return false;
    pbBufferReadBytes(dec->buffer, dec->offset - length, bytes, length);
    return true;
}

int pbDecoderTryReadByte(PbDecoder* dec, uint8_t* byte) { return pbDecoderTryReadBytes(dec, byte, 1); }

// Stores a result, unless the caller has passed null for it.
template <class T>
requires std::is_arithmetic_v<T>

static void give(T* dest, std::type_identity_t<T> value) {
    if (dest) *dest = value;
}

// The type is deduced from dest alone, which lets callers pass nullptr or a new object as the
// value.
template <class T> static void give(Ref<T>* dest, std::type_identity_t<Ref<T>> value) {
    if (dest) pb::replace(*dest, std::move(value));
}

int pbDecoderTryDecodeBool(PbDecoder* dec, int* b) {
    give(b, 0);
    uint8_t byte;
    // Only 0 and 1 are accepted, the two bytes that pbEncoderEncodeBool writes.
    if (!pbDecoderTryReadByte(dec, &byte) || byte > 1) return dec->fail();
    give(b, byte);
    return true;
}

// The first byte holds the sign and the number of digits, which follow in base 256. The number 0x7F means that the real
// number of digits follows first, as an integer that may not use this escape again.
static bool readInt(PbDecoder* dec, int64_t* i, bool mayBeLong = true) {
    uint8_t head;
    if (!pbDecoderTryReadByte(dec, &head)) return false;
    int64_t digits = head & 0x7F;
    // The nested call passes false, so the recursion goes one level deep at most.
    if (digits == 0x7F && (!mayBeLong || !readInt(dec, &digits, false) || digits < 0)) return dec->fail();
    // With this settled in advance, the reads in the loop cannot fail, and their results need no
    // test.
    if (digits > pbDecoderRemaining(dec)) return dec->fail();
    for (*i = 0; digits; --digits) {
        uint8_t digit;
        pbDecoderTryReadByte(dec, &digit);
        // A negative number is built by subtracting digits, so the lowest int64_t is reached
        // without overflow. 82 01 2C gives -1, then -256 - 44 = -300.
        int64_t signedDigit = head & 0x80 ? -int64_t(digit) : digit;
        if (__builtin_mul_overflow(*i, 256, i) || __builtin_add_overflow(*i, signedDigit, i)) return dec->fail();
    }
    return true;
}

int pbDecoderTryDecodeInt(PbDecoder* dec, int64_t* i) {
    give(i, 0);
    // A local takes the value because readInt may leave a partial number behind when it fails; the
    // caller's result then stays 0.
    int64_t value;
    if (!readInt(dec, &value)) return false;
    give(i, value);
    return true;
}

int pbDecoderTryDecodeChar(PbDecoder* dec, uint32_t* ch) {
    give(ch, 0);
    uint8_t first;
    if (!pbDecoderTryReadByte(dec, &first)) return false;
    uint32_t value = first;
    // The high bit announces two more bytes, and its lower seven bits are the top of the value: 81
    // F6 00 is 0x1F600.
    if (first >= 0x80) {
        uint8_t more[2];
        if (!pbDecoderTryReadBytes(dec, more, 2)) return false;
        value = uint32_t(first & 0x7F) << 16 | uint32_t(more[0]) << 8 | more[1];
    }
    if (!PB_CHAR_OK(value)) return dec->fail();
    give(ch, value);
    return true;
}

int pbDecoderTryDecodeChars(PbDecoder* dec, uint32_t* chs, int64_t length) {
    PB_CHECK( length >= 0 );
    PB_CHECK( length == 0 || chs );
    for (int64_t i = 0; i < length; ++i)
        if (!pbDecoderTryDecodeChar(dec, &chs[i])) return false;
    // Matters for length 0, where the loop reads nothing but an earlier error must still give
    // false.
    return !pbDecoderError(dec);
}

// Reads the number of items that follow. Each takes at least a byte, so a number above what remains is an error.
static bool readCount(PbDecoder* dec, int64_t* count) {
    if (!readInt(dec, count)) return false;
    if (*count < 0 || *count > pbDecoderRemaining(dec)) return dec->fail();
    return true;
}

int pbDecoderTryDecodeString(PbDecoder* dec, Ref<PbString>* pbs) {
    give(pbs, nullptr);
    int64_t length;
    if (!readCount(dec, &length)) return false;
    // readCount has limited length to the bytes that remain, so a false count cannot demand more
    // than four bytes of memory for each of them.
    std::vector<uint32_t> chs(size_t(length), 0);
    if (!pbDecoderTryDecodeChars(dec, chs.data(), length)) return false;
    give(pbs, pbStringCreateFromCharsCopy(chs.data(), length));
    return true;
}

int pbDecoderTryDecodeBuffer(PbDecoder* dec, Ref<PbBuffer>* buf) {
    give(buf, nullptr);
    int64_t length;
    if (!readCount(dec, &length)) return false;
    Ref<PbBuffer> result = pbBufferCreate();
    // The result needs no test: readCount has just shown that length bytes remain and that there
    // is no error.
    pbDecoderTryRead(dec, &result, length);
    give(buf, result);
    return true;
}

int pbDecoderTryDecodeStore(PbDecoder* dec, Ref<PbStore>* store) {
    give(store, nullptr);
    Ref<PbStore> result = pbStoreLegacyBinaryTryDecodeFromDecoder(dec);
    give(store, result);
    return result != nullptr;
}

int pbDecoderTryDecodeStringVector(PbDecoder* dec, Ref<PbVector>* vec) {
    give(vec, nullptr);
    int64_t count;
    if (!readInt(dec, &count)) return false;
    Ref<PbVector> result = pbVectorCreate();
    // No memory is reserved by count. One that is too large ends at the first string that cannot
    // be read, and vec stays null.
    for (int64_t i = 0; i < count; ++i) {
        Ref<PbString> pbs;
        if (!pbDecoderTryDecodeString(dec, &pbs)) return false;
        pbVectorAppendString(&result, pbs);
    }
    give(vec, result);
    return true;
}

int pbDecoderTryDecodeIdentifier(PbDecoder* dec, Ref<PbIdentifier>* id) {
    give(id, nullptr);
    Ref<PbBuffer> buffer;
    if (!pbDecoderTryDecodeBuffer(dec, &buffer)) return false;
    // The bytes are consumed by now, so if they form no identifier, the next item can still be
    // read.
    Ref<PbIdentifier> result = pbIdentifierTryCreateFromBuffer(buffer);
    give(id, result);
    return result != nullptr;
}

// Reads a presence byte and calls decode only if it is 1. 00 gives true and null, while 01 00 as a
// string gives an empty one.
template <class T> static int decodeOptional(PbDecoder* dec, Ref<T>* result, int (*decode)(PbDecoder*, Ref<T>*)) {
    give(result, nullptr);
    int isPresent;
    if (!pbDecoderTryDecodeBool(dec, &isPresent)) return false;
    return !isPresent || decode(dec, result);
}

int pbDecoderTryDecodeOptionalString(PbDecoder* dec, Ref<PbString>* pbs) {
    return decodeOptional(dec, pbs, pbDecoderTryDecodeString);
}

int pbDecoderTryDecodeOptionalBuffer(PbDecoder* dec, Ref<PbBuffer>* buf) {
    return decodeOptional(dec, buf, pbDecoderTryDecodeBuffer);
}

int pbDecoderTryDecodeOptionalStore(PbDecoder* dec, Ref<PbStore>* store) {
    return decodeOptional(dec, store, pbDecoderTryDecodeStore);
}

int pbDecoderTryDecodeOptionalStringVector(PbDecoder* dec, Ref<PbVector>* vec) {
    return decodeOptional(dec, vec, pbDecoderTryDecodeStringVector);
}

// False has two meanings here, a decoding error or bytes that form no identifier; pbDecoderError
// tells them apart.
int pbDecoderTryDecodeOptionalIdentifier(PbDecoder* dec, Ref<PbIdentifier>* id) {
    return decodeOptional(dec, id, pbDecoderTryDecodeIdentifier);
}
