/*
 * Wraps an OpenSSL BIGNUM in a runtime object that owns it, and converts it from and to decimal
 * text.
 */
#include "bn/bn_int.h"
#include <openssl/bn.h>
#include <memory>
#include "pb/base/text/pb_string.h"

struct BnInt : pb::Object<BnInt, bn___sort_BN_INT> {
    std::unique_ptr<BIGNUM, decltype([](BIGNUM* bignum) { BN_free(bignum); })> value;

    BnInt(BIGNUM* bignum) : value(bignum) {}

    std::strong_ordering operator<=>(const BnInt& other) const { return BN_cmp(value.get(), other.value.get()) <=> 0; }

    New<PbString> toString() const {
        // OpenSSL allocates the digits, so they are copied and then given back to OpenSSL.
        char* digits = BN_bn2dec(value.get());
        PB_CHECK( digits );
        New<PbString> text = pb::string(digits);
        OPENSSL_free(digits);
        return text;
    }
};
PB_DEFINE_TYPE(BnInt, bnInt, bn, BN_INT)

New<BnInt> bn___IntCreateFromBignumUse(BIGNUM* bignum) {
    PB_CHECK( bignum );
    return pb::make<BnInt>(bignum);
}

New<BnInt> bnIntTryCreateFromDecimalString(PbString* pbs) {
    PB_CHECK( pbs );
    std::string text = pb::text(pbs);
    BIGNUM* bignum = nullptr;
    int length = BN_dec2bn(&bignum, text.c_str());  // reads up to the first foreign character
    if (length == 0) return nullptr;
    // Owned before the length is compared, so a refused number is freed as well. For "12a" the
    // length is 2 and the size 3, which gives null.
    Ref<BnInt> bn = bn___IntCreateFromBignumUse(bignum);
    return size_t(length) == text.size() ? bn : nullptr;
}

New<PbString> bnIntConvertToDecimalString(BnInt* bn) {
    PB_CHECK( bn );
    return bn->toString();
}
