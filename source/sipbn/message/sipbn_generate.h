// The identifiers that a SIP stack puts into its messages. All but the last are random. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
New<PbString> sipbnGenerateBranch();       // "z9hG4bK" and 32 hexadecimal digits
New<PbString> sipbnGenerateCallId();       // 32 hexadecimal digits
New<PbString> sipbnGenerateTag();          // 32 hexadecimal digits
int64_t sipbnGenerateCseq();               // 1 to 2^30 - 1, which leaves room for counting on
int64_t sipbnGenerateResponseNum();        // 1 to 2^31 - 1
New<PbString> sipbnGenerateEpid();         // an endpoint's identifier: 16 hexadecimal digits
New<PbString> sipbnGenerateSipInstance();  // for "+sip.instance" in a Contact: "<urn:uuid:...>"

// The instance that belongs to an endpoint, always the same for one epid. Null when SHA-1 is not available. An epid
// that fails sipsnEpidOk ends the process.
New<PbString> sipbnTryGenerateSipInstanceForEpid(PbString* epid);
}
