#include "in/name/in_dns_idna.h"
#include <algorithm>
#include "in/name/in_dns_punycode.h"
#include "rfc/rfc_stringprep.h"

using Chars = std::span<const uint32_t>;

constexpr int64_t maxLabelLength = 63;
constexpr std::string_view acePrefix = "xn--";

static uint32_t toLower(uint32_t ch) { return pb::isUpper(ch) ? ch + ('a' - 'A') : ch; }

static bool isFullStop(uint32_t ch) { return ch == '.' || ch == 0x3002 || ch == 0xFF0E || ch == 0xFF61; }

static bool isAscii(PbString* text) {
    return std::ranges::all_of(pb::chars(text), [](uint32_t ch) { return ch < 0x80; });
}

static bool hasFullStop(PbString* label) { return std::ranges::any_of(pb::chars(label), isFullStop); }

static bool hasAcePrefix(PbString* label) {
    Chars chars = pb::chars(label);
    if (chars.size() < acePrefix.size()) return false;
    return std::equal(acePrefix.begin(), acePrefix.end(), chars.begin(),
                      [](char expected, uint32_t ch) { return toLower(ch) == uint32_t(expected); });
}

static bool equalsIgnoringAsciiCase(PbString* a, PbString* b) {
    return std::ranges::equal(pb::chars(a), pb::chars(b), {}, toLower, toLower);
}

static bool followsStd3Rules(PbString* label) {
    auto isAllowed = [](uint32_t ch) { return ch >= 0x80 || ch == '-' || pb::isDigit(ch) || pb::isLower(toLower(ch)); };
    if (pbStringBeginsWithChar(label, '-') || pbStringEndsWithChar(label, '-')) return false;
    return std::ranges::all_of(pb::chars(label), isAllowed);
}

// Null when nameprep rejects the label or leaves a "." in it. An ASCII label stays as it is.
static Ref<PbString> prepare(PbString* label, bool allowUnassigned) {
    if (isAscii(label)) return label;
    Ref<PbString> prepared = rfcStringprepProfileNameprep(label, allowUnassigned);
    if (!prepared || pbStringFindChar(prepared, 0, '.') != -1) return nullptr;
    return prepared;
}

New<PbString> in___DnsIdnaLabelTryToAscii(PbString* idnLabel, int allowUnassigned, int useStd3AsciiRules) {
    PB_CHECK( idnLabel );
    Ref<PbString> label = prepare(idnLabel, allowUnassigned);
    if (!label || pbStringLength(label) < 1 || pbStringLength(label) > maxLabelLength) return nullptr;
    if (useStd3AsciiRules && !followsStd3Rules(label)) return nullptr;
    if (isAscii(label)) return label;

    if (hasAcePrefix(label)) return nullptr;
    Ref<PbString> encoded = inDnsPunycodeTryEncode(label, maxLabelLength - std::ssize(acePrefix));
    if (encoded) pbStringPrependCstr(&encoded, acePrefix.data(), std::ssize(acePrefix));
    return encoded;
}

int in___DnsIdnaLabelOk(PbString* idnLabel, int allowUnassigned, int useStd3AsciiRules) {
    return Ref(in___DnsIdnaLabelTryToAscii(idnLabel, allowUnassigned, useStd3AsciiRules)) != nullptr;
}

// Null unless the label is the ASCII form of a Unicode label without a full stop.
static Ref<PbString> tryDecodeLabel(PbString* label, bool allowUnassigned, bool useStd3AsciiRules) {
    if (pbStringLength(label) > maxLabelLength) return nullptr;
    Ref<PbString> prepared = prepare(label, allowUnassigned);
    if (!prepared || !hasAcePrefix(prepared)) return nullptr;

    Ref<PbString> punycode = pbStringCreateFromOuter(prepared, 0, std::ssize(acePrefix));
    Ref<PbString> decoded = inDnsPunycodeTryDecode(punycode, maxLabelLength);
    if (!decoded || hasFullStop(decoded)) return nullptr;

    Ref<PbString> encodedAgain = in___DnsIdnaLabelTryToAscii(decoded, allowUnassigned, useStd3AsciiRules);
    if (!encodedAgain || !equalsIgnoringAsciiCase(encodedAgain, prepared)) return nullptr;
    return decoded;
}

New<PbString> in___DnsIdnaLabelToUnicode(PbString* adnLabel, int allowUnassigned, int useStd3AsciiRules) {
    PB_CHECK( adnLabel );
    PB_CHECK( in___DnsIdnaLabelOk( adnLabel, allowUnassigned, useStd3AsciiRules ) );
    if (Ref<PbString> decoded = tryDecodeLabel(adnLabel, allowUnassigned, useStd3AsciiRules)) return decoded;
    return pbStringRetain(adnLabel);
}

int inDnsIdnaLabelOk(PbString* idnLabel) { return in___DnsIdnaLabelOk(idnLabel, PB_TRUE, PB_FALSE); }

New<PbString> inDnsIdnaLabelToAscii(PbString* idnLabel) {
    Ref<PbString> ascii = in___DnsIdnaLabelTryToAscii(idnLabel, PB_TRUE, PB_FALSE);
    PB_CHECK_AS("inDnsIdnaLabelOk( idnLabel )", ascii);
    return ascii;
}

