// What the files of this module share for calling OpenSSL.
#pragma once
#include <openssl/err.h>
#include <openssl/pkcs12.h>
#include <openssl/x509v3.h>
#include <memory>
#include <string_view>
#include "pb/base/value/pb_buffer.h"

namespace cry {
// clang-format off
struct Free {
    void operator()(ASN1_OBJECT* object) const { ASN1_OBJECT_free(object); }
    void operator()(ASN1_STRING* string) const { ASN1_STRING_free(string); }  // also times, integers and bit strings
    void operator()(BASIC_CONSTRAINTS* constraints) const { BASIC_CONSTRAINTS_free(constraints); }
    void operator()(BIGNUM* number) const { BN_free(number); }
    void operator()(BIO* bio) const { BIO_free(bio); }
    void operator()(CRL_DIST_POINTS* points) const { CRL_DIST_POINTS_free(points); }
    void operator()(ECDSA_SIG* signature) const { ECDSA_SIG_free(signature); }
    void operator()(EVP_CIPHER_CTX* context) const { EVP_CIPHER_CTX_free(context); }
    void operator()(EVP_MAC_CTX* context) const { EVP_MAC_CTX_free(context); }
    void operator()(EVP_MD_CTX* context) const { EVP_MD_CTX_free(context); }
    void operator()(EVP_PKEY* key) const { EVP_PKEY_free(key); }
    void operator()(EXTENDED_KEY_USAGE* purposes) const { EXTENDED_KEY_USAGE_free(purposes); }
    void operator()(GENERAL_NAME* name) const { GENERAL_NAME_free(name); }
    void operator()(GENERAL_NAMES* names) const { GENERAL_NAMES_free(names); }
    void operator()(PKCS12* file) const { PKCS12_free(file); }
    void operator()(PKCS8_PRIV_KEY_INFO* key) const { PKCS8_PRIV_KEY_INFO_free(key); }
    void operator()(STACK_OF(X509) * stack) const { sk_X509_pop_free(stack, X509_free); }
    void operator()(STACK_OF(X509_EXTENSION) * stack) const { sk_X509_EXTENSION_pop_free(stack, X509_EXTENSION_free); }
    void operator()(X509* certificate) const { X509_free(certificate); }
    void operator()(X509_CRL* list) const { X509_CRL_free(list); }
    void operator()(X509_REQ* request) const { X509_REQ_free(request); }
    void operator()(X509_STORE* store) const { X509_STORE_free(store); }
    void operator()(X509_STORE_CTX* context) const { X509_STORE_CTX_free(context); }
    void operator()(char* text) const { OPENSSL_free(text); }
    void operator()(uint8_t* bytes) const { OPENSSL_free(bytes); }
};
// clang-format on

// One reference to an object of OpenSSL, or none.
template <class T> using Owned = std::unique_ptr<T, Free>;

// Leaves the thread's error queue at the end of a block as it was at the beginning. An entry that is left behind would
// make the next TLS call of this thread look like a failure.
struct ErrorMark {
    ErrorMark() { ERR_set_mark(); }

    ErrorMark(const ErrorMark&) = delete;

    ~ErrorMark() { ERR_pop_to_mark(); }
};

inline std::string_view bytesOf(const ASN1_STRING* string) {
    return {reinterpret_cast<const char*>(ASN1_STRING_get0_data(string)), size_t(ASN1_STRING_length(string))};
}

// Null when the i2d function fails.
template <class T> New<PbBuffer> tryEncodeDer(const T* object, int (*i2d)(const T*, uint8_t**)) {
    uint8_t* der = nullptr;
    int length = i2d(object, &der);
    if (length <= 0) return nullptr;
    New<PbBuffer> buffer = pbBufferCreateFromBytesCopy(der, length);
    OPENSSL_clear_free(der, size_t(length));
    return buffer;
}

// Null when the d2i function fails. Bytes after the first element are ignored.
template <class T> Owned<T> tryDecodeDer(PbBuffer* der, T* (*d2i)(T**, const uint8_t**, long)) {
    const uint8_t* bytes = pbBufferBacking(der);
    return Owned<T>(d2i(nullptr, &bytes, pbBufferLength(der)));
}

// Null when the extension is missing, stands there twice or does not decode. T must be the type that belongs to the
// NID.
template <class T> Owned<T> extensionOf(const X509* x509, int nid) {
    ErrorMark mark;
    return Owned<T>(static_cast<T*>(X509_get_ext_d2i(x509, nid, nullptr, nullptr)));
}
}  // namespace cry
