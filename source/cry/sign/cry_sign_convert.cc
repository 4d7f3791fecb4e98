/*
 * Converts ECDSA signatures by taking r and s out of one form and writing them in the other. The
 * curve fixes the size of both numbers, and a size of 0 stops either direction before any bytes
 * are read.
 */
#include "cry/sign/cry_sign_convert.h"
#include "cry/base/cry_openssl.h"

// For SECP521R1: 521 bits need 66 bytes, as 65 hold only 520.
static constexpr int maxNumberSize = 66;

// The bytes of r, and of s. 0 for a curve that is not converted.
static int numberSizeOf(int64_t curve) {
    switch (curve) {
        case CRY_PKEY_EC_NAMED_CURVE_PRIME256V1: return 32;
        case CRY_PKEY_EC_NAMED_CURVE_SECP384R1: return 48;
        case CRY_PKEY_EC_NAMED_CURVE_SECP521R1: return maxNumberSize;
        default: return 0;
    }
}

New<PbBuffer> crySignConvertDerToRaw(PbBuffer* der, int64_t curve) {
    PB_CHECK( der );
    int size = numberSizeOf(curve);
    if (size == 0) return nullptr;

    cry::ErrorMark mark;
    cry::Owned<ECDSA_SIG> signature = cry::tryDecodeDer(der, d2i_ECDSA_SIG);
    if (!signature) return nullptr;
    uint8_t raw[2 * maxNumberSize];
    // Pads with zeros on the left, and gives -1 for a number that doesn't fit, such as one of 33
    // bytes for PRIME256V1.
    if (BN_bn2binpad(ECDSA_SIG_get0_r(signature.get()), raw, size) != size) return nullptr;
    if (BN_bn2binpad(ECDSA_SIG_get0_s(signature.get()), raw + size, size) != size) return nullptr;
    return pbBufferCreateFromBytesCopy(raw, 2 * size);
}

New<PbBuffer> crySignConvertRawToDer(PbBuffer* raw, int64_t curve) {
    PB_CHECK( raw );
    int size = numberSizeOf(curve);
    if (size == 0 || pbBufferLength(raw) < 2 * size) return nullptr;

    cry::ErrorMark mark;
    cry::Owned<BIGNUM> r(BN_bin2bn(pbBufferBacking(raw), size, nullptr));
    cry::Owned<BIGNUM> s(BN_bin2bn(pbBufferBacking(raw) + size, size, nullptr));
    cry::Owned<ECDSA_SIG> signature(ECDSA_SIG_new());
    if (!r || !s || !signature) return nullptr;
    // This takes over both numbers. It fails only when one is null, which was ruled out above, so
    // releasing them loses nothing.
    ECDSA_SIG_set0(signature.get(), r.release(), s.release());
    return cry::tryEncodeDer(signature.get(), i2d_ECDSA_SIG);
}
