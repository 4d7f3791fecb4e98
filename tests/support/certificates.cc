/*
 * Runs one openssl command for every certificate. Without -CA and -CAkey the result is
 * self-signed, as for the authority itself; issue adds both, so that the authority's key signs.
 */
#include "support/certificates.h"
#include "support/program.h"

// Making the own certificate already uses the directory and the counter, so both must stay
// declared before it.
CertificateAuthority::CertificateAuthority(const std::string& name)
    : directory("certificates-" + name),
      own(make(name, "-addext basicConstraints=critical,CA:TRUE -addext keyUsage=keyCertSign,cRLSign")) {}

Credentials CertificateAuthority::issue(const std::string& commonName, const std::string& alternativeNames,
                                        const std::string& options) {
    std::string all = "-CA " + own.certificateFile + " -CAkey " + own.keyFile + ' ' + options;
    if (!alternativeNames.empty()) all += " -addext 'subjectAltName=" + alternativeNames + "'";
    return make(commonName, all);
}

Credentials CertificateAuthority::make(const std::string& commonName, const std::string& options) {
    // Numbered files keep certificates with the same common name apart; the authority's own are
    // 0.key and 0.pem.
    std::string stem = directory / std::to_string(issuedCount++);
    Credentials made = {stem + ".key", stem + ".pem"};
    outputOf(
        "openssl req -config /dev/null -x509 -days 2 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes"
        " -addext subjectKeyIdentifier=hash -subj '/CN=" +
        commonName + "' -keyout " + made.keyFile + " -out " + made.certificateFile + ' ' + options);
    return made;
}
