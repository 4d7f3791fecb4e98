/*
 * Writes a trust token and its data as one stream and takes such a stream apart again. Packing
 * puts the token into the store of a header, and the data follows through copy(); unpacking checks
 * the header and finds the token before it copies any data. The WithBuffer functions run the same
 * two paths over memory and touch the caller's buffer only at the end.
 */
#include "cry/trust/cry_trust_bundle.h"
#include "cry/cry_module.h"
#include "cry/trust/cry_trust_stream.h"
#include "pb/file/pb_header.h"
#include "pb/file/pb_header_byte_sink.h"
#include "pb/file/pb_header_byte_source.h"
#include "pb/file/pb_header_info.h"
#include "pb/io/pb_buffer_byte_sink.h"

static constexpr const char* headerType = "CRY_TRUST_BUNDLE";

// An empty source succeeds, since one empty piece is passed on. The flush comes before the
// question for errors, so that a write which fails only then is noticed.
static bool copy(PbByteSource* source, PbByteSink* sink) {
    bool isComplete = cry::readInPieces(source, [&](PbBuffer* piece) { return pbByteSinkWrite(sink, piece); });
    pbByteSinkFlush(sink);
    return isComplete && !pbByteSinkError(sink);
}

static Ref<PbHeader> headerWith(CryTrustToken* token) {
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "token", Ref(cryTrustTokenStore(token)));
    // Unpacking looks at the type and the token alone; this entry and the module version have no
    // influence on it.
    pb::put(&store, "info", Ref(pbHeaderInfoStore(Ref(pbHeaderInfoGenerate()))));

    Ref<PbHeader> header = pbHeaderCreate(Ref(pb::string(headerType)));
    pbHeaderSetModuleVersion(&header, Ref(pbModuleVersion(cryModule())));
    pbHeaderSetStore(&header, store);
    return header;
}

int cryTrustBundleTryPack(CryTrustToken* token, PbByteSource* data, PbByteSink* bundle) {
    PB_CHECK( token );
    PB_CHECK( data );
    PB_CHECK( bundle );
    Ref<PbHeaderByteSink> headerSink = pbHeaderByteSinkCreate(bundle, headerWith(token));
    return copy(data, Ref(pbHeaderByteSinkByteSink(headerSink)));
}

int cryTrustBundleTryPackWithBuffer(CryTrustToken* token, PbBuffer* data, Ref<PbBuffer>* bundle) {
    PB_CHECK( bundle );
    // The buffer must exist already, since the result is appended to what it holds.
    PB_CHECK( *bundle );
    Ref<PbBufferByteSink> packed = pbBufferByteSinkCreate();
    if (!cryTrustBundleTryPack(token, cry::sourceOf(data), Ref(pbBufferByteSinkByteSink(packed)))) return PB_FALSE;
    pbBufferAppend(bundle, Ref(pbBufferByteSinkBuffer(packed)));
    return PB_TRUE;
}

New<CryTrustToken> cryTrustBundleTryUnpack(PbByteSource* bundle, PbByteSink* data) {
    PB_CHECK( bundle );
    PB_CHECK( data );
    Ref<PbHeaderByteSource> headerSource = pbHeaderByteSourceCreate(bundle, PB_FALSE, nullptr);
    Ref<PbHeader> header = pbHeaderByteSourceHeader(headerSource);
    if (!header || !pbHeaderIsType(header, Ref(pb::string(headerType)))) return nullptr;

    Ref<PbStore> token = pbStoreStoreCstr(Ref(pbHeaderStore(header)), "token", -1);
    if (!token || !copy(Ref(pbHeaderByteSourceByteSource(headerSource)), data)) return nullptr;
    // Restored only after the copy, so the sink has the data by now. Fields that don't restore are
    // left out of the token and don't fail the call.
    return cryTrustTokenRestore(token);
}

New<CryTrustToken> cryTrustBundleTryUnpackWithBuffer(PbBuffer* bundle, Ref<PbBuffer>* data) {
    PB_CHECK( data );
    PB_CHECK( *data );
    Ref<PbBufferByteSink> unpacked = pbBufferByteSinkCreate();
    Ref<CryTrustToken> token = cryTrustBundleTryUnpack(cry::sourceOf(bundle), Ref(pbBufferByteSinkByteSink(unpacked)));
    if (token) pbBufferAppend(data, Ref(pbBufferByteSinkBuffer(unpacked)));
    return token;
}
