/*
 * Builds the section in two steps: it decodes a fixed text of four objects, then adds a fifth,
 * x509, whose key and certificate are generated on the spot. The objects refer to each other by
 * name: sip uses net, tls and ws, ws uses net and tls, and tls uses x509.
 */
#include "first_objects.h"
#include <cstdio>
#include "cry/cry.h"

// A name given here must be that of an object in this text or x509. Both ws and sip use net, so
// their ports differ: 5062 and 5063 against 5060 and 5061.
constexpr std::string_view objectsText = R"(
net {
    sort IN_STACK
    config {
        flags IN_FLAG_LOOPBACK_ONLY
        addressVersion IN_ADDRESS_VERSION_4
    }
}
tls {
    sort INS_STACK
    config {
        cryX509StackName x509
        certificateFlags INS_STACK_CERTIFICATE_FLAG_DONT_REQUEST_CLIENT
    }
}
ws {
    sort INWS_STACK
    config {
        inStackName net
        insStackName tls
        port 5062
        tlsPort 5063
    }
}
sip {
    sort SIPTP_COMPONENT
    config {
        inStackName net
        insStackName tls
        inwsStackName ws
        port 5060
        tlsPort 5061
        overrideHost localhost
        flags SIPTP_FLAG_VIA_ADDRESS|SIPTP_FLAG_DISABLE_UDP_TO_TCP_RESPONSE
        rfc3581Incoming true
        rfc3581Outgoing true
        maxFlows 10000
        maxReceiveQueueLength 10000
        receiveMaxMessageSize 65535
    }
}
)";

// Nobody renews it, and a machine without a clock may make it in 1970.
constexpr int64_t hundredYearsInDays = 36525;

// Gives the options a new identity for "localhost", and trust in it.
static void addIdentity(Ref<CryX509StackOptions>* opt) {
    Ref<CryPkeyPrivate> key = cryTryGenerateEcKeyPair(CRY_PKEY_EC_NAMED_CURVE_PRIME256V1);
    Ref<PbString> name = pb::string("localhost");
    Ref<CryX509Certificate> certificate =
        key ? cryTryGenerateCertificate(key, name, nullptr, hundredYearsInDays) : nullptr;
    // A null key gives a null certificate, so this test covers both failures. The x509 entry is
    // then still stored, with the system's trust but no identity.
    if (!certificate) {
        fprintf(stderr, "no certificate can be made\n");
        return;
    }
    Ref<CryX509Identity> identity = cryX509IdentityCreate();
    cryX509IdentitySetPrivateKey(&identity, key);
    cryX509IdentitySetCertificate(&identity, certificate);
    cryX509StackOptionsSetIdentity(opt, identity);

    // The system's trust can't cover a certificate made just now, so it is listed as trusted
    // itself.
    Ref<CryX509Certificates> trusted = cryX509CertificatesCreate();
    cryX509CertificatesAppendCertificate(&trusted, certificate);
    cryX509StackOptionsSetTrustedCertificates(opt, trusted);
}

static New<PbStore> x509Entry() {
    Ref<CryX509StackOptions> opt = cryX509StackOptionsCreate();
    cryX509StackOptionsSetTrustMode(&opt, CRY_X509_STACK_TRUST_MODE_SYSTEM);
    addIdentity(&opt);

    Ref<PbStore> entry = pbStoreCreate();
    pb::put(&entry, "sort", Ref(pbSortName(cryX509StackSort())));
    pb::put(&entry, "config", Ref(cryX509StackOptionsStore(opt, PB_FALSE, PB_TRUE)));
    return entry;
}

New<PbStore> firstObjects() {
    Ref<PbStore> objects = pbStoreTryDecode(Ref(pb::buffer(objectsText)), nullptr, nullptr);
    // The key must stay x509, as tls names it in the text.
    pb::put(&objects, "x509", Ref(x509Entry()));
    return objects;
}
