// What the codecs share. They read and write bytes in blocks, and the flags say what becomes of invalid characters. A
// codec has no lock of its own.
#pragma once
#include <utility>
#include "pb/charset/pb_charset_flags.h"
#include "pb/io/pb_byte_sink.h"
#include "pb/io/pb_byte_source.h"
#include "pb/io/pb_char_sink.h"
#include "pb/io/pb_char_source.h"

namespace pb {
constexpr int64_t blockLength = 1024;
constexpr uint32_t replacementChar = 0xFFFD;
constexpr uint32_t byteOrderMark = 0xFEFF;

// Shortcuts that convert a whole text at once. They return null if the full codec is needed: for bytes that are
// malformed or begin with a byte order mark, and for a very long string.
New<PbString> decodePlainUtf8(PbBuffer* buf);
New<PbBuffer> encodePlainUtf8(PbString* pbs);

// The base of a decoder, which adds this function. It stores code points up to outEnd, fewer only at the end of the
// input, and returns false if it fails:
//     bool decode(uint32_t*& out, uint32_t* outEnd);
struct Decoder {
    Ref<PbByteSource> source;
    int64_t flags;
    const uint8_t* next = block;
    const uint8_t* end = block;
    uint8_t block[blockLength];

    Decoder(PbByteSource* byteSource, int64_t flags) : source(byteSource), flags(flags) { PB_CHECK( byteSource ); }

    bool refill() {  // false at the end of the source
        next = block;
        end = block + pbByteSourceReadBytes(source, block, blockLength);
        return next < end;
    }

    // Deals with an invalid character as the flags say. Returns false if that is an error.
    bool substitute(uint32_t*& out) const {
        if (flags & PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER) return false;
        if (!(flags & PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS)) *out++ = replacementChar;
        return true;
    }
};

template <class T> New<PbCharSource> charSource(New<T> decoder) {
    auto read = [](PbObj* closure, uint32_t* chars, int64_t maxCharCount, int64_t* charsRead) -> int {
        uint32_t* out = chars;
        bool isGood = static_cast<T*>(closure)->decode(out, chars + maxCharCount);
        *charsRead = out - chars;
        return isGood;
    };
    return pb___CharSourceCreate(read, Ref(decoder));
}

// The base of an encoder, which adds this function. It returns false if it fails:
//     bool encode(const uint32_t* chars, const uint32_t* charsEnd);
struct Encoder {
    Ref<PbByteSink> sink;
    int64_t flags;
    int64_t length = 0;
    uint8_t block[blockLength];

    Encoder(PbByteSink* byteSink, int64_t flags) : sink(byteSink), flags(flags) { PB_CHECK( byteSink ); }

    bool flush() { return length == 0 || pbByteSinkWriteBytes(sink, block, std::exchange(length, 0)); }
};

template <class T> New<PbCharSink> charSink(New<T> encoder) {
    auto write = [](PbObj* closure, const uint32_t* chars, int64_t charCount) -> int {
        return static_cast<T*>(closure)->encode(chars, chars + charCount);
    };
    auto flush = [](PbObj* closure) -> int { return static_cast<T*>(closure)->flush(); };
    return pb___CharSinkCreate(write, flush, Ref(encoder));
}
}  // namespace pb
