// What only the tests of module cry itself share.
#pragma once
#include <openssl/err.h>
#include "cry/fixtures.h"
#include "rfc/rfc_base.h"
#include "support/program.h"

using namespace std::string_literals;

inline Ref<PbBuffer> buffer(std::string_view bytes) { return pb::buffer(bytes); }

inline std::string bytesOf(Ref<PbBuffer> buffer) { return buffer ? std::string(pb::bytes(buffer)) : "(null)"; }

inline Ref<PbBuffer> fromHex(std::string_view digits) { return rfcBaseTryDecodeString(text(digits), RFC_BASE_16); }

// In lower case, as openssl prints digests.
inline std::string hex(Ref<PbBuffer> buffer) {
    if (!buffer) return "(null)";
    Ref<PbString> digits = rfcBaseEncodeToString(buffer, RFC_BASE_16);
    pbStringToLower(&digits);
    return pb::text(digits);
}

inline std::string written(Ref<CryPem> pem) { return bytesOf(cryPemEncode(pem)); }

// "CN=a|CN=authority"
inline std::string subjectsOf(Ref<CryX509Certificates> certs) {
    if (!certs) return "(null)";
    std::string subjects;
    for (const auto& member : pb::members(cry___X509CertificatesStoreSubjects(certs)))
        subjects += (subjects.empty() ? "" : "|") + pb::text(member.value);
    return subjects;
}

// "a.test|192.0.2.1"
inline std::string namesOf(Ref<CryX509Sans> sans) {
    if (!sans) return "(null)";
    std::string names;
    for (int64_t i = 0; i < cryX509SansLength(sans); ++i) {
        Ref<CryX509San> san = cryX509SansAt(sans, i);
        bool isName = cryX509SanType(san) == CRY_X509_SAN_TYPE_DNS_NAME;
        names += (i ? "|" : "") + (isName ? printed(cryX509SanDnsName(san)) : printed(cryX509SanIpAddress(san)));
    }
    return names;
}

inline Ref<PbTime> daysFromNow(int64_t days) {
    Ref<PbTime> time = pbTimeNow();
    pbTimeShiftDays(&time, days);
    return time;
}

inline const std::string asAuthority = "-addext basicConstraints=critical,CA:TRUE ";

// The options with which CertificateAuthority::issue has another certificate sign.
inline std::string signedBy(const Credentials& issuer) {
    return "-CA " + issuer.certificateFile + " -CAkey " + issuer.keyFile + ' ';
}

// A test that has the openssl command as its peer. No test may leave an entry in OpenSSL's error queue.
struct WithOpenssl : testing::Test {
    Directory directory{"cry"};

    ~WithOpenssl() { EXPECT_EQ(ERR_get_error(), 0u) << "left in the error queue"; }

    // Runs in the test's directory.
    std::string openssl(const std::string& arguments) const {
        return outputOf("cd " + directory.string() + " && openssl " + arguments);
    }

    std::string read(const char* name) const { return contentOf(directory / name); }

    void write(const char* name, std::string_view content) const { writeFile(directory / name, content); }
};
