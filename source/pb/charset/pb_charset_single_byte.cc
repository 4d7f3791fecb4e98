/*
 * Converts between text and charsets in which a byte stands for one character, either a whole text
 * at once or as a stream. The whole-text functions make a single fast run over the input and
 * return null if it stops early, which leaves the case to the stream codec. A stream keeps its
 * state in a closure: runs do the bulk from the tables, and a mapping function deals with the
 * character at which a run stops. Text to be written first passes through a normaliser that
 * composes letters and marks, so a sink must be flushed at the end to bring out what is held back.
 */
#include "pb/charset/pb_charset_single_byte.h"
#include <algorithm>
#include "pb/charset/pb_charset_codec.h"
#include "pb/charset/pb_charset_single_byte_tables.h"
#include "pb/unicode/pb_unicode_cccv.h"
#include "pb/unicode/pb_unicode_cdmt.h"
#include "pb/unicode/pb_unicode_lookup.h"
#include "pb/unicode/pb_unicode_normalizer.h"

using namespace pb::singlebyte;

constexpr int64_t noTables = -1;  // in place of a charset, for a mapping function that may be anybody's

// The compiler turns loops of these lengths into vector instructions. The longer stride pays off only in encoding.
constexpr int64_t decodeStride = 16;
constexpr int64_t encodeStride = 32;

// Joins all elements by OR, so the loop has no branch. The result is never less than any element,
// so true is reliable. False may be a false alarm unless end is a power of two: 0x80 and 0x21 give
// 0xA1, which is not below 0xA0. A false alarm costs only the slower path.
template <int64_t stride, class Element> static bool areBelow(const Element* elements, uint32_t end) {
    uint32_t bits = 0;
    for (int i = 0; i < stride; ++i) bits |= elements[i];
    return bits < end;
}

// The two ranges must not overlap. Narrowing to bytes loses nothing only because encodeRun first
// checks the characters with areBelow.
template <int64_t stride, class To, class From> static void copy(To* __restrict to, const From* __restrict from) {
    for (int i = 0; i < stride; ++i) to[i] = To(from[i]);
}

// Both runs convert up to the first byte or character that the charset does not have, and return how many they did.
static int64_t decodeRun(int64_t charset, const uint8_t* bytes, int64_t length, uint32_t* __restrict out) {
    const uint16_t* chars = charsOf(charset);
    // Bytes below this number stand for the character of the same number, so they need no lookup.
    uint32_t same = sameTable[charset];
    int64_t i = 0;
    for (; length - i >= decodeStride; i += decodeStride) {
        if (areBelow<decodeStride>(bytes + i, same)) {
            copy<decodeStride>(out + i, bytes + i);
            continue;
        }
        uint16_t part[decodeStride];
#pragma GCC unroll 16
        for (int j = 0; j < decodeStride; ++j) part[j] = chars[bytes[i + j]];
        // The whole stride is stored before it is checked. Output past the returned count may
        // therefore hold leftovers, but never past length.
        copy<decodeStride>(out + i, part);
        // i has not moved on, so the loop below repeats this stride byte by byte and finds the
        // exact place to stop. A character from 0x8000 up that is defined ends the fast loop too,
        // and the rest is then converted singly.
        if (!areBelow<decodeStride>(part, 0x8000)) break;  // one of them may be undefined
    }
    for (; i < length && chars[bytes[i]] != undefined; ++i) out[i] = chars[bytes[i]];
    return i;
}

static int64_t encodeRun(int64_t charset, const uint32_t* chars, int64_t length, uint8_t* __restrict out) {
    uint32_t same = sameTable[charset];
    for (int64_t i = 0; i < length;) {
        if (length - i >= encodeStride && areBelow<encodeStride>(chars + i, same)) {
            copy<encodeStride>(out + i, chars + i);
            i += encodeStride;
            continue;
        }
        // After one part done singly, the fast path gets another try. With 70 characters and an
        // accented letter at 5, characters 0 to 31 go singly, 32 to 63 may go at once, and 64 to
        // 69 go singly as too few for a stride.
        for (int64_t partEnd = std::min(length, i + encodeStride); i < partEnd; ++i)
            if (!findByte(charset, chars[i], out + i)) return i;
    }
    return length;
}

