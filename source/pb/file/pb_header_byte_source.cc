#include "pb/file/pb_header_byte_source.h"
#include <algorithm>
#include "pb/file/pb_header.h"
#include "pb/file/pb_header_decode_error.h"
#include "pb/file/pb_header_decode_result.h"
#include "pb/io/pb_byte_source.h"
#include "pb/io/pb_location.h"
#include "pb/object/pb_record.h"

// How many bytes are searched for the header. The window doubles until the header fits.
constexpr int64_t firstWindow = 8 * 1024;
constexpr int64_t largestWindow = 1024 * 1024;

struct PbHeaderByteSource : pb::Object<PbHeaderByteSource, pb___sort_PB_HEADER_BYTE_SOURCE> {
    Ref<PbByteSource> byteSource;  // none when nothing more may be read
    Ref<PbBuffer> buffer;          // what was read with the header and is still to be handed on, from the offset
    int64_t offset = 0;
    Ref<PbHeader> header;
    Ref<PbLocation> baseLocation;
    Ref<PbHeaderDecodeError> decodeError;

    int64_t takeBuffered(uint8_t* optionalDest, int64_t maxCount) {
        if (!buffer) return 0;
        int64_t count = std::min(maxCount, pbBufferLength(buffer) - offset);
        if (optionalDest) pbBufferReadBytes(buffer, offset, optionalDest, count);
        offset += count;
        if (offset == pbBufferLength(buffer)) {
            buffer = nullptr;
            offset = 0;
        }
        return count;
    }
};

PB_DEFINE_TYPE(PbHeaderByteSource, pbHeaderByteSource, pb, PB_HEADER_BYTE_SOURCE);
PB_GET(pbHeaderByteSource, hbs, Header, header);
PB_HAS(pbHeaderByteSource, hbs, Header, header);
PB_GET(pbHeaderByteSource, hbs, DecodeError, decodeError);
PB_HAS(pbHeaderByteSource, hbs, DecodeError, decodeError);
PB_GET(pbHeaderByteSource, hbs, BaseLocation, baseLocation);
PB_HAS(pbHeaderByteSource, hbs, BaseLocation, baseLocation);

// Whether decoding may have failed only because the header goes on beyond the window. A missing line end after the last
// separator counts once: if more data does not mend it, the header is invalid.
static bool isCut(PbHeaderDecodeResult* res, bool& mayLackNewline) {
    Ref<PbHeaderDecodeError> err = pbHeaderDecodeResultError(res);
    if (!err) return false;
    int64_t code = pbHeaderDecodeErrorCode(err);
    return code == PB_HEADER_DECODE_ERROR_CODE_HEADER_END ||
           (code == PB_HEADER_DECODE_ERROR_CODE_HEADER_END_NLF && std::exchange(mayLackNewline, false));
}

static New<PbHeaderDecodeResult> readHeader(PbByteSource* bs, PbLocation* baseLocation, Ref<PbBuffer>* buffer) {
    int64_t window = firstWindow;
    pbByteSourceRead(bs, buffer, window);
    Ref<PbHeaderDecodeResult> res = pbHeaderDecode(*buffer, baseLocation);
    for (bool mayLackNewline = true; isCut(res, mayLackNewline); res = pbHeaderDecode(*buffer, baseLocation)) {
        window = std::min(2 * window, largestWindow);
        if (!pbByteSourceRead(bs, buffer, window - pbBufferLength(*buffer))) break;
    }
    return res;
}

New<PbHeaderByteSource> pbHeaderByteSourceCreate(PbByteSource* bs, int keepBroken, PbLocation* baseLocation) {
    PB_CHECK( bs );
    Ref<PbHeaderByteSource> hbs = pb::make<PbHeaderByteSource>();
    Ref<PbBuffer> buffer = pbBufferCreate();
    Ref<PbHeaderDecodeResult> res = readHeader(bs, baseLocation, &buffer);
    if (pbHeaderDecodeResultIsSuccess(res)) {
        hbs->byteSource = bs;
        hbs->buffer = pbHeaderDecodeResultTrailing(res);
        hbs->header = pbHeaderDecodeResultHeader(res);
        hbs->baseLocation = pbHeaderDecodeResultTrailingBaseLocation(res);
        return hbs;
    }
    Ref<PbHeaderDecodeError> err = pbHeaderDecodeResultError(res);
    if (keepBroken && pbHeaderDecodeErrorCode(err) != PB_HEADER_DECODE_ERROR_CODE_HEADER_START) {
        hbs->byteSource = bs;
        hbs->buffer = buffer;
        hbs->baseLocation = baseLocation;
    } else {
        hbs->decodeError = err;
    }
    return hbs;
}

static int readBytes(PbObj* closure, uint8_t* bytes, int64_t maxByteCount, int64_t* bytesRead) {
    PbHeaderByteSource* hbs = pbHeaderByteSourceFrom(closure);
    PB_CHECK( *bytesRead == 0 );
    *bytesRead = hbs->takeBuffered(bytes, maxByteCount);
    if (*bytesRead == maxByteCount) return true;
    if (!hbs->byteSource) return false;
    *bytesRead += pbByteSourceReadBytes(hbs->byteSource, bytes + *bytesRead, maxByteCount - *bytesRead);
    return !pbByteSourceError(hbs->byteSource);
}

static int skipBytes(PbObj* closure, int64_t maxByteCount, int64_t* bytesSkipped) {
    PbHeaderByteSource* hbs = pbHeaderByteSourceFrom(closure);
    PB_CHECK( *bytesSkipped == 0 );
    *bytesSkipped = hbs->takeBuffered(nullptr, maxByteCount);
    if (*bytesSkipped == maxByteCount) return true;
    if (!hbs->byteSource) return false;
    *bytesSkipped += pbByteSourceSkip(hbs->byteSource, maxByteCount - *bytesSkipped);
    return !pbByteSourceError(hbs->byteSource);
}

New<PbByteSource> pbHeaderByteSourceByteSource(PbHeaderByteSource* hbs) {
    PB_CHECK( hbs );
    return pb___ByteSourceCreate(readBytes, skipBytes, hbs);
}
