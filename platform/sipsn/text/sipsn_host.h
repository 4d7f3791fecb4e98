// Hosts, ports and times to live, as IRIs and Via headers hold them. Any thread may call. The tests and the decoders
// take any text that is not null; the encoders end the process on a value that fails its test.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
// An IPv6 address in brackets, or letters, digits and "-._", which includes IPv4 addresses. Such a name need not be a
// valid domain name: its labels may be empty or too long. A name with other letters passes when its ASCII form does.
int sipsnHostOk(PbString* host);
int sipsnPortOk(int64_t port);  // 1 to 65535
int sipsnTtlOk(int64_t ttl);    // 0 to 255

// Both give the ASCII form. The first gives null unless the whole text is a host.
New<PbString> sipsn___HostTryDecode(const uint32_t* chars, int64_t length);
New<PbString> sipsn___HostEncode(PbString* host);

// -1 unless the whole text is a decimal number, of at most 65535 for a port and 999 for a time to live.
int64_t sipsn___PortTryDecode(const uint32_t* chars, int64_t length);
int64_t sipsn___TtlTryDecode(const uint32_t* chars, int64_t length);
New<PbString> sipsn___TtlEncode(int64_t ttl);
}
