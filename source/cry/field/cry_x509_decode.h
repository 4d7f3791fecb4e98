// OpenSSL's ASN.1 values as our own. Their content is a stranger's: what is not acceptable gives null, and only a null
// argument ends the process. Any thread may call.
#pragma once
#include <openssl/types.h>
#include "bn/bn_int.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/time/pb_time.h"

extern "C" {
// The most specific entry comes first: "CN=Test Server, O=Example Org".
New<PbString> cry___X509TryDecodeX509Name(const X509_NAME* name);
New<BnInt> cry___X509TryDecodeAsn1Integer(const ASN1_INTEGER* integer);
// Null for an empty string. The result may hold U+0000.
New<PbString> cry___X509TryDecodeAsn1String(const ASN1_STRING* string);
// Null unless the time has seconds and ends in "Z". A fraction is dropped. The day may be one that its month lacks.
New<PbTime> cry___X509TryDecodeAsn1Time(const ASN1_TIME* time);
}

namespace cry {
// The octets of a string as they are, which are not converted by its type. Null unless they are strict UTF-8.
Ref<PbString> tryReadUtf8(const ASN1_STRING* string);
}  // namespace cry
