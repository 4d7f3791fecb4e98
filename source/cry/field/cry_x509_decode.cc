#include "cry/field/cry_x509_decode.h"
#include <algorithm>
#include <optional>
#include "cry/base/cry_openssl.h"
#include "pb/sys/pb_utf8_strict.h"

static Ref<PbString> tryMakeString(std::string_view utf8) {
    if (!pb::isStrictUtf8(utf8)) return nullptr;
    return pb::string(utf8);
}

Ref<PbString> cry::tryReadUtf8(const ASN1_STRING* string) { return tryMakeString(bytesOf(string)); }

New<PbString> cry___X509TryDecodeX509Name(const X509_NAME* name) {
    PB_CHECK( name );
    constexpr unsigned long flags = XN_FLAG_SEP_CPLUS_SPC | XN_FLAG_DN_REV | XN_FLAG_FN_SN | ASN1_STRFLGS_ESC_2253 |
                                    ASN1_STRFLGS_ESC_CTRL | ASN1_STRFLGS_ESC_QUOTE | ASN1_STRFLGS_UTF8_CONVERT |
                                    ASN1_STRFLGS_DUMP_UNKNOWN | ASN1_STRFLGS_DUMP_DER;
    cry::ErrorMark mark;
    cry::Owned<BIO> bio(BIO_new(BIO_s_mem()));
    PB_CHECK( bio );
    if (X509_NAME_print_ex(bio.get(), name, 0, flags) < 0) return nullptr;

    char* text;
    long length = BIO_get_mem_data(bio.get(), &text);
    return tryMakeString({text, size_t(length)});
}

New<BnInt> cry___X509TryDecodeAsn1Integer(const ASN1_INTEGER* integer) {
    PB_CHECK( integer );
    cry::ErrorMark mark;
    BIGNUM* number = ASN1_INTEGER_to_BN(integer, nullptr);
    return number ? bn___IntCreateFromBignumUse(number) : nullptr;
}

New<PbString> cry___X509TryDecodeAsn1String(const ASN1_STRING* string) {
    PB_CHECK( string );
    cry::ErrorMark mark;
    uint8_t* utf8 = nullptr;
    int length = ASN1_STRING_to_UTF8(&utf8, string);
    cry::Owned<uint8_t> owned(utf8);
    if (length <= 0) return nullptr;
    return tryMakeString({reinterpret_cast<char*>(utf8), size_t(length)});
}

// Takes a number of that many characters from the front of the text. -1 when there is none.
static int64_t takeNumber(std::string_view& text, size_t length) {
    if (text.size() < length) return -1;
    Ref<PbString> digits = pb::string(text.substr(0, length));
    text.remove_prefix(length);
    int64_t value, consumed;
    if (!pbStringScanInt(digits, 0, -1, 10, &value, &consumed) || consumed != int64_t(length)) return -1;
    return std::max<int64_t>(value, -1);
}

static int64_t takeYear(std::string_view& text, bool hasCentury) {
    if (hasCentury) return takeNumber(text, 4);
    int64_t year = takeNumber(text, 2);
    if (year < 0) return -1;
    return year < 50 ? 2000 + year : 1900 + year;
}

// "Z", or where a fraction is allowed also ".123Z".
static bool isEndOfTime(std::string_view text, bool allowsFraction) {
    if (allowsFraction && text.size() > 2 && text.starts_with('.')) {
        text.remove_prefix(1);
        if (takeNumber(text, text.size() - 1) < 0) return false;
    }
    return text == "Z";
}

New<PbTime> cry___X509TryDecodeAsn1Time(const ASN1_TIME* time) {
    PB_CHECK( time );
    bool isGeneralized = ASN1_STRING_type(time) == V_ASN1_GENERALIZEDTIME;
    if (!isGeneralized && ASN1_STRING_type(time) != V_ASN1_UTCTIME) return nullptr;
    if (ASN1_STRING_length(time) < 0 || !ASN1_STRING_get0_data(time)) return nullptr;
    std::string_view text = cry::bytesOf(time);
    if (std::ranges::any_of(text, [](char ch) { return uint8_t(ch) > 0x7F; })) return nullptr;

    int64_t year = takeYear(text, isGeneralized);
    int64_t month = takeNumber(text, 2);
    int64_t day = takeNumber(text, 2);
    int64_t hour = takeNumber(text, 2);
    int64_t minute = takeNumber(text, 2);
    int64_t second = takeNumber(text, 2);
    if (year < 0 || second < 0 || second > 61 || !isEndOfTime(text, isGeneralized)) return nullptr;

    // The creator tests the other fields, but takes no leap second.
    Ref<PbTime> result = pbTimeTryCreateFromSystemTime(year, month, day, hour, minute, 0);
    if (result) pbTimeSetSecond(&result, second);
    return result;
}
