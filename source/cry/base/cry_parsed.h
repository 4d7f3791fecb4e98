// Keys, certificates, revocation lists and requests are all made the same way: of an object that OpenSSL has parsed,
// and of its DER under a label, as a CryPem, by which they are ordered and stored. Their records look like this:
//
//     struct CryX509Csr : pb::Object<...> {
//         static constexpr cry::Format<X509_REQ> format = {"CERTIFICATE REQUEST", PEM_read_bio_X509_REQ, i2d_X509_REQ};
//         cry::Owned<X509_REQ> object;
//         Ref<CryPem> pem;
//     };
#pragma once
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include "cry/base/cry_openssl.h"
#include "cry/base/cry_pem.h"

namespace cry {
template <class T> struct Format {
    const char* label;
    T* (*readPem)(BIO*, T**, pem_password_cb*, void*);
    int (*encodeDer)(const T*, uint8_t**);
};

// Takes over the caller's reference. Null when the object is null or can't be encoded.
template <class Record, class T> New<Record> tryAdopt(T* object) {
    ErrorMark mark;
    Owned<T> owned(object);
    Ref<PbBuffer> der = object ? tryEncodeDer(object, Record::format.encodeDer) : nullptr;
    if (!der) return nullptr;

    // OpenSSL would decode a certificate's extensions on first use, when several threads may be reading it.
    if constexpr (std::same_as<T, X509>) X509_check_purpose(object, -1, 0);

    Ref<Record> record = pb::make<Record>();
    record->object = std::move(owned);
    record->pem = createPem(Record::format.label, der);
    return record;
}

// Without a callback OpenSSL would ask at the terminal. A result of 0 would be an empty pass phrase, which it tries.
inline int refusePassPhrase(char*, int, int, void*) {
    pb___StoreReadingExplain("it has a pass phrase");
    return -1;
}

template <class Record> New<Record> tryParse(CryPem* pem) {
    PB_CHECK( pem );
    ErrorMark mark;
    Owned<BIO> bio(BIO_new(BIO_s_mem()));
    PB_CHECK( bio );
    BIO_set_mem_eof_return(bio.get(), 0);
    if (!cry___PemEncodeToBio(pem, bio.get())) return nullptr;
    return tryAdopt<Record>(Record::format.readPem(bio.get(), nullptr, refusePassPhrase, nullptr));
}

template <class Record> New<Record> tryRestore(PbStore* store) {
    Ref<CryPem> pem = cryPemTryRestore(store);
    return pem ? tryParse<Record>(pem) : nullptr;
}
}  // namespace cry