// Null means that some byte is undefined in the charset. What becomes of it depends on flags,
// which this function does not have.
New<PbString> pb::singlebyte::decodePlain(int64_t charset, PbBuffer* buf) {
    int64_t length = pbBufferLength(buf);
    // Up to 1024 characters fit in an array on the stack, and the string gets a copy of them. A
    // longer text is decoded into memory that the string takes over, which saves the copy.
    if (length <= pb::blockLength) {
        uint32_t chars[pb::blockLength];
        bool isWhole = decodeRun(charset, pbBufferBacking(buf), length, chars) == length;
        return isWhole ? pbStringCreateFromCharsCopy(chars, length) : nullptr;
    }
    auto* chars = static_cast<uint32_t*>(pbMemAllocN(length, sizeof(uint32_t)));
    if (decodeRun(charset, pbBufferBacking(buf), length, chars) == length)
        return pbStringCreateFromCharsUse(chars, length);
    // The string takes over the memory only on success, so here it must be freed.
    pbMemFree(chars);
    return nullptr;
}

New<PbBuffer> pb::singlebyte::encodePlain(int64_t charset, PbString* pbs) {
    int64_t length = pbStringLength(pbs);
    const uint32_t* chars = pbStringBacking(pbs);
    if (length == 0) return pbBufferCreate();
    // The sink composes text before it encodes it, and this shortcut does not. It may therefore
    // take only text that composing would leave alone. For charsets marked in the table the test
    // is skipped.
    if (!stableTable[charset] && !pb::unicode::areStable(chars, size_t(length), PB_UNICODE_NORMAL_FORM_C))
        return nullptr;
    auto* bytes = static_cast<uint8_t*>(pbMemAlloc(length));
    if (encodeRun(charset, chars, length, bytes) == length) return pbBufferCreateFromBytesUse(bytes, length);
    pbMemFree(bytes);
    return nullptr;
}

// The state of a character source. If charset is not noTables, mapFunc must agree with the tables
// of that charset, since either may convert a given byte.
struct PbCharsetMapCharSourceClosure
    : pb::Object<PbCharsetMapCharSourceClosure, pb___sort_PB___CHARSET_MAP_CHAR_SOURCE_CLOSURE>,
      pb::Decoder {
    PbCharsetMapByteToCharFunc mapFunc;
    int64_t charset;

    PbCharsetMapCharSourceClosure(PbByteSource* byteSource, int64_t flags, PbCharsetMapByteToCharFunc mapFunc,
                                  int64_t charset)
        : Decoder(byteSource, flags), mapFunc(mapFunc), charset(charset) {
        PB_CHECK( mapFunc );
    }

    bool decode(uint32_t*& out, uint32_t* outEnd) {
        while (out < outEnd) {
            // The end of the input and a read error both stop the refill. Only the error makes the
            // result false; at the end, the characters stored so far stand.
            if (next == end && !refill()) return !pbByteSourceError(source);
            if (charset != noTables) {
                // The run is limited by the bytes left in the block and by the room in the output,
                // whichever is less.
                int64_t run = decodeRun(charset, next, std::min(end - next, outEnd - out), out);
                next += run;
                out += run;
            }
            // The run may have ended for lack of bytes or room, and then there is no odd byte to
            // deal with.
            if (next == end || out == outEnd) continue;
            // The byte is consumed even if it is invalid, so decoding goes on behind it. There is
            // room for the one character that either branch may store.
            if (mapFunc(*next++, out)) ++out;
            else if (!substitute(out)) return false;
        }
        return true;
    }
};

// The letter and the mark that a character is composed of, or null.
static const uint32_t* partsOf(uint32_t ch) {
    const pb::unicode::Decomposition& parts = pb::unicode::decomposition(ch);
    // A canonical decomposition may also be a single character, which offers no separate mark.
    return parts.type == PB_UNICODE_CDMT_CANONICAL && parts.length == 2 ? parts.begin() : nullptr;
}

