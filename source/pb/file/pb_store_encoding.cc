/*
 * Writes a store as bytes and reads it back. Writing encodes the body first and then puts the
 * header in front of it. Reading takes the header off first, and the encoding it names selects one
 * reader, whose answer is final. Without a header, or with one that names no encoding, recognize
 * tries the readers in turn. The readers know nothing of the header, so pbStoreDecode joins it to
 * the store at the end.
 */
#include "pb/file/pb_store_encoding.h"
#include <iterator>
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/value/pb_enum.h"
#include "pb/charset/pb_charset.h"
#include "pb/deprecated/pb_store_legacy_binary.h"
#include "pb/deprecated/pb_store_legacy_text.h"
#include "pb/file/pb_header.h"
#include "pb/file/pb_header_decode_error.h"
#include "pb/file/pb_header_decode_result.h"
#include "pb/file/pb_store_decode_error.h"
#include "pb/file/pb_store_header.h"
#include "pb/file/pb_store_text.h"
#include "pb/io/pb_nlf_flags.h"
#include "pb/json/pb_json_members.h"

PB_DEFINE_ENUM(pb, StoreEncoding, enc, PB_STORE_ENCODING_OK( enc ), PB_NAME(PB_STORE_ENCODING_STANDARD),
               PB_NAME(PB_STORE_ENCODING_JSON), PB_NAME(PB_STORE_ENCODING_LEGACY_TEXT),
               PB_NAME(PB_STORE_ENCODING_LEGACY_BINARY), PB_NAME(PB_STORE_ENCODING_HEADERLESS_STANDARD),
               PB_NAME(PB_STORE_ENCODING_HEADERLESS_JSON), PB_NAME(PB_STORE_ENCODING_HEADERLESS_LEGACY_TEXT),
               PB_NAME(PB_STORE_ENCODING_HEADERLESS_LEGACY_BINARY));

// The headerless encodings must stay the upper half of the range, 4 to 7, in the same order as 0
// to 3: this comparison and the addition in pbStoreEncodingToHeaderless depend on it.
int pbStoreEncodingIsHeaderless(int64_t enc) {
    PB_CHECK( PB_STORE_ENCODING_OK( enc ) );
    return enc >= PB_STORE_ENCODING_HEADERLESS_STANDARD;
}

// JSON, for example, is 1 and becomes 1 + 4 = 5, while 5 comes back unchanged.
int64_t pbStoreEncodingToHeaderless(int64_t enc) {
    return pbStoreEncodingIsHeaderless(enc) ? enc : enc + PB_STORE_ENCODING_HEADERLESS_STANDARD;
}

// Writing.
New<PbBuffer> pbStoreEncode(PbStore* store, PbStoreHeader* sth) {
    PB_CHECK( store );
    PB_CHECK( sth );
    // The default serves the body alone: sth is not changed, so the header is written from what
    // the caller set.
    int64_t enc = pbStoreHeaderHasEncoding(sth) ? pbStoreHeaderEncoding(sth) : PB_STORE_ENCODING_STANDARD;
    Ref<PbBuffer> body = pbStoreEncodeHeaderless(store, pbStoreEncodingToHeaderless(enc));
    if (pbStoreEncodingIsHeaderless(enc)) return body;
    pbBufferPrepend(&body, Ref(pbHeaderEncode(Ref(pbStoreHeaderEncodeToHeader(sth)))));
    return body;
}

New<PbBuffer> pbStoreEncodeHeaderless(PbStore* store, int64_t enc) {
    PB_CHECK( store );
    PB_CHECK( pbStoreEncodingIsHeaderless( enc ) );
    Ref<PbBuffer> buf = pbBufferCreate();
    switch (enc) {
        case PB_STORE_ENCODING_HEADERLESS_STANDARD: pb::writeStoreText(store, &buf); break;
        case PB_STORE_ENCODING_HEADERLESS_JSON: buf = pb::writeStoreJson(store); break;
        case PB_STORE_ENCODING_HEADERLESS_LEGACY_TEXT:
            buf = pbStoreLegacyTextTryEncodeToBuffer(store, PB_CHARSET_UTF_8, 0, PB_NLF_FLAG_LF);
            break;
        case PB_STORE_ENCODING_HEADERLESS_LEGACY_BINARY: buf = pbStoreLegacyBinaryEncodeToBuffer(store); break;
    }
    // If an encoder gave no buffer, the process ends here, so a caller never gets null.
    PB_CHECK( buf );
    return buf;
}

// Reading.
static New<PbStoreDecodeResult> fail(int64_t errCode, PbLocation* location = nullptr) {
    return pbStoreDecodeResultCreateError(Ref(pbStoreDecodeErrorCreate(errCode, location)));
}

static New<PbStoreDecodeResult> decodeLegacyBinary(PbBuffer* buf) {
    Ref<PbStore> store = pbStoreLegacyBinaryTryDecodeFromBuffer(buf);
    if (!store) return fail(PB_STORE_DECODE_ERROR_CODE_LEGACY_BINARY_ENCODING);
    return pbStoreDecodeResultCreateSuccess(store, nullptr);
}

