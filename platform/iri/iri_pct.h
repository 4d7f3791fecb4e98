// Percent-encoding: a character is written as its UTF-8 bytes, each as "%" and two hexadecimal digits.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
// Returns null for a "%" without two digits, and for bytes that are not valid UTF-8.
New<PbString> iriPctDecode(PbString* pbs);

// Encodes all characters but ASCII letters, digits and "-._~".
New<PbString> iriPctEncode(PbString* pbs);

// Encodes the characters for which the classifier returns false.
New<PbString> iri___PctEncodeWithClassifier(PbString* pbs, int (*classifier)(uint32_t ch));
}
