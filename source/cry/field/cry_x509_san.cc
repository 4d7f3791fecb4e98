/*
 * Makes, stores and compares a single name or address. Each constructor fixes the type and fills
 * the fields that belong to it, so a null field also tells the kinds apart. The create functions
 * demand valid input, while restoring and reading a host go through helpers that return null
 * instead. Matching uses the lower-case ASCII form, but the sort order uses the name as it was
 * given.
 */
#include "cry/field/cry_x509_san.h"
#include <algorithm>
#include "in/name/in_dns_idna.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(cry, X509SanType, type, CRY_X509_SAN_TYPE_OK( type ),
               PB_NAME(CRY_X509_SAN_TYPE_DNS_NAME), PB_NAME(CRY_X509_SAN_TYPE_IP_ADDRESS));

struct CryX509San : pb::Object<CryX509San, cry___sort_CRY_X509_SAN> {
    int64_t type;
    Ref<PbString> dnsName;
    Ref<InAddress> ipAddress;

    // The name's ASCII form in lower case, by which it matches. It is made once, since each of a peer's names is
    // compared with each of ours.
    Ref<PbString> asciiName;

    // The name must have passed inDnsIdnaDomainNameOk. Both functions that pass a name here test
    // it first.
    explicit CryX509San(PbString* dnsName)
        : type(CRY_X509_SAN_TYPE_DNS_NAME), dnsName(dnsName), asciiName(inDnsIdnaDomainNameToAscii(dnsName)) {
        pbStringToLower(&asciiName);
    }

    explicit CryX509San(InAddress* ipAddress) : type(CRY_X509_SAN_TYPE_IP_ADDRESS), ipAddress(ipAddress) {}

    // The fields count in the order of their declaration, so moving one changes how sets are
    // sorted. asciiName follows from dnsName and never decides.
    auto operator<=>(const CryX509San&) const = default;
};

PB_DEFINE_TYPE(CryX509San, cryX509San, cry, CRY_X509_SAN);

New<CryX509San> cryX509SanCreateDnsName(PbString* idn) {
    PB_CHECK( inDnsIdnaDomainNameOk( idn ) );
    return pb::make<CryX509San>(idn);
}

New<CryX509San> cryX509SanCreateIpAddress(InAddress* address) {
    PB_CHECK( address );
    return pb::make<CryX509San>(address);
}

static New<CryX509San> tryCreateDnsName(PbString* name) {
    return inDnsIdnaDomainNameOk(name) ? pb::make<CryX509San>(name) : nullptr;
}

static New<CryX509San> tryCreateIpAddress(PbString* text) {
    Ref<InAddress> address = inAddressTryCreateFromString(text);
    return address ? cryX509SanCreateIpAddress(address) : nullptr;
}

New<CryX509San> cryX509SanTryCreateFromHost(PbString* host) {
    PB_CHECK( host );
    Ref<InAddress> address = inAddressTryCreateFromHost(host);
    return address ? cryX509SanCreateIpAddress(address) : tryCreateDnsName(host);
}

New<PbStore> cryX509SanStore(CryX509San* san) {
    PB_CHECK( san );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "type", san->type, cryX509SanTypeToString);
    pb::put(&store, "dnsName", san->dnsName);
    pb::put(&store, "ipAddress", san->ipAddress, inAddressToString);
    return store;
}

New<CryX509San> cryX509SanTryRestore(PbStore* store) {
    PB_CHECK( store );
    // -1 equals neither type below, so an unknown type name leaves san null.
    int64_t type = -1;
    pb::restore(store, "type", type, cryX509SanTypeFromString);
    Ref<CryX509San> san;
    if (type == CRY_X509_SAN_TYPE_DNS_NAME) pb::restore(store, "dnsName", san, tryCreateDnsName);
    if (type == CRY_X509_SAN_TYPE_IP_ADDRESS) pb::restore(store, "ipAddress", san, tryCreateIpAddress);
    return san;
}

PB_GET(cryX509San, san, Type, type);
PB_GET(cryX509San, san, DnsName, dnsName);
PB_GET(cryX509San, san, IpAddress, ipAddress);

static bool isWildcard(CryX509San* san) { return pbStringBeginsWithCstr(san->dnsName, "*.", -1); }

// What follows the first label. Empty for a name of one label.
static std::span<const uint32_t> parentOf(CryX509San* san) {
    // The result starts with the dot: a.example.net gives ".example.net". The span does not own
    // the characters, so san must outlive it.
    std::span<const uint32_t> chars = pb::chars(san->asciiName);
    return {std::ranges::find(chars, uint32_t('.')), chars.end()};
}

int cryX509SanEqualsWildcard(CryX509San* sanA, CryX509San* sanB, int wildcard) {
    PB_CHECK( sanA );
    PB_CHECK( sanB );
    if (sanA->type != sanB->type) return PB_FALSE;
    // The types are equal by now, so if one side has an address, the other has one too. Below this
    // line both are names.
    if (sanA->ipAddress) return inAddressEquals(sanA->ipAddress, sanB->ipAddress);
    if (pbStringEquals(sanA->asciiName, sanB->asciiName)) return PB_TRUE;

    // The first labels are not compared, only what follows them. "*.example.net" and a.example.net
    // both leave ".example.net", but example.net leaves ".net" and a.b.example.net leaves
    // ".b.example.net".
    bool hasWildcard = wildcard && (isWildcard(sanA) || isWildcard(sanB));
    return hasWildcard && !parentOf(sanA).empty() && std::ranges::equal(parentOf(sanA), parentOf(sanB));
}
