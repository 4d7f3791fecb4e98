#include "cry/x509/cry_x509_chain.h"

// The context's own parameters are changed, not replaced. Blank ones would lose "trusted first": a root that the peer
// sends cross-signed by an older one would then lead the path to that, which may have expired.
static void configure(X509_VERIFY_PARAM* parameters, std::optional<time_t> time) {
    X509_VERIFY_PARAM_set_depth(parameters, 255);
    X509_VERIFY_PARAM_set_flags(parameters, X509_V_FLAG_PARTIAL_CHAIN);
    X509_VERIFY_PARAM_set_auth_level(parameters, 1);  // as OpenSSL has it for TLS
    if (time) X509_VERIFY_PARAM_set_time(parameters, *time);
}

cry::Path cry::verifyPath(CryX509Certificate* cert, CryX509Certificates* untrusted, X509_STORE* trusted,
                          std::optional<time_t> time) {
    ErrorMark mark;
    Owned<STACK_OF(X509)> intermediates = untrusted ? opensslStackOf(untrusted) : nullptr;
    Owned<X509_STORE_CTX> owned(X509_STORE_CTX_new());
    X509_STORE_CTX* context = owned.get();
    PB_CHECK_AS("x509StoreCtx", context);
    if (!X509_STORE_CTX_init(context, trusted, cry___X509CertificatePeekOpensslX509(cert), intermediates.get()))
        return {.error = X509_V_ERR_UNSPECIFIED};

    configure(X509_STORE_CTX_get0_param(context), time);
    if (X509_verify_cert(context) != 1)
        return {.error = X509_STORE_CTX_get_error(context), .errorDepth = X509_STORE_CTX_get_error_depth(context)};
    return {.isValid = true,
            .chain = cry___X509CertificatesTryCreateFromOpensslStackOfX509(X509_STORE_CTX_get0_chain(context))};
}

New<CryX509Certificates> cry___X509CertificateChainTryVerifyCertificate(CryX509Certificate* cert,
                                                                        CryX509Certificates* untrusted,
                                                                        CryX509Certificates* trusted, PbTime* time) {
    PB_CHECK( cert );
    PB_CHECK( trusted );
    PB_CHECK( time );
    time_t seconds;
    if (!pbTimeTryConvertToTimeT(time, &seconds)) return nullptr;
    cry::Owned<X509_STORE> store(cry___X509CertificatesCreateOpensslX509Store(trusted));
    return cry::verifyPath(cert, untrusted, store.get(), seconds).chain;
}
