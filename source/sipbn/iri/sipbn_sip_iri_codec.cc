// SIP IRIs to text and back.
#include <map>
#include "iri/iri_gens.h"
#include "iri/iri_pct.h"
#include "pb/base/value/pb_vector.h"
#include "sipbn/iri/sipbn_iri_text.h"
#include "sipbn/iri/sipbn_sip_iri_record.h"
#include "sipbn/iri/sipbn_trunk_group_parameters.h"
#include "sipsn/sipsn.h"

using namespace sipbn;

// What stands in a user or a password without an escape. RFC 3261 allows a password fewer characters, all among these.
static int isUserChar(uint32_t ch) {
    return sipsn___CharIsUnreserved(ch) || sipsn___CharIsUserUnreserved(ch) || iri___CharIsUcschar(ch);
}

// Writing

static void appendUserInfo(Ref<PbString>* text, SipbnSipIri* iri, SipbnTrunkGroupParameters* optionalTrunkGroup) {
    pbStringAppend(text, Ref(iri___PctEncodeWithClassifier(iri->user, isUserChar)));
    // The trunk group is part of the user. Behind the password, a reader would take it for more of that.
    if (optionalTrunkGroup)
        pbStringAppend(text, Ref(sipbn___TrunkGroupParametersEncodeForSipIriUser(optionalTrunkGroup)));
    if (iri->password) appendParameter(text, ":", Ref(iri___PctEncodeWithClassifier(iri->password, isUserChar)));
    append(text, "@");
}

static void appendHostAndPort(Ref<PbString>* text, SipbnSipIri* iri) {
    Ref<PbString> host = sipsn___HostEncode(iri->host);
    PB_CHECK_AS("iriGensValidatePart( IRI_GENS_PART_HOST, pbs )", iriGensValidatePart(IRI_GENS_PART_HOST, host));
    pbStringAppend(text, host);
    if (iri->port != -1) pbStringAppendFormatCstr(text, ":%i", -1, iri->port);
}

static void appendParameters(Ref<PbString>* text, SipbnSipIri* iri) {
    appendParameter(text, ";transport=", transports, iri->transport);
    appendParameter(text, ";user=", users, iri->userParameter);
    appendParameter(text, ";cpc=", cpcs, iri->cpc);
    appendParameter(text, ";opaque=", opaques, iri->opaque);
    appendParameter(text, ";method=", methods, iri->method);
    if (sipsnTtlOk(iri->ttl)) appendParameter(text, ";ttl=", Ref(sipsn___TtlEncode(iri->ttl)));
    if (iri->maddr) appendParameter(text, ";maddr=", Ref(sipsn___HostEncode(iri->maddr)));
    if (iri->lr) append(text, ";lr");
    if (iri->bnc) append(text, ";bnc");
    if (iri->sg) append(text, ";sg");
    appendParameter(text, ";", iri->otherParameters);
}

static void appendHeaders(Ref<PbString>* text, SipbnSipIri* iri) {
    std::string_view separator = "?";
    for (SipsnMessageHeader* header : pb::elements<SipsnMessageHeader>(pbDictValuesVector(iri->headers))) {
        Ref<PbString> name = iriPctEncode(Ref(sipsnMessageHeaderName(header)));
        for (int64_t i = 0; i < sipsnMessageHeaderLinesLength(header); ++i) {
            appendParameter(text, separator, name);
            appendParameter(text, "=", Ref(iriPctEncode(Ref(sipsnMessageHeaderLineAt(header, i)))));
            separator = "&";
        }
    }
}

static New<PbString> encode(SipbnSipIri* iri, SipbnTrunkGroupParameters* optionalTrunkGroup) {
    Ref<PbString> text = pb::string(schemes.token(iri->scheme));
    append(&text, ":");
    if (iri->user) appendUserInfo(&text, iri, optionalTrunkGroup);
    appendHostAndPort(&text, iri);
    appendParameters(&text, iri);
    appendHeaders(&text, iri);
    return text;
}

