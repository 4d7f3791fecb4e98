// Reads a DNS message from its bytes (RFC 1035), which may be a stranger's. Any thread may call.
#pragma once
#include "in/dns/in_dns_message.h"

extern "C" {
// Null when anything in any section is faulty. Names come out in Unicode form, without a closing full stop. Records of
// unknown types come out without data, and bytes behind the last record are ignored.
New<InDnsMessage> inDnsMessageTryDecode(PbBuffer* buf);

// There is no encoder: this ends the process.
[[noreturn]] void inDnsMessageEncode(InDnsMessage* msg);
}
