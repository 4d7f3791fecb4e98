// A subject alternative name (SAN): a DNS name or an IP address that a certificate is for, or must be for. It never
// changes, so any thread may read it. The order is by type, then by the exact name or the address. A null argument ends
// the process.
#pragma once
#include "in/address/in_address.h"
#include "pb/base/store/pb_store.h"

enum : int64_t { CRY_X509_SAN_TYPE_DNS_NAME, CRY_X509_SAN_TYPE_IP_ADDRESS };

constexpr bool CRY_X509_SAN_TYPE_OK(int64_t type) { return type >= 0 && type <= CRY_X509_SAN_TYPE_IP_ADDRESS; }

extern "C" {
PB_TYPE(CryX509San, cryX509San, cry, CRY_X509_SAN);
New<CryX509San> cryX509SanCreateDnsName(PbString* idn);  // a name that fails inDnsIdnaDomainNameOk ends the process
New<CryX509San> cryX509SanCreateIpAddress(InAddress* address);
// From the host of an IRI, where an IPv6 address stands in brackets. Null when it is neither an address nor a name.
New<CryX509San> cryX509SanTryCreateFromHost(PbString* host);
New<PbStore> cryX509SanStore(CryX509San* san);
New<CryX509San> cryX509SanTryRestore(PbStore* store);  // null for an unknown type and an invalid name or address

int64_t cryX509SanType(CryX509San* san);
New<PbString> cryX509SanDnsName(CryX509San* san);     // null for an address
New<InAddress> cryX509SanIpAddress(CryX509San* san);  // null for a name

// Whether the two are the same address, or the same name to DNS. An address never matches a name. With wildcard, a
// first label "*" on either side stands for exactly one label: "*.example.net" matches a.example.net, but neither
// example.net nor a.b.example.net.
int cryX509SanEqualsWildcard(CryX509San* sanA, CryX509San* sanB, int wildcard);

void cry___X509SanTypeStartup();
void cry___X509SanTypeShutdown();
int64_t cryX509SanTypeFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> cryX509SanTypeToString(int64_t type);
}