New<PbString> sipbnSipIriEncode(SipbnSipIri* iri) {
    PB_CHECK( iri );
    return encode(iri, nullptr);
}

New<PbString> sipbnSipIriEncodeWithTrunkGroupParameters(SipbnSipIri* iri,
                                                        SipbnTrunkGroupParameters* trunkGroupParameters) {
    PB_CHECK( iri );
    PB_CHECK( trunkGroupParameters );
    return encode(iri, trunkGroupParameters);
}

// Reading

struct UserInfo {
    Chars user;  // as written, like the password
    Chars password;
};

// Without an "@" behind it, what looks like "user:password" is host and port, and the cursor stays.
static UserInfo takeUserInfo(Cursor& cursor) {
    Cursor ahead = cursor;
    UserInfo info;
    info.user = ahead.takeEscapedWhile(isUserChar);
    if (info.user.empty()) return {};
    if (ahead.accept(':')) info.password = ahead.takeEscapedWhile(isUserChar);
    if (!ahead.accept('@')) return {};
    cursor = ahead;
    return info;
}

// False for a user that is not UTF-8. Without it, the IRI would name somebody else.
static bool setUserInfo(const UserInfo& info, SipbnSipIri& iri) {
    if (!info.password.empty()) iri.password = unescapeNonEmpty(info.password);
    if (info.user.empty()) return true;
    iri.user = unescapeNonEmpty(info.user);
    return iri.user != nullptr;
}

static bool readHost(Cursor& cursor, Ref<PbString>& field) {
    Chars text = cursor.takeScanned(sipsn___SkipHost);
    if (text.empty()) return false;
    Ref<PbString> host = sipsn___HostTryDecode(text.data(), std::ssize(text));
    if (!host) return false;
    field = std::move(host);
    return true;
}

static bool readPort(Cursor& cursor, SipbnSipIri& iri) {
    Chars digits = cursor.takeScanned(iri___SkipPort);
    if (digits.empty()) return false;
    iri.port = sipsn___PortTryDecode(digits.data(), std::ssize(digits));
    return sipsnPortOk(iri.port);
}

// A token that the vocabulary doesn't have is read and dropped.
static bool setToken(Chars token, const Vocabulary& vocabulary, int64_t& field) {
    if (token.empty()) return false;
    int64_t value = vocabulary.fromToken(token);
    if (value != -1) field = value;
    return true;
}

static bool readTtl(Cursor& cursor, SipbnSipIri& iri) {
    Chars digits = cursor.takeScanned(sipsn___SkipTtl);
    if (digits.empty()) return false;
    iri.ttl = sipsn___TtlTryDecode(digits.data(), std::ssize(digits));
    return true;
}

// A flag is set only when its parameter ends here: "lrx" and "lr=yes" are other parameters.
static bool setFlag(const Cursor& cursor, bool& field) {
    if (!cursor.isAtEnd() && !cursor.isAt(';') && !cursor.isAt('?')) return false;
    field = true;
    return true;
}

// False, with the cursor anywhere, for an unknown name and for a value that doesn't have the syntax of its name.
static bool readKnownParameter(Cursor& cursor, SipbnSipIri& iri) {
    if (cursor.acceptWord("transport="))
        return setToken(cursor.takeScanned(sipsn___SkipTransport), transports, iri.transport);
    if (cursor.acceptWord("user=")) return setToken(cursor.takeScanned(sipsn___SkipToken), users, iri.userParameter);
    if (cursor.acceptWord("cpc=")) return setToken(cursor.takeScanned(sipsn___SkipToken), cpcs, iri.cpc);
    if (cursor.acceptWord("opaque=")) return setToken(cursor.takeScanned(sipsn___SkipPvalue), opaques, iri.opaque);
    if (cursor.acceptWord("method=")) return setToken(cursor.takeScanned(sipsn___SkipMethod), methods, iri.method);
    if (cursor.acceptWord("ttl=")) return readTtl(cursor, iri);
    if (cursor.acceptWord("maddr=")) return readHost(cursor, iri.maddr);
    if (cursor.acceptWord("lr=on") || cursor.acceptWord("lr")) return setFlag(cursor, iri.lr);
    if (cursor.acceptWord("bnc")) return setFlag(cursor, iri.bnc);
    if (cursor.acceptWord("sg")) return setFlag(cursor, iri.sg);
    return false;
}

