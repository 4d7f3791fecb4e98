#include "pb/io/pb_byte_source.h"
#include "pb/sys/pb_int.h"

constexpr int64_t chunkLength = 1024;

struct PbByteSource : pb::Object<PbByteSource, pb___sort_PB_BYTE_SOURCE> {
    PbByteSourceReadFunc readFunc;
    PbByteSourceSkipFunc skipFunc;
    Ref<PbObj> closure;
    bool end = false;
    bool error = false;

    PbByteSource(PbByteSourceReadFunc readFunc, PbByteSourceSkipFunc skipFunc, PbObj* closure)
        : readFunc(readFunc), skipFunc(skipFunc), closure(closure) {}

    int64_t read(uint8_t* bytes, int64_t maxByteCount) {
        int64_t bytesRead = 0;
        bool isGood = readFunc(closure, bytes, maxByteCount, &bytesRead);
        noteResult(isGood, bytesRead == maxByteCount);
        return bytesRead;
    }

    int64_t skip(int64_t maxByteCount) {
        int64_t bytesSkipped = 0;
        bool isGood = skipFunc(closure, maxByteCount, &bytesSkipped);
        noteResult(isGood, bytesSkipped == maxByteCount);
        return bytesSkipped;
    }

    void noteResult(bool isGood, bool isComplete) {
        error = error || !isGood;
        end = end || !isGood || !isComplete;
    }
};

PB_DEFINE_TYPE(PbByteSource, pbByteSource, pb, PB_BYTE_SOURCE);

New<PbByteSource> pb___ByteSourceCreate(PbByteSourceReadFunc readFunc, PbByteSourceSkipFunc optionalSkipFunc,
                                        PbObj* closure) {
    PB_CHECK( readFunc );
    return pb::make<PbByteSource>(readFunc, optionalSkipFunc, closure);
}

int pbByteSourceEnd(PbByteSource* bs) {
    PB_CHECK( bs );
    return bs->end;
}

int pbByteSourceError(PbByteSource* bs) {
    PB_CHECK( bs );
    return bs->error;
}

int64_t pbByteSourceReadBytes(PbByteSource* bs, uint8_t* bytes, int64_t maxByteCount) {
    PB_CHECK( bs );
    PB_CHECK( maxByteCount >= 0 );
    PB_CHECK( bytes || maxByteCount == 0 );
    if (maxByteCount == 0) return 0;
    int64_t bytesRead = bs->read(bytes, maxByteCount);
    PB_CHECK( bytesRead >= 0 );
    PB_CHECK( bytesRead <= maxByteCount );
    return bytesRead;
}

// Reads chunk by chunk, and hands each to take.
template <class Take> static int64_t readChunks(PbByteSource* bs, int64_t maxByteCount, Take take) {
    int64_t total = 0;
    while (!bs->end && total < maxByteCount) {
        uint8_t chunk[chunkLength];
        int64_t bytesToRead = pbIntMin(maxByteCount - total, chunkLength);
        int64_t bytesRead = bs->read(chunk, bytesToRead);
        PB_CHECK( bytesRead >= 0 );
        PB_CHECK( bytesRead <= bytesToRead );
        take(chunk, bytesRead);
        total += bytesRead;
    }
    return total;
}

int64_t pbByteSourceRead(PbByteSource* bs, Ref<PbBuffer>* buf, int64_t maxByteCount) {
    PB_CHECK( bs );
    PB_CHECK( buf );
    PB_CHECK( *buf );
    PB_CHECK( maxByteCount >= -1 );
    return readChunks(bs, maxByteCount == -1 ? PB_INT_MAX : maxByteCount,
                      [buf](const uint8_t* bytes, int64_t byteCount) { pbBufferAppendBytes(buf, bytes, byteCount); });
}

int64_t pbByteSourceSkip(PbByteSource* bs, int64_t maxByteCount) {
    PB_CHECK( bs );
    PB_CHECK( maxByteCount >= -1 );
    if (maxByteCount == -1) maxByteCount = PB_INT_MAX;
    if (!bs->skipFunc) return readChunks(bs, maxByteCount, [](const uint8_t*, int64_t) {});
    if (bs->end || maxByteCount == 0) return 0;
    int64_t bytesSkipped = bs->skip(maxByteCount);
    PB_CHECK( bytesSkipped >= 0 );
    PB_CHECK( bytesSkipped <= maxByteCount );
    return bytesSkipped;
}
