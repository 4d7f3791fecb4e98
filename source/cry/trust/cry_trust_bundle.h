// A token and the data that it signs in one stream: a header of the type "CRY_TRUST_BUNDLE" with the token, then the
// data as it is. Any thread may call; the calls wait for their source and sink. A null argument ends the process.
//
// After a failure, what was written to a sink stays there. The WithBuffer functions append only when they succeed.
#pragma once
#include "cry/trust/cry_trust_token.h"
#include "pb/io/pb_byte_sink.h"

extern "C" {
// These neither sign nor verify. False when the source or the sink fails.
int cryTrustBundleTryPack(CryTrustToken* token, PbByteSource* data, PbByteSink* bundle);
int cryTrustBundleTryPackWithBuffer(CryTrustToken* token, PbBuffer* data, Ref<PbBuffer>* bundle);

// Verify before use: these hand out the token and the data untested. Null when the stream is no bundle, or the source
// or the sink fails.
New<CryTrustToken> cryTrustBundleTryUnpack(PbByteSource* bundle, PbByteSink* data);
New<CryTrustToken> cryTrustBundleTryUnpackWithBuffer(PbBuffer* bundle, Ref<PbBuffer>* data);
}