static bool readParameter(Cursor& cursor, SipbnSipIri& iri) {
    Cursor start = cursor;
    if (readKnownParameter(cursor, iri)) return true;
    cursor = start;
    return readOtherParameter(cursor, iri.otherParameters);
}

// The headers are gathered here, not in the IRI's dictionary, which would move its entries for each new name and share
// a header while a line is added. An IRI can have thousands.
using HeadersByName = std::map<Ref<PbString>, Ref<SipsnMessageHeader>>;

// Name and line are tested after their escapes are undone, so that "%0D%0A" can't begin another header.
static void addHeaderLine(HeadersByName& headers, Chars escapedName, Chars escapedLine) {
    Ref<PbString> name = unescape(escapedName);
    Ref<PbString> line = unescape(escapedLine);
    if (!name || !sipsnMessageHeaderNameOk(name)) return;
    if (!line || !sipsnMessageHeaderLineOk(line)) return;

    Ref<SipsnMessageHeader>& header = headers[sipsnMessageHeaderNameNormalize(name)];
    if (!header) header = sipsnMessageHeaderCreate(name);
    sipsnMessageHeaderAppendLine(&header, line);
}

static bool isHeaderChar(uint32_t ch) {
    return sipsn___CharIsUnreserved(ch) || sipsn___CharIsHnvUnreserved(ch) || ch == '%';
}

static bool readHeaders(Cursor& cursor, SipbnSipIri& iri) {
    HeadersByName headers;
    while (!cursor.isAtEnd()) {
        Chars name = cursor.takeWhile(isHeaderChar);
        if (name.empty()) return false;
        Chars line;
        if (cursor.accept('=')) line = cursor.takeWhile(isHeaderChar);
        if (!cursor.isAtEnd() && !cursor.accept('&')) return false;
        addHeaderLine(headers, name, line);
    }
    for (const auto& [name, header] : headers) pbDictSetStringKey(&iri.headers, name, sipsnMessageHeaderObj(header));
    return true;
}

// Everything but the user and password, which are only taken.
static bool readIri(Cursor& cursor, SipbnSipIri& iri, UserInfo& userInfo) {
    if (cursor.acceptWord("sips:")) iri.scheme = SIPBN_SCHEME_SIPS;
    else if (!cursor.acceptWord("sip:")) return false;

    userInfo = takeUserInfo(cursor);
    if (!readHost(cursor, iri.host)) return false;
    if (cursor.accept(':') && !readPort(cursor, iri)) return false;
    while (cursor.accept(';'))
        if (!readParameter(cursor, iri)) return false;
    if (cursor.accept('?')) return readHeaders(cursor, iri);
    return cursor.isAtEnd();
}

// What decodes may be used as an IRI elsewhere, too. So it has no "%" without its two digits, wherever that stands.
static New<SipbnSipIri> tryDecode(PbString* pbs, UserInfo& userInfo) {
    PB_CHECK( pbs );
    if (!sipsnIriOk(pbs)) return nullptr;
    Cursor cursor(pb::chars(pbs));
    Ref<SipbnSipIri> iri = pb::make<SipbnSipIri>();
    return readIri(cursor, *iri, userInfo) ? iri : nullptr;
}

New<SipbnSipIri> sipbnSipIriTryDecode(PbString* pbs) {
    UserInfo userInfo;
    Ref<SipbnSipIri> iri = tryDecode(pbs, userInfo);
    return iri && setUserInfo(userInfo, *iri) ? iri : nullptr;
}

New<SipbnSipIri> sipbn___SipIriTryDecodeWithoutUser(PbString* pbs) {
    UserInfo ignored;
    return tryDecode(pbs, ignored);
}
