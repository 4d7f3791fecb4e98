/*
 * Builds keys, self-signed certificates and certificate requests out of OpenSSL objects. A build
 * is a chain of steps in which the first failure gives null, and owners free what was made so far.
 * Both certificate functions end in tryGenerateCertificate; requests share its way of choosing the
 * subject and of encoding the domain name. The signature comes after the fields, as it covers
 * them. The process domain is the one state kept between calls, from startup to shutdown.
 */
#include "cry/identity/cry_generate.h"
#include "cry/base/cry_openssl.h"
#include "cry/uuid/cry_uuid.h"
#include "in/name/in_dns_idna.h"
#include "pb/exec/pb_process_domain.h"

static PbProcessDomain* domain;

// The caller gets a reference of its own, while the static one lasts until shutdown.
New<PbProcessDomain> cry___GenerateDomain() { return New(pb::retain(domain)); }

// Its worker has the usual priority. With a lower one, a storm of handshakes could keep out the certificate that ends
// it.
void cry___GenerateStartup() {
    Ref<PbProcessDomainOptions> options = pbProcessDomainOptionsCreate();
    domain = pbProcessDomainTryCreate(options, Ref(pb::string("CRY_GENERATE"))).obj;
    PB_CHECK( domain );
}

void cry___GenerateShutdown() { pb::drop(domain); }

static New<CryPkeyPrivate> tryAdoptKey(EVP_PKEY* pkey) {
    return pkey ? cry___PkeyPrivateTryCreateFromOpensslEvpPkeyUse(pkey) : nullptr;
}

New<CryPkeyPrivate> cryTryGenerateRsaKeyPair(int64_t bits) {
    PB_CHECK( bits >= 1024 );
    PB_CHECK( bits <= 16384 );
    cry::ErrorMark mark;
    // OpenSSL reads the size from a variadic argument as size_t, and nothing converts it on the
    // way, hence the cast.
    return tryAdoptKey(EVP_PKEY_Q_keygen(nullptr, nullptr, "RSA", size_t(bits)));
}

New<CryPkeyPrivate> cryTryGenerateEcKeyPair(int64_t curve) {
    std::string shortName = pb::text(Ref(cry___PkeyEcNamedCurveToOpensslSn(curve)));
    if (curve == CRY_PKEY_EC_NAMED_CURVE_SM2) return nullptr;  // OpenSSL can't verify what it signs with such a key
    cry::ErrorMark mark;
    return tryAdoptKey(EVP_PKEY_Q_keygen(nullptr, nullptr, "EC", shortName.c_str()));
}

static bool addCommonName(X509_NAME* subject, PbString* domainName, PbString* commonName) {
    // Only null counts as absent: an empty common name is not replaced by the domain name.
    Ref<PbString> name = commonName ? commonName : domainName;
    if (!name) name = cryUuidToString(Ref(cryUuidCreate()));
    std::string utf8 = pb::text(name);
    auto* bytes = reinterpret_cast<const uint8_t*>(utf8.data());
    // The -1 appends and the 0 opens a new component. OpenSSL's limit of 64 counts characters, not
    // bytes: 64 letters of two bytes each still fit.
    return X509_NAME_add_entry_by_NID(subject, NID_commonName, MBSTRING_UTF8, bytes, int(utf8.size()), -1, 0);
}

// Null for an invalid name. It does not go through OpenSSL's configuration syntax, in which a comma begins another
// name.
static cry::Owned<GENERAL_NAMES> tryMakeAlternativeNames(PbString* domainName) {
    if (!inDnsIdnaDomainNameOk(domainName)) return nullptr;
    // An IA5String is for ASCII, so the label bücher goes in as xn--bcher-kva.
    std::string ascii = pb::text(Ref(inDnsIdnaDomainNameToAscii(domainName)));
    cry::Owned<ASN1_IA5STRING> string(ASN1_IA5STRING_new());
    if (!string || !ASN1_STRING_set(string.get(), ascii.data(), int(ascii.size()))) return nullptr;

    cry::Owned<GENERAL_NAMES> names(GENERAL_NAMES_new());
    cry::Owned<GENERAL_NAME> name(GENERAL_NAME_new());
    if (!names || !name || !sk_GENERAL_NAME_push(names.get(), name.get())) return nullptr;
    // Ownership moves only after the push, the last step that can fail. From then on the list
    // frees the name, and the name frees the string.
    GENERAL_NAME_set0_value(name.release(), GEN_DNS, string.release());
    return names;
}

static bool addDomainName(X509* x509, PbString* domainName) {
    cry::Owned<GENERAL_NAMES> names = tryMakeAlternativeNames(domainName);
    // The names are encoded into the certificate, so the list can be freed on return. Failure may
    // be -1 as well as 0, hence the comparison with 1.
    return names && X509_add1_ext_i2d(x509, NID_subject_alt_name, names.get(), 0, X509V3_ADD_APPEND) == 1;
}

static bool addExtendedKeyUsage(X509* x509, bool clientAuth, bool serverAuth) {
    cry::Owned<EXTENDED_KEY_USAGE> purposes(EXTENDED_KEY_USAGE_new());
    if (!purposes) return false;
    // These objects are OpenSSL's own constants, which freeing the list leaves alone.
    if (clientAuth && !sk_ASN1_OBJECT_push(purposes.get(), OBJ_nid2obj(NID_client_auth))) return false;
    if (serverAuth && !sk_ASN1_OBJECT_push(purposes.get(), OBJ_nid2obj(NID_server_auth))) return false;
    return X509_add1_ext_i2d(x509, NID_ext_key_usage, purposes.get(), 0, X509V3_ADD_APPEND) == 1;
}

