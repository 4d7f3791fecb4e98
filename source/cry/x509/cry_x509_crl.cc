/*
 * Wraps OpenSSL's revocation list together with its PEM and answers whether a serial number is on
 * it. Parsing, restoring and adopting go through helpers shared with other parsed types, which
 * read the format constant. The first question about serials decodes all entries into a
 * dictionary, and later ones only look up there. Issuer and times are decoded anew at each call.
 */
#include "cry/x509/cry_x509_crl.h"
#include <mutex>
#include "cry/base/cry_parsed.h"

struct CryX509Crl : pb::Object<CryX509Crl, cry___sort_CRY_X509_CRL> {
    static constexpr cry::Format<X509_CRL> format = {"X509 CRL", PEM_read_bio_X509_CRL, i2d_X509_CRL};
    cry::Owned<X509_CRL> object;
    Ref<CryPem> pem;
    // Guards the one part that is filled in after creation. A once_flag can't be copied, so
    // neither can this type.
    std::once_flag serialsOnce;
    Ref<PbDict> revokedSerials;  // made by the first thread that asks

    // The PEM alone decides, since the OpenSSL object and the dictionary hold the same content in
    // other forms.
    auto operator<=>(const CryX509Crl& other) const { return pem <=> other.pem; }
};

PB_DEFINE_TYPE(CryX509Crl, cryX509Crl, cry, CRY_X509_CRL);

New<CryX509Crl> cryX509CrlTryCreateFromPem(CryPem* pem) { return cry::tryParse<CryX509Crl>(pem); }

New<CryX509Crl> cryX509CrlTryRestore(PbStore* store) { return cry::tryRestore<CryX509Crl>(store); }

New<CryX509Crl> cry___X509CrlTryCreateFromOpensslX509CrlUse(X509_CRL* x509Crl) {
    PB_CHECK( x509Crl );
    return cry::tryAdopt<CryX509Crl>(x509Crl);
}

New<CryX509Crl> cry___X509CrlTryCreateFromOpensslX509CrlCopy(X509_CRL* x509Crl) {
    PB_CHECK( x509Crl );
    cry::ErrorMark mark;
    return cry::tryAdopt<CryX509Crl>(X509_CRL_dup(x509Crl));
}

X509_CRL* cry___X509CrlPeekOpensslX509Crl(CryX509Crl* crl) {
    PB_CHECK( crl );
    return crl->object.get();
}

PB_GET(cryX509Crl, crl, Pem, pem);

New<PbStore> cryX509CrlStore(CryX509Crl* crl) { return cryPemStore(Ref(cryX509CrlPem(crl))); }

New<PbString> cryX509CrlIssuer(CryX509Crl* crl) {
    return cry___X509TryDecodeX509Name(X509_CRL_get_issuer(cry___X509CrlPeekOpensslX509Crl(crl)));
}

New<PbTime> cryX509CrlLastUpdate(CryX509Crl* crl) {
    const ASN1_TIME* time = X509_CRL_get0_lastUpdate(cry___X509CrlPeekOpensslX509Crl(crl));
    return time ? cry___X509TryDecodeAsn1Time(time) : nullptr;
}

New<PbTime> cryX509CrlNextUpdate(CryX509Crl* crl) {
    // A list may leave out its next update, so null is an ordinary case here and must not reach
    // the decoder.
    const ASN1_TIME* time = X509_CRL_get0_nextUpdate(cry___X509CrlPeekOpensslX509Crl(crl));
    return time ? cry___X509TryDecodeAsn1Time(time) : nullptr;
}

static New<PbDict> collectSerials(const STACK_OF(X509_REVOKED) * entries) {
    Ref<PbVector> serials = pbVectorCreate();
    // OpenSSL gives a null stack for a list without entries. Its count is then -1, the loop does
    // not run, and the dictionary is empty. A serial that does not decode is left out.
    for (int i = 0; i < sk_X509_REVOKED_num(entries); ++i) {
        const ASN1_INTEGER* number = X509_REVOKED_get0_serialNumber(sk_X509_REVOKED_value(entries, i));
        if (Ref<BnInt> serial = cry___X509TryDecodeAsn1Integer(number)) pbVectorAppendObj(&serials, bnIntObj(serial));
    }
    pbVectorQsort(&serials);  // or each insertion would move half of a long list
    return pbDictCreateWithKeysAndValues(serials, serials);
}

New<PbDict> cryX509CrlRevokedSerials(CryX509Crl* crl) {
    PB_CHECK( crl );
    // Threads that come while the first one collects wait here. After that the field is not
    // written again, so it can be read without a lock.
    std::call_once(crl->serialsOnce,
                   [crl] { crl->revokedSerials = collectSerials(X509_CRL_get_REVOKED(crl->object.get())); });
    return crl->revokedSerials;
}

int cryX509CrlRevokedBySerial(CryX509Crl* crl, BnInt* serial) {
    PB_CHECK( serial );
    return pbDictHasObjKey(Ref(cryX509CrlRevokedSerials(crl)), bnIntObj(serial));
}

int cryX509CrlRevokedByCertificate(CryX509Crl* crl, CryX509Certificate* cert) {
    // Checked at once, because the last line passes crl on only if the certificate's serial
    // decodes. If it does not, the answer is 0.
    PB_CHECK( crl );
    const ASN1_INTEGER* number = X509_get0_serialNumber(cry___X509CertificatePeekOpensslX509(cert));
    Ref<BnInt> serial = cry___X509TryDecodeAsn1Integer(number);
    return serial && cryX509CrlRevokedBySerial(crl, serial);
}
