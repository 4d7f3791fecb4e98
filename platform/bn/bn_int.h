// An integer of any size, such as the serial number of a certificate. It never changes; the order is that of the
// values.
#pragma once
#include <openssl/types.h>
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(BnInt, bnInt, bn, BN_INT);
New<BnInt> bn___IntCreateFromBignumUse(BIGNUM* bignum);     // takes it over
New<BnInt> bnIntTryCreateFromDecimalString(PbString* pbs);  // null unless it is digits, perhaps after a "-"
New<PbString> bnIntConvertToDecimalString(BnInt* bn);
}