static New<PbStoreDecodeResult> decodeLegacyText(PbBuffer* buf) {
    // The store is not tested: legacy text takes any bytes, and a null would end the process in
    // pbStoreDecodeResultCreateSuccess.
    Ref<PbStore> store = pbStoreLegacyTextTryDecodeFromBuffer(buf, PB_CHARSET_UTF_8, 0, PB_NLF_FLAGS_ALL);
    return pbStoreDecodeResultCreateSuccess(store, nullptr);
}

New<PbStoreDecodeResult> pbStoreDecodeHeaderless(PbBuffer* buf, PbLocation* baseLocation, int64_t enc) {
    PB_CHECK( buf );
    PB_CHECK( pbStoreEncodingIsHeaderless( enc ) );
    switch (enc) {
        case PB_STORE_ENCODING_HEADERLESS_STANDARD: return pb::readStoreText(buf, baseLocation);
        case PB_STORE_ENCODING_HEADERLESS_JSON: return pb::readStoreJson(buf, baseLocation);
        case PB_STORE_ENCODING_HEADERLESS_LEGACY_BINARY: return decodeLegacyBinary(buf);
        default: return decodeLegacyText(buf);
    }
}

// Finds the encoding by trying each. Text that begins with "[" is tried as JSON first, because the standard reader
// would take its commas for numbers. Any bytes can be read as legacy text, so after a header that is accepted only if
// every line looks like it: a damaged file must not pass for an empty store.
static New<PbStoreDecodeResult> recognize(PbBuffer* buf, PbLocation* baseLocation, bool hasHeader) {
    std::string_view bytes = pb::bytes(buf);
    // The mark is removed from this view alone, to find the first real character; the readers get
    // the whole buffer.
    if (bytes.starts_with(pb::utf8ByteOrderMark)) bytes.remove_prefix(pb::utf8ByteOrderMark.size());
    size_t first = bytes.find_first_not_of(" \t\r\n");
    int64_t encodings[] = {PB_STORE_ENCODING_HEADERLESS_STANDARD, PB_STORE_ENCODING_HEADERLESS_JSON,
                           PB_STORE_ENCODING_HEADERLESS_LEGACY_BINARY};
    // In [ 1 , 2 ] the standard reader would find three items, the comma being a word of its own,
    // and succeed. If the JSON reader refuses the text, the standard one still has its turn.
    if (first != bytes.npos && bytes[first] == '[') std::swap(encodings[0], encodings[1]);
    for (int64_t enc : encodings) {
        // The error of a failed try is dropped; what the caller then sees comes from the lines
        // after the loop.
        Ref<PbStoreDecodeResult> res = pbStoreDecodeHeaderless(buf, baseLocation, enc);
        if (pbStoreDecodeResultIsSuccess(res)) return res;
    }
    if (hasHeader && !pb::isLegacyText(buf)) return fail(PB_STORE_DECODE_ERROR_CODE_ENCODING);
    return pbStoreDecodeHeaderless(buf, baseLocation, PB_STORE_ENCODING_HEADERLESS_LEGACY_TEXT);
}

New<PbStoreDecodeResult> pbStoreDecode(PbBuffer* buf, PbLocation* baseLocation) {
    Ref<PbHeaderDecodeResult> headerRes = pbHeaderDecode(buf, baseLocation);
    if (Ref<PbHeaderDecodeError> err = pbHeaderDecodeResultError(headerRes)) {
        // With this code the whole buffer is taken as data without a header. Any other header
        // error is reported at once, so a damaged header does not fall through to legacy text,
        // which would accept it.
        if (pbHeaderDecodeErrorCode(err) == PB_HEADER_DECODE_ERROR_CODE_HEADER_START)
            return recognize(buf, baseLocation, false);
        return pbStoreDecodeResultCreateError(Ref(pbStoreDecodeErrorCreateWithHeaderDecodeError(err)));
    }
    Ref<PbStoreHeader> sth = pbStoreHeaderTryDecodeFromHeader(Ref(pbHeaderDecodeResultHeader(headerRes)));
    if (!sth) return fail(PB_STORE_DECODE_ERROR_CODE_HEADER);
    Ref<PbBuffer> data = pbHeaderDecodeResultTrailing(headerRes);
    Ref<PbLocation> location = pbHeaderDecodeResultTrailingBaseLocation(headerRes);
    Ref<PbStoreDecodeResult> res =
        pbStoreHeaderHasEncoding(sth)
            ? pbStoreDecodeHeaderless(data, location, pbStoreEncodingToHeaderless(pbStoreHeaderEncoding(sth)))
            : recognize(data, location, true);
    if (pbStoreDecodeResultIsError(res)) return res;
    // A result does not change once made, so adding the header takes a new one around the same
    // store.
    return pbStoreDecodeResultCreateSuccess(Ref(pbStoreDecodeResultStore(res)), sth);
}

New<PbStore> pbStoreTryDecode(PbBuffer* buf, PbLocation* baseLocation, Ref<PbStoreHeader>* header) {
    if (header) pb::replace(*header, nullptr);
    Ref<PbStoreDecodeResult> res = pbStoreDecode(buf, baseLocation);
    // Both getters give null for a failed result, so no test for an error is needed.
    if (header) pb::replace(*header, pbStoreDecodeResultHeader(res));
    return pbStoreDecodeResultStore(res);
}
