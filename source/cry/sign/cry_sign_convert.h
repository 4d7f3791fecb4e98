// ECDSA signatures between DER, as OpenSSL has them, and the raw form of other protocols: r, then s, each padded on the
// left to the size of the curve. Any thread may call. A null buffer ends the process.
#pragma once
#include "cry/pkey/cry_pkey_ec_named_curve.h"
#include "pb/base/value/pb_buffer.h"

extern "C" {
// Null for a curve other than PRIME256V1, SECP384R1 and SECP521R1, and for bytes that are no signature of its size.
// Bytes after the signature are ignored.
New<PbBuffer> crySignConvertDerToRaw(PbBuffer* der, int64_t curve);
New<PbBuffer> crySignConvertRawToDer(PbBuffer* raw, int64_t curve);
}