// The state of a character sink. Text waits in two places: in the normaliser, as characters that
// may still combine, and in the block, as finished bytes.
struct PbCharsetMapCharSinkClosure
    : pb::Object<PbCharsetMapCharSinkClosure, pb___sort_PB___CHARSET_MAP_CHAR_SINK_CLOSURE>,
      pb::Encoder {
    PbCharsetMapCharToByteFunc mapFunc;
    int64_t charset;
    uint8_t substitute = 0;
    Ref<PbUnicodeNormalizer> normalizer = pbUnicodeNormalizerCreate(PB_UNICODE_NORMAL_FORM_C);

    PbCharsetMapCharSinkClosure(PbByteSink* byteSink, int64_t flags, PbCharsetMapCharToByteFunc mapFunc,
                                int64_t charset)
        : Encoder(byteSink, flags), mapFunc(mapFunc), charset(charset) {
        PB_CHECK( mapFunc );
        // Chosen once here, so that encode needs no search when it meets a character that the
        // charset lacks.
        if (!mapFunc(pb::replacementChar, &substitute)) mapFunc('?', &substitute);
    }

    bool push() {  // what the normaliser has ready
        uint32_t chars[pb::blockLength];
        while (int64_t count = pbUnicodeNormalizerReadChars(normalizer, chars, pb::blockLength)) {
            for (int64_t i = 0; i < count;) {
                if (charset != noTables) {
                    // With 1000 bytes in the block and 100 characters to go, the run takes 24. The
                    // block is then written out, and the next round takes the other 76.
                    int64_t room = pb::blockLength - length;
                    int64_t run = encodeRun(charset, chars + i, std::min(count - i, room), block + length);
                    i += run;
                    length += run;
                }
                // This must come before the other case: with a full block, the run stopped for
                // lack of room, and the next character may be quite ordinary.
                if (length == pb::blockLength) {
                    if (!flush()) return false;
                } else if (i < count) {
                    if (!encode(chars[i++])) return false;
                }
            }
        }
        return true;
    }

    bool encode(uint32_t ch) {
        uint8_t byte, mark;
        if (mapFunc(ch, &byte)) return add(byte);
        if (split(ch, &byte, &mark)) return add(byte) && add(mark);
        // This flag is tested first and would win if both were set. pbCharsetFlagsNormalize clears
        // it in that case.
        if (flags & PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER) return false;
        return flags & PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS || add(substitute);
    }

    // Writes the block out as soon as it is full, so there is always a free place on entry.
    bool add(uint8_t byte) {
        block[length++] = byte;
        return length < pb::blockLength || flush();
    }

    // Finds a letter and a mark that make the character together. windows-1258 writes "ệ" as "ê" and a dot below.
    bool split(uint32_t ch, uint8_t* letter, uint8_t* mark) const {
        using namespace pb::unicode;
        const uint32_t* parts = partsOf(ch);
        if (!parts) return false;
        // The simple case: "ế" (U+1EBF) consists of U+00EA and the acute accent U+0301, and
        // windows-1258 has both.
        if (mapFunc(parts[1], mark)) return mapFunc(parts[0], letter);

        // Unicode adds a mark below before one above, as in "ẹ" and a circumflex. The other order means the same.
        const uint32_t* inner = partsOf(parts[0]);
        // The marks may change places only because one stands below and the other above. Two marks
        // on the same side would stack differently.
        if (!inner || combiningClass(inner[1]) != PB_UNICODE_CCCV_BELOW) return false;
        if (combiningClass(parts[1]) != PB_UNICODE_CCCV_ABOVE) return false;
        // For "ệ" (U+1EC7), the parts are U+1EB9 and U+0302, and the inner parts are "e" and
        // U+0323. Composing "e" with U+0302 gives U+00EA, and U+0323 remains as the mark. Zero
        // means that there is no such composed character.
        uint32_t composed = compose(inner[0], parts[1]);
        return composed && mapFunc(composed, letter) && mapFunc(inner[1], mark);
    }
};

constinit PbSort pb___sort_PB___CHARSET_MAP_CHAR_SOURCE_CLOSURE = {{PB___OBJ_TYPE_SORT},
                                                                   &pb___module,
                                                                   "PB___CHARSET_MAP_CHAR_SOURCE_CLOSURE",
                                                                   pb___CharsetMapCharSourceClosureFreeFunc,
                                                                   nullptr,
                                                                   nullptr};
PB_DEFINE_FAMILY(PbCharsetMapCharSourceClosure, pb___CharsetMapCharSourceClosure, pb,
                 PB___CHARSET_MAP_CHAR_SOURCE_CLOSURE);

void pb___CharsetMapCharSourceClosureFreeFunc(PbObj* csc) {
    PB_CHECK( csc );
    pb::freeFunc<PbCharsetMapCharSourceClosure>(pb___CharsetMapCharSourceClosureFrom(csc));
}

