/*
 * Reads the extension of a certificate that names where its revocation lists are published, and
 * turns each usable point into an object with URIs and perhaps issuers. Decoding goes from the
 * extension to its points and from each point to its names, where one filter picks URIs and
 * another directory names. What does not fit is dropped at its own level, and a level left with
 * nothing gives null.
 */
#include "cry/x509/cry_x509_crl_distribution.h"
#include "cry/base/cry_openssl.h"

struct CryX509CrlDistribution : pb::Object<CryX509CrlDistribution, cry___sort_CRY_X509_CRL_DISTRIBUTION> {
    // Not null, as Create checks; issuers may be null.
    Ref<PbVector> uris;
    Ref<PbVector> issuers;

    CryX509CrlDistribution(PbVector* uris, PbVector* issuers) : uris(uris), issuers(issuers) {}
};

PB_DEFINE_TYPE(CryX509CrlDistribution, cryX509CrlDistribution, cry, CRY_X509_CRL_DISTRIBUTION);

New<CryX509CrlDistribution> cryX509CrlDistributionCreate(PbVector* uris, PbVector* optionalIssuers) {
    PB_CHECK( uris );
    return pb::make<CryX509CrlDistribution>(uris, optionalIssuers);
}

New<CryX509CrlDistribution> cryX509CrlDistributionCreateFrom(CryX509CrlDistribution* source) {
    PB_CHECK( source );
    return pb::make<CryX509CrlDistribution>(*source);
}

PB_GET(cryX509CrlDistribution, point, Uris, uris);
PB_GET(cryX509CrlDistribution, point, Issuers, issuers);
PB_HAS(cryX509CrlDistribution, point, Issuers, issuers);

New<PbStore> cryX509CrlDistributionStore(CryX509CrlDistribution* point) {
    PB_CHECK( point );
    return pbStoreCreate();
}

New<CryX509CrlDistribution> cryX509CrlDistributionTryRestore(PbStore* store) {
    PB_CHECK( store );
    return nullptr;
}

static Ref<PbString> tryDecodeUri(const GENERAL_NAME* name) {
    // The type tells which member of the union d is set, so it must be tested before any is read.
    // Names of other types give null and are passed over.
    return name->type == GEN_URI ? cry::tryReadUtf8(name->d.uniformResourceIdentifier) : nullptr;
}

static Ref<PbString> tryDecodeIssuer(const GENERAL_NAME* name) {
    if (name->type != GEN_DIRNAME) return nullptr;
    // With a null buffer OpenSSL allocates the line itself, so it has to be freed here.
    cry::Owned<char> line(X509_NAME_oneline(name->d.directoryName, nullptr, 0));  // ASCII, with escapes
    return line ? pb::string(line.get()) : nullptr;
}

// Null when no name gives a text. The names may be null.
static Ref<PbVector> textsOf(const GENERAL_NAMES* names, Ref<PbString> (*tryDecode)(const GENERAL_NAME*)) {
    Ref<PbVector> texts = pbVectorCreate();
    // The count of a null stack is -1, so absent names skip the loop and end as null, like names
    // of which none fits.
    for (int i = 0; i < sk_GENERAL_NAME_num(names); ++i)
        if (Ref<PbString> text = tryDecode(sk_GENERAL_NAME_value(names, i))) pbVectorAppendString(&texts, text);
    return pbVectorLength(texts) > 0 ? texts : nullptr;
}

static New<CryX509CrlDistribution> tryDecodePoint(const DIST_POINT* point) {
    // Type 0 means a full name; the other choice is a name relative to the issuer, which uses
    // another member of the union. The whole field is optional, so a point may have only an
    // issuer; it then gives no URIs and is dropped.
    bool hasFullName = point->distpoint && point->distpoint->type == 0;
    Ref<PbVector> uris = hasFullName ? textsOf(point->distpoint->name.fullname, tryDecodeUri) : nullptr;
    return uris ? cryX509CrlDistributionCreate(uris, textsOf(point->CRLissuer, tryDecodeIssuer)) : nullptr;
}

New<PbVector> cryX509CertificateRevocationListDistribution(CryX509Certificate* cert) {
    cry::ErrorMark mark;
    X509* x509 = cry___X509CertificatePeekOpensslX509(cert);
    // Null when the certificate has no such extension; the loop then does not run and the result
    // is null. With three points of which one has no URI, the vector gets two, in their order in
    // the certificate.
    auto extension = cry::extensionOf<CRL_DIST_POINTS>(x509, NID_crl_distribution_points);
    Ref<PbVector> points = pbVectorCreate();
    for (int i = 0; i < sk_DIST_POINT_num(extension.get()); ++i) {
        Ref<CryX509CrlDistribution> point = tryDecodePoint(sk_DIST_POINT_value(extension.get(), i));
        if (point) pbVectorAppendObj(&points, point);
    }
    return pbVectorLength(points) > 0 ? points : nullptr;
}
