/*
 * Keeps a private key, its certificate and further certificates together, and converts them from
 * and to the DER form of PKCS #12. The reading functions lead into the one with the most outputs,
 * where parse() decodes the file and takeOver() fills a fresh record. Both report through an
 * optional Failure that is empty on success. A record that was filled only in part is dropped, so
 * one that is given out has its three fields set.
 */
#include "cry/identity/cry_pkcs12.h"
#include <optional>
#include "pb/base/store/pb_store.h"

struct CryPkcs12 : pb::Object<CryPkcs12, cry___sort_CRY_PKCS12> {
    Ref<CryPkeyPrivate> privateKey;
    Ref<CryX509Certificate> certificate;
    // It starts as an empty collection, not null, so that a file or a caller without further
    // certificates leaves a usable value.
    Ref<CryX509Certificates> certificates = cryX509CertificatesCreate();
};

PB_DEFINE_TYPE(CryPkcs12, cryPkcs12, cry, CRY_PKCS12);

New<CryPkcs12> cryPkcs12TryCreate(CryX509Certificate* cert, CryPkeyPrivate* key, CryX509Certificates* optionalCerts) {
    PB_CHECK( cert );
    PB_CHECK( key );
    // A pair from a file needs no such test: PKCS12_parse itself picks the certificate that
    // matches the key.
    if (!cryX509CertificateCheckPrivateKey(cert, key)) return nullptr;
    Ref<CryPkcs12> pkcs12 = pb::make<CryPkcs12>();
    pkcs12->privateKey = key;
    pkcs12->certificate = cert;
    if (optionalCerts) pkcs12->certificates = optionalCerts;
    return pkcs12;
}

namespace {
// To OpenSSL no password and an empty one are two things.
class Password {
    std::optional<std::string> utf8;

public:
    explicit Password(PbString* optionalText) {
        if (optionalText) utf8 = pb::text(optionalText);
    }

    // The pointer lives as long as this object: null for no password, the address of an empty
    // string for an empty one.
    const char* cstr() const { return utf8 ? utf8->c_str() : nullptr; }
};

struct Failure {
    std::string reason;
    // Stays 0 unless PKCS12_parse failed.
    unsigned long code = 0;
};
}  // namespace

// Fills the record from what PKCS12_parse has found, of which each may be null.
static std::optional<Failure> takeOver(CryPkcs12* pkcs12, EVP_PKEY* pkey, X509* x509, STACK_OF(X509) * further) {
    if (!pkey) return Failure{"PKCS12_parse() returned no private key!"};
    pkcs12->privateKey = cry___PkeyPrivateTryCreateFromOpensslEvpPkeyUpRef(pkey);
    if (!pkcs12->privateKey) return Failure{"cry___PkeyPrivateTryCreateFromOpensslEvpPkeyUpRef() failed"};

    if (!x509) return Failure{"PKCS12_parse() returned no certificate!"};
    pkcs12->certificate = cry___X509CertificateTryCreateFromOpensslX509UpRef(x509);
    if (!pkcs12->certificate) return Failure{"cry___X509CertificateTryCreateFromOpensslX509UpRef() failed"};

    // A file without further certificates is no failure: the empty collection from the record's
    // creation stays.
    if (further) pkcs12->certificates = cry___X509CertificatesTryCreateFromOpensslStackOfX509(further);
    if (!pkcs12->certificates) return Failure{"cry___X509CertificateTryCreateFromOpensslX509Use() failed"};
    return std::nullopt;
}

