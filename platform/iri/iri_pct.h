// Characters written as their UTF-8 bytes, each as "%" and two hexadecimal digits.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
New<PbString> iriPctDecode(PbString* pbs);  // null for a "%" without two digits, and for bytes that are no UTF-8
New<PbString> iriPctEncode(PbString* pbs);  // all but letters, digits and "-._~"
New<PbString> iri___PctEncodeWithClassifier(PbString* pbs, int (*classifier)(uint32_t ch));  // which says what stays
}
