#include "cry/field/cry_x509_info.h"
#include "cry/base/cry_openssl.h"
#include "pb/base/store/pb_store_fields.h"

struct CryX509Info : pb::Object<CryX509Info, cry___sort_CRY_X509_INFO> {
    Ref<PbString> subject;
    Ref<PbString> issuer;
    Ref<BnInt> serialNumber;
    Ref<PbTime> validFrom;
    Ref<PbTime> validUntil;
    Ref<CryX509BasicConstraints> basicConstraints;
    int64_t keyUsage = -1;  // the three flag sets hold -1 when they are absent, and are then read as 0
    int64_t extendedKeyUsage = -1;
    int64_t netscapeCertType = -1;
    Ref<CryX509Sans> sans;

    void decodeExtensions(const X509* x509);

    void eachField(auto with) {
        with("subject", subject, cryX509ValidateX509Name);
        with("issuer", issuer, cryX509ValidateX509Name);
        with("serialNumber", serialNumber, bnIntConvertToDecimalString, bnIntTryCreateFromDecimalString);
        with("validFrom", validFrom, pbTimeToString, pbTimeTryCreateFromString);
        with("validUntil", validUntil, pbTimeToString, pbTimeTryCreateFromString);
        with("basicConstraints", basicConstraints, cryX509BasicConstraintsStore, cryX509BasicConstraintsRestore);
        with("keyUsage", keyUsage, cryX509KeyUsageToString, cryX509KeyUsageFromString);
        with("extendedKeyUsage", extendedKeyUsage, cryX509ExtendedKeyUsageToString, cryX509ExtendedKeyUsageFromString);
        with("netscapeCertType", netscapeCertType, cryX509NetscapeCertTypeToString, cryX509NetscapeCertTypeFromString);
        with("sans", sans, cryX509SansStore, cryX509SansRestore);
    }
};

PB_DEFINE_TYPE(CryX509Info, cryX509Info, cry, CRY_X509_INFO);

New<CryX509Info> cryX509InfoCreate() { return pb::make<CryX509Info>(); }

New<CryX509Info> cryX509InfoCreateFrom(CryX509Info* source) {
    PB_CHECK( source );
    return pb::make<CryX509Info>(*source);
}

void CryX509Info::decodeExtensions(const X509* x509) {
    if (auto constraints = cry::extensionOf<BASIC_CONSTRAINTS>(x509, NID_basic_constraints))
        basicConstraints = cry___X509BasicConstraintsCreateFromOpensslBasicConstraints(constraints.get());
    if (auto bits = cry::extensionOf<ASN1_BIT_STRING>(x509, NID_key_usage))
        keyUsage = cry___X509KeyUsageFromOpensslKeyUsage(bits.get());
    if (auto purposes = cry::extensionOf<EXTENDED_KEY_USAGE>(x509, NID_ext_key_usage))
        extendedKeyUsage = cry___X509ExtendedKeyUsageFromOpensslExtendedKeyUsage(purposes.get());
    if (auto bits = cry::extensionOf<ASN1_BIT_STRING>(x509, NID_netscape_cert_type))
        netscapeCertType = cry___X509NetscapeCertTypeFromOpensslNetscapeCertType(bits.get());
    sans = cry::sansOf(x509);
}

New<CryX509Info> cry___X509InfoCreateFromOpensslX509(const X509* x509) {
    PB_CHECK( x509 );
    constexpr int maxSerialNumberBytes = 1024;
    Ref<CryX509Info> info = cryX509InfoCreate();
    info->subject = cry___X509TryDecodeX509Name(X509_get_subject_name(x509));
    info->issuer = cry___X509TryDecodeX509Name(X509_get_issuer_name(x509));
    const ASN1_INTEGER* serialNumber = X509_get0_serialNumber(x509);
    if (ASN1_STRING_length(serialNumber) <= maxSerialNumberBytes)
        info->serialNumber = cry___X509TryDecodeAsn1Integer(serialNumber);
    info->validFrom = cry___X509TryDecodeAsn1Time(X509_get0_notBefore(x509));
    info->validUntil = cry___X509TryDecodeAsn1Time(X509_get0_notAfter(x509));
    info->decodeExtensions(x509);
    return info;
}

New<PbStore> cryX509InfoStore(CryX509Info* info) {
    PB_CHECK( info );
    return pb::storeFields(info);
}

New<CryX509Info> cryX509InfoRestore(PbStore* store) { return pb::restoreFields<CryX509Info>(store); }

int cryX509ValidateX509Name(PbString* name) {
    PB_CHECK( name );
    return PB_TRUE;
}

PB_OPTIONAL(cryX509Info, info, Subject, subject, subject, cryX509ValidateX509Name( subject ));
PB_OPTIONAL(cryX509Info, info, Issuer, issuer, issuer, cryX509ValidateX509Name( issuer ));
PB_OPTIONAL(cryX509Info, info, SerialNumber, serialNumber, serialNumber, serialNumber);
PB_OPTIONAL(cryX509Info, info, ValidFrom, validFrom, validFrom, validFrom);
PB_OPTIONAL(cryX509Info, info, ValidUntil, validUntil, validUntil, validUntil);
PB_OPTIONAL(cryX509Info, info, BasicConstraints, basicConstraints, constraints, constraints);
PB_OPTIONAL(cryX509Info, info, Sans, sans, sans, sans);
PB_PRESENCE(cryX509Info, info, KeyUsage, keyUsage);
PB_PRESENCE(cryX509Info, info, ExtendedKeyUsage, extendedKeyUsage);
PB_PRESENCE(cryX509Info, info, NetscapeCertType, netscapeCertType);

int64_t cryX509InfoKeyUsage(CryX509Info* info) { return cryX509InfoHasKeyUsage(info) ? info->keyUsage : 0; }

void cryX509InfoSetKeyUsage(Ref<CryX509Info>* info, int64_t flags) {
    PB_EDIT( info ).keyUsage = cryX509KeyUsageNormalize(flags);
}

int64_t cryX509InfoExtendedKeyUsage(CryX509Info* info) {
    return cryX509InfoHasExtendedKeyUsage(info) ? info->extendedKeyUsage : 0;
}

void cryX509InfoSetExtendedKeyUsage(Ref<CryX509Info>* info, int64_t flags) {
    PB_EDIT( info ).extendedKeyUsage = cryX509ExtendedKeyUsageNormalize(flags);
}

int64_t cryX509InfoNetscapeCertType(CryX509Info* info) {
    return cryX509InfoHasNetscapeCertType(info) ? info->netscapeCertType : 0;
}

void cryX509InfoSetNetscapeCertType(Ref<CryX509Info>* info, int64_t flags) {
    PB_EDIT( info ).netscapeCertType = cryX509NetscapeCertTypeNormalize(flags);
}