static std::optional<Failure> parse(CryPkcs12* pkcs12, PbBuffer* buffer, const Password& password) {
    ERR_clear_error();  // or the oldest entry, which is reported, might be left from other work
    cry::ErrorMark mark;
    cry::Owned<PKCS12> file = cry::tryDecodeDer(buffer, d2i_PKCS12);
    if (!file) return Failure{"d2i_PKCS12_bio() failed"};

    EVP_PKEY* pkey = nullptr;
    X509* x509 = nullptr;
    // It has to begin as null: PKCS12_parse appends to a stack it is given, and makes a new one
    // for null.
    STACK_OF(X509)* further = nullptr;
    bool isParsed = PKCS12_parse(file.get(), password.cstr(), &pkey, &x509, &further);
    // The owners take hold before the result is looked at, so each way out frees what was found.
    // The record keeps references of its own.
    cry::Owned<EVP_PKEY> ownedKey(pkey);
    cry::Owned<X509> ownedCertificate(x509);
    cry::Owned<STACK_OF(X509)> ownedFurther(further);
    if (isParsed) return takeOver(pkcs12, pkey, x509, further);

    unsigned long code = ERR_get_error();
    char words[256];
    ERR_error_string_n(code, words, sizeof words);
    return Failure{std::string("PKCS12_parse() failed: ") + words, code};
}

New<CryPkcs12> cryPkcs12TryCreateFromBufferWithDiagnosticsAndCode(PbBuffer* buffer, PbString* optionalPassword,
                                                                  Ref<PbString>* optionalDiagnostics,
                                                                  int64_t* optionalCode) {
    PB_CHECK( buffer );
    Ref<CryPkcs12> pkcs12 = pb::make<CryPkcs12>();
    std::optional<Failure> failure = parse(pkcs12, buffer, Password(optionalPassword));
    // It is 0 on success and also for failures outside PKCS12_parse, such as bytes that are no
    // DER, so only the returned object tells success.
    if (optionalCode) *optionalCode = failure ? int64_t(failure->code) : 0;
    if (!failure) return pkcs12;

    // On success the caller's text stays untouched.
    if (optionalDiagnostics) *optionalDiagnostics = pb::string(failure->reason);
    return nullptr;
}

New<CryPkcs12> cryPkcs12TryCreateFromBufferWithDiagnostics(PbBuffer* buffer, PbString* optionalPassword,
                                                           Ref<PbString>* optionalDiagnostics) {
    return cryPkcs12TryCreateFromBufferWithDiagnosticsAndCode(buffer, optionalPassword, optionalDiagnostics, nullptr);
}

New<CryPkcs12> cryPkcs12TryCreateFromBuffer(PbBuffer* buffer, PbString* optionalPassword) {
    return cryPkcs12TryCreateFromBufferWithDiagnostics(buffer, optionalPassword, nullptr);
}

New<PbBuffer> cryPkcs12TryEncode(CryPkcs12* pkcs12, PbString* optionalPassword) {
    PB_CHECK( pkcs12 );
    cry::ErrorMark mark;
    EVP_PKEY* pkey = cry___PkeyPrivatePeekOpensslEvpPkey(pkcs12->privateKey);
    X509* x509 = cry___X509CertificatePeekOpensslX509(pkcs12->certificate);
    cry::Owned<STACK_OF(X509)> further = cry::opensslStackOf(pkcs12->certificates);
    // The temporary password lasts until PKCS12_create returns. The zeros choose OpenSSL's default
    // algorithms and iteration counts.
    cry::Owned<PKCS12> file(
        PKCS12_create(Password(optionalPassword).cstr(), nullptr, pkey, x509, further.get(), 0, 0, 0, 0, 0));
    return file ? cry::tryEncodeDer(file.get(), i2d_PKCS12) : nullptr;
}

New<PbStore> cryPkcs12Store(CryPkcs12* pkcs12) {
    PB_CHECK( pkcs12 );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "privateKey", pkcs12->privateKey, cryPkeyPrivateStore);
    pb::put(&store, "certificate", pkcs12->certificate, cryX509CertificateStore);
    pb::put(&store, "certificates", pkcs12->certificates, cryX509CertificatesStore);
    return store;
}

PB_GET(cryPkcs12, pkcs12, PrivateKey, privateKey);
PB_GET(cryPkcs12, pkcs12, Certificate, certificate);
PB_GET(cryPkcs12, pkcs12, Certificates, certificates);
