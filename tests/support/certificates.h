// Keys and certificates for tests, made by the openssl command when they are needed.
#pragma once
#include <string>
#include "support/files.h"

// A private key and its certificate, as PEM files.
struct Credentials {
    std::string keyFile;
    std::string certificateFile;

    std::string key() const { return contentOf(keyFile); }

    std::string certificate() const { return contentOf(certificateFile); }
};

// Makes P-256 keys and certificates that are valid for two days. Their files go with it.
class CertificateAuthority {
    Directory directory;
    int issuedCount = 0;

    Credentials make(const std::string& commonName, const std::string& options);

public:
    const Credentials own;  // self-signed

    explicit CertificateAuthority(const std::string& name = "authority");

    // The alternative names as openssl takes them ("DNS:a.test,IP:127.0.0.1"), or none. The options go to `openssl
    // req`.
    Credentials issue(const std::string& commonName, const std::string& alternativeNames,
                      const std::string& options = "");
};