constinit PbSort pb___sort_PB___CHARSET_MAP_CHAR_SINK_CLOSURE = {{PB___OBJ_TYPE_SORT},
                                                                 &pb___module,
                                                                 "PB___CHARSET_MAP_CHAR_SINK_CLOSURE",
                                                                 pb___CharsetMapCharSinkClosureFreeFunc,
                                                                 nullptr,
                                                                 nullptr};
PB_DEFINE_FAMILY(PbCharsetMapCharSinkClosure, pb___CharsetMapCharSinkClosure, pb, PB___CHARSET_MAP_CHAR_SINK_CLOSURE);

void pb___CharsetMapCharSinkClosureFreeFunc(PbObj* csc) {
    PB_CHECK( csc );
    pb::freeFunc<PbCharsetMapCharSinkClosure>(pb___CharsetMapCharSinkClosureFrom(csc));
}

New<PbCharSource> pb::singlebyte::createSource(PbByteSource* byteSource, int64_t flags,
                                               PbCharsetMapByteToCharFunc mapFunc, int64_t charset) {
    // The character source gets the closure as its state, and the closure in turn holds the byte
    // source.
    Ref<PbCharsetMapCharSourceClosure> closure =
        pb::make<PbCharsetMapCharSourceClosure>(byteSource, flags, mapFunc, charset);
    return pb___CharSourceCreate(pb___CharsetMapCharSourceReadFunc, closure);
}

New<PbCharSource> pb___CharsetMapCharSourceCreate(PbByteSource* byteSource, int64_t flags,
                                                  PbCharsetMapByteToCharFunc mapFunc) {
    // Without tables there are no runs, and every byte goes through mapFunc.
    return createSource(byteSource, flags, mapFunc, noTables);
}

int pb___CharsetMapCharSourceReadFunc(PbObj* closure, uint32_t* chars, int64_t charCount, int64_t* charsRead) {
    PB_CHECK( closure );
    PB_CHECK( chars || charCount == 0 );
    PB_CHECK( charCount >= 0 );
    PB_CHECK( charsRead );
    uint32_t* out = chars;
    // The count is reported even after a failure, so the caller learns how many characters before
    // the error are good.
    bool isGood = pb___CharsetMapCharSourceClosureFrom(closure)->decode(out, chars + charCount);
    *charsRead = out - chars;
    return isGood;
}

New<PbCharSink> pb::singlebyte::createSink(PbByteSink* byteSink, int64_t flags, PbCharsetMapCharToByteFunc mapFunc,
                                           int64_t charset) {
    Ref<PbCharsetMapCharSinkClosure> closure = pb::make<PbCharsetMapCharSinkClosure>(byteSink, flags, mapFunc, charset);
    return pb___CharSinkCreate(pb___CharsetMapCharSinkWriteFunc, pb___CharsetMapCharSinkFlushFunc, closure);
}

New<PbCharSink> pb___CharsetMapCharSinkCreate(PbByteSink* byteSink, int64_t flags, PbCharsetMapCharToByteFunc mapFunc) {
    return createSink(byteSink, flags, mapFunc, noTables);
}

int pb___CharsetMapCharSinkPush(PbObj* closure) {
    PB_CHECK( closure );
    return pb___CharsetMapCharSinkClosureFrom(closure)->push();
}

int pb___CharsetMapCharSinkWriteFunc(PbObj* closure, const uint32_t* chars, int64_t count) {
    PB_CHECK( closure );
    // The normaliser may hold back the last character, since a mark can follow in the next write:
    // "e" now and U+0301 later still become "é".
    pbUnicodeNormalizerWriteChars(pb___CharsetMapCharSinkClosureFrom(closure)->normalizer, chars, count);
    return pb___CharsetMapCharSinkPush(closure);
}

int pb___CharsetMapCharSinkFlushFunc(PbObj* closure) {
    PB_CHECK( closure );
    auto* sink = pb___CharsetMapCharSinkClosureFrom(closure);
    // Brings out the characters held back, which push then turns into bytes. It has to come before
    // the block is written, or they would be left behind.
    pbUnicodeNormalizerFlush(sink->normalizer);
    bool isGood = sink->push();
    return sink->flush() && isGood;  // after an error, too, the bytes before it are handed over
}