New<PbString> inDnsIdnaLabelToUnicode(PbString* adnLabel) {
    PB_CHECK( adnLabel );
    PB_CHECK( inDnsIdnaLabelOk( adnLabel ) );
    return in___DnsIdnaLabelToUnicode(adnLabel, PB_TRUE, PB_FALSE);
}

New<PbVector> in___DnsIdnaLabelsTrySplit(PbString* maybeIdn, int allowUnassigned, int useStd3AsciiRules) {
    PB_CHECK( maybeIdn );
    Chars chars = pb::chars(maybeIdn);
    if (chars.empty()) return nullptr;

    Ref<PbVector> labels = pbVectorCreate();
    for (auto begin = chars.begin(); begin != chars.end();) {
        auto end = std::find_if(begin, chars.end(), isFullStop);
        Ref<PbString> label = pbStringCreateFromCharsCopy(std::to_address(begin), end - begin);
        if (!in___DnsIdnaLabelOk(label, allowUnassigned, useStd3AsciiRules)) return nullptr;
        pbVectorAppendString(&labels, label);
        begin = end == chars.end() ? end : end + 1;
    }
    return labels;
}

New<PbString> in___DnsIdnaLabelsCompose(PbVector* idnLabels) {
    PB_CHECK( idnLabels );
    PB_CHECK( pbVectorLength( idnLabels ) );
    Ref<PbString> name = pbStringCreate();
    for (PbObj* label : pb::elements(idnLabels)) {
        pbStringAppendObj(&name, label);
        pbStringAppendChar(&name, '.');
    }
    pbStringDelTrailing(&name, 1);
    return name;
}

// The short way for the usual name, which is tested several times for each message: it needs no memory. False says
// nothing about a name that is not ASCII.
static bool isValidAsciiName(PbString* name) {
    Chars chars = pb::chars(name);
    int64_t labelLength = 0;
    for (uint32_t ch : chars) {
        if (ch >= 0x80 || (ch == '.' && labelLength == 0)) return false;
        labelLength = ch == '.' ? 0 : labelLength + 1;
        if (labelLength > maxLabelLength) return false;
    }
    return !chars.empty();
}

int in___DnsIdnaDomainNameOk(PbString* maybeIdn, int allowUnassigned, int useStd3AsciiRules) {
    PB_CHECK( maybeIdn );
    if (!useStd3AsciiRules && isValidAsciiName(maybeIdn)) return PB_TRUE;
    return Ref(in___DnsIdnaLabelsTrySplit(maybeIdn, allowUnassigned, useStd3AsciiRules)) != nullptr;
}

static Ref<PbString> convertLabels(PbString* name, New<PbString> (*convert)(PbString*, int, int), bool allowUnassigned,
                                   bool useStd3AsciiRules) {
    Ref<PbVector> labels = in___DnsIdnaLabelsTrySplit(name, allowUnassigned, useStd3AsciiRules);
    PB_CHECK_AS("sv", labels);
    Ref<PbVector> converted = pbVectorCreate();
    for (PbString* label : pb::elements<PbString>(labels))
        pbVectorAppendString(&converted, Ref(convert(label, allowUnassigned, useStd3AsciiRules)));
    return in___DnsIdnaLabelsCompose(converted);
}

New<PbString> in___DnsIdnaDomainNameToAscii(PbString* idn, int allowUnassigned, int useStd3AsciiRules) {
    PB_CHECK( idn );
    if (!useStd3AsciiRules && isValidAsciiName(idn) && !pbStringEndsWithChar(idn, '.')) return pbStringRetain(idn);
    return convertLabels(idn, in___DnsIdnaLabelTryToAscii, allowUnassigned, useStd3AsciiRules);
}

New<PbString> in___DnsIdnaDomainNameToUnicode(PbString* adn, int allowUnassigned, int useStd3AsciiRules) {
    PB_CHECK( adn );
    // Only a label with the ACE prefix changes.
    bool isPlain = isValidAsciiName(adn) && pbStringFindCstr(adn, 0, "--", -1) == -1;
    if (!useStd3AsciiRules && isPlain && !pbStringEndsWithChar(adn, '.')) return pbStringRetain(adn);
    return convertLabels(adn, in___DnsIdnaLabelToUnicode, allowUnassigned, useStd3AsciiRules);
}

int inDnsIdnaDomainNameOk(PbString* maybeIdn) { return in___DnsIdnaDomainNameOk(maybeIdn, PB_TRUE, PB_FALSE); }

New<PbString> inDnsIdnaDomainNameToAscii(PbString* idn) {
    return in___DnsIdnaDomainNameToAscii(idn, PB_TRUE, PB_FALSE);
}

New<PbString> inDnsIdnaDomainNameToUnicode(PbString* adn) {
    return in___DnsIdnaDomainNameToUnicode(adn, PB_TRUE, PB_FALSE);
}

int inDnsIdnaDomainNameEquals(PbString* idnA, PbString* idnB) {
    PB_CHECK( idnA );
    PB_CHECK( idnB );
    return equalsIgnoringAsciiCase(Ref(inDnsIdnaDomainNameToAscii(idnA)), Ref(inDnsIdnaDomainNameToAscii(idnB)));
}
