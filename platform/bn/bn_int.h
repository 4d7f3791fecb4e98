// An integer of any size, such as the serial number of a certificate. It never changes, so any thread may read it.
// Integers are ordered by value. A null argument ends the process.
#pragma once
#include <openssl/types.h>
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(BnInt, bnInt, bn, BN_INT);

// Takes over the BIGNUM and frees it with the object.
New<BnInt> bn___IntCreateFromBignumUse(BIGNUM* bignum);

// Returns null unless the whole text is decimal digits, perhaps after a "-".
New<BnInt> bnIntTryCreateFromDecimalString(PbString* pbs);

New<PbString> bnIntConvertToDecimalString(BnInt* bn);
}