// It begins a day early, for peers whose clocks are behind.
static bool setValidity(X509* x509, int64_t days) {
    constexpr int64_t maxDays = 10000 * 366;  // a certificate can't name a year after 9999
    // One reading of the clock serves both ends: 1 day gives a span of exactly 48 hours, 0 days
    // one of 24.
    time_t now = time(nullptr);
    // The bound is tested before the cast: 3,660,000 fits in an int, larger values might not.
    // Dates past 9999 that stay below the bound are refused by ASN1_TIME_adj.
    return days <= maxDays && ASN1_TIME_adj(X509_getm_notBefore(x509), now, -1, 0) &&
           ASN1_TIME_adj(X509_getm_notAfter(x509), now, int(days), 0);
}

// A random one, since many hosts make certificates under the same name: clients refuse an issuer that uses a number
// twice.
static bool setSerialNumber(X509* x509) {
    constexpr int bits = 127;  // 16 bytes without a sign
    cry::Owned<BIGNUM> number(BN_new());
    // The top bit of the 127 is set each time, so the first byte lies between 0x40 and 0x7F: the
    // number is never zero and needs no leading zero byte.
    return number && BN_rand(number.get(), bits, BN_RAND_TOP_ONE, BN_RAND_BOTTOM_ANY) &&
           BN_to_ASN1_INTEGER(number.get(), X509_get_serialNumber(x509));
}

static New<CryX509Certificate> tryGenerateCertificate(CryPkeyPrivate* privateKey, PbString* domainName,
                                                      PbString* commonName, int64_t days, bool clientAuth,
                                                      bool serverAuth) {
    PB_CHECK( privateKey );
    PB_CHECK( days >= 0 );
    EVP_PKEY* pkey = cry___PkeyPrivatePeekOpensslEvpPkey(privateKey);
    cry::ErrorMark mark;
    cry::Owned<X509> owned(X509_new());
    X509* x509 = owned.get();

    if (!x509 || !X509_set_version(x509, X509_VERSION_3)) return nullptr;
    if (!setSerialNumber(x509) || !setValidity(x509, days) || !X509_set_pubkey(x509, pkey)) return nullptr;
    if (!addCommonName(X509_get_subject_name(x509), domainName, commonName)) return nullptr;
    // The issuer is a copy of the subject, which therefore has to be filled first.
    if (!X509_set_issuer_name(x509, X509_get_subject_name(x509))) return nullptr;
    if (domainName && !addDomainName(x509, domainName)) return nullptr;
    if ((clientAuth || serverAuth) && !addExtendedKeyUsage(x509, clientAuth, serverAuth)) return nullptr;
    // X509_sign returns the signature's length, so success is any positive number, not just 1.
    if (X509_sign(x509, pkey, EVP_sha256()) <= 0) return nullptr;

    // The copy is parsed from the DER: OpenSSL then has nothing left to encode while several threads read it.
    X509* parsed = X509_dup(x509);
    return parsed ? cry___X509CertificateTryCreateFromOpensslX509Use(parsed) : nullptr;
}

New<CryX509Certificate> cryTryGenerateCertificate(CryPkeyPrivate* privateKey, PbString* optionalDomainName,
                                                  PbString* optionalCommonName, int64_t days) {
    return tryGenerateCertificate(privateKey, optionalDomainName, optionalCommonName, days, false, false);
}

New<CryX509Certificate> cryTryGenerateCertificateWithExtendedKeyUsage(CryPkeyPrivate* privateKey,
                                                                      PbString* optionalDomainName,
                                                                      PbString* optionalCommonName, int64_t days,
                                                                      int clientAuth, int serverAuth) {
    // Without this check, two zeros would yield a certificate with no extended key usage, which
    // restricts nothing.
    PB_CHECK( clientAuth || serverAuth );
    return tryGenerateCertificate(privateKey, optionalDomainName, optionalCommonName, days, clientAuth, serverAuth);
}

// Without a domain name the list is empty.
static bool addExtensions(X509_REQ* req, PbString* optionalDomainName) {
    cry::Owned<STACK_OF(X509_EXTENSION)> owned(sk_X509_EXTENSION_new_null());
    STACK_OF(X509_EXTENSION)* extensions = owned.get();
    if (!extensions) return false;
    if (optionalDomainName) {
        cry::Owned<GENERAL_NAMES> names = tryMakeAlternativeNames(optionalDomainName);
        // The stack exists already, so OpenSSL appends to it and leaves the pointer alone; owned
        // still frees the right one.
        if (!names || X509V3_add1_i2d(&extensions, NID_subject_alt_name, names.get(), 0, X509V3_ADD_APPEND) != 1)
            return false;
    }
    return X509_REQ_add_extensions(req, extensions);
}

New<CryX509Csr> cryTryGenerateCsr(CryPkeyPrivate* privateKey, PbString* optionalDomainName,
                                  PbString* optionalCommonName) {
    PB_CHECK( privateKey );
    EVP_PKEY* pkey = cry___PkeyPrivatePeekOpensslEvpPkey(privateKey);
    cry::ErrorMark mark;
    cry::Owned<X509_REQ> owned(X509_REQ_new());
    X509_REQ* req = owned.get();

    if (!req || !X509_REQ_set_pubkey(req, pkey)) return nullptr;
    if (!addCommonName(X509_REQ_get_subject_name(req), optionalDomainName, optionalCommonName)) return nullptr;
    if (!addExtensions(req, optionalDomainName)) return nullptr;
    if (X509_REQ_sign(req, pkey, EVP_sha256()) <= 0) return nullptr;
    return cry___X509CsrTryCreateFromOpensslX509ReqCopy(req);
}
