/*
 * Turns the options and the policy of one side of a connection into the settings that OpenSSL and
 * the certificate validator need. The verify mode and the server name are for the time before the
 * handshake; createValidator takes over afterwards, with what the peer has shown. Both stages
 * derive their flags from the same options, so they agree on whether a path needs to be valid.
 * Verdict then answers questions about names, and the trace helpers record certificates.
 */
#include "ins/context/ins_peer.h"
#include "cry/cry.h"
#include "in/address/in_address.h"
#include "in/name/in_dns_idna.h"
#include "ins/base/ins_mode.h"
#include "ins/base/ins_policy.h"
#include "ins/options/ins_stack_options.h"
#include "tr/tr.h"

namespace ins {
// A server looks at its two client flags in order, so "don't request" wins when both are set. With
// only "don't demand", a client may stay without a certificate, but one that it sends must have a
// valid path. With neither, a missing certificate fails the handshake.
int Demands::verifyMode() const {
    if (mode == INS_MODE_CLIENT) return acceptsAnyPath() ? SSL_VERIFY_NONE : SSL_VERIFY_PEER;
    int64_t flags = insStackOptionsCertificateFlags(options);
    if (flags & INS_STACK_CERTIFICATE_FLAG_DONT_REQUEST_CLIENT) return SSL_VERIFY_NONE;
    if (flags & INS_STACK_CERTIFICATE_FLAG_DONT_DEMAND_CLIENT) return SSL_VERIFY_PEER;
    return SSL_VERIFY_PEER | SSL_VERIFY_FAIL_IF_NO_PEER_CERT;
}

// The one translation of the certificate flags, used for the verify mode of a client and for the
// validator's policy. The mode matters because the same flags can mean different things for a
// client and a server.
static int64_t policyFlagsOf(const Demands& demands) {
    return insStackCertificateFlagsToCryX509PolicyFlags(insStackOptionsCertificateFlags(demands.options), demands.mode);
}

bool Demands::acceptsAnyPath() const { return policyFlagsOf(*this) & CRY_X509_POLICY_FLAG_DISABLE_VALIDATION; }

// Derived from verifyMode, so that it can't drift from what OpenSSL enforces. Never true for a
// client.
bool Demands::acceptsNoCertificate() const {
    return mode == INS_MODE_SERVER && !(verifyMode() & SSL_VERIFY_FAIL_IF_NO_PEER_CERT);
}

bool Demands::acceptsResumption() const {
    return !(insStackOptionsFlags(options) & INS_STACK_FLAG_DISABLE_SESSION_REUSE);
}

void Demands::setServerName(SSL* ssl) const {
    if (!policy || !insPolicyHasSniServerName(policy)) return;
    // The server name extension carries ASCII only, so an international name is converted first.
    Ref<PbString> name = inDnsIdnaDomainNameToAscii(Ref(insPolicySniServerName(policy)));

    // An IP address passes for a domain name, but RFC 6066 does not allow it here.
    if (Ref(inAddressTryCreateFromString(name)) || Ref(inAddressTryCreateFromHost(name))) return;
    SSL_set_tlsext_host_name(ssl, pb::text(name).c_str());
}

New<CryX509Validator> Demands::createValidator(const Peer& peer, CryX509Session* x509Session, InAddress* remoteAddress,
                                               TrStream* trace) const {
    Ref<CryX509Policy> x509Policy = cryX509PolicyCreate();
    cryX509PolicySetFlags(&x509Policy, policyFlagsOf(*this));
    cryX509PolicySetLenientSubjectChecksIpAddress(&x509Policy, remoteAddress);
    if (policy && insPolicyHasAcceptableSans(policy))
        cryX509PolicySetAcceptableSans(&x509Policy, Ref(insPolicyAcceptableSans(policy)));

    Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_USES);
    // A resumed handshake carries no certificates, so there is no verified chain to pass on, only
    // the certificate that the session remembers.
    if (peer.isResumed) return cry___X509ValidatorCreatePreValidated(x509Session, x509Policy, peer.certificate, anchor);
    return cry___X509ValidatorCreateWithCertificateChain(x509Session, x509Policy, peer.verifiedChain, anchor);
}

// A peer that was not let in stands for no name, and its validator is not asked. Without a
// validator, isAccepted alone decides.
bool Verdict::checkSans(CryX509Sans* sans) const {
    return isAccepted && (!validator || cryX509ValidatorCheckSans(validator, sans));
}

void traceCertificate(TrStream* trace, const char* name, CryX509Certificate* certificate) {
    // Tested first because the stores below are costly to build and useless when nobody traces.
    if (!certificate || !trSystemAcceptsMessages()) return;
    std::string infoName = std::string(name) + "Info";
    Ref<CryX509Info> info = cryX509CertificateInfo(certificate);
    tr::set(trace, name, cryX509CertificateStore(certificate));
    tr::set(trace, infoName.c_str(), cryX509InfoStore(info));
}

void traceChain(TrStream* trace, const char* name, CryX509Certificates* chain) {
    if (!chain || !trSystemAcceptsMessages()) return;
    std::string subjectsName = std::string(name) + "Subjects";
    tr::set(trace, name, cryX509CertificatesStore(chain));
    tr::set(trace, subjectsName.c_str(), cry___X509CertificatesStoreSubjects(chain));
}
}  // namespace ins
