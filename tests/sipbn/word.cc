/*
 * Checks the enumerations and flag sets against the words that stand for them in SIP messages.
 * Plain enumerations are driven by tables whose order gives the expected numbers, starting at 0,
 * and unknown words decode to -1. Privacy and resource priorities are bit sets, where unknown
 * words and bits are dropped instead.
 */
#include "sipbn/fixtures.h"

namespace {
// Bundles the conversions of one enumeration so that the same checks run on all of them. The
// position in words is the expected value, so the entries must keep the order of the constants.
struct Enumeration {
    std::string prefix;
    std::vector<std::pair<std::string, std::string>> words;  // name and token, by value
    // This pair converts full constant names such as SIPBN_SCHEME_SIP; the pair after it converts
    // the tokens used in messages, such as sip.
    int64_t (*fromString)(PbString*);
    New<PbString> (*toString)(int64_t);
    int64_t (*tryDecode)(PbString*);
    New<PbString> (*encode)(int64_t);
};

std::string upper(std::string text) {
    for (char& ch : text) ch = char(toupper(ch));
    return text;
}
}  // namespace

TEST(Words, HaveNamesAndTokensInAnyCase) {
    const Enumeration enumerations[] = {
        {"SIPBN_SCHEME_",
         {{"SIP", "sip"}, {"SIPS", "sips"}, {"TEL", "tel"}},
         sipbnSchemeFromString,
         sipbnSchemeToString,
         sipbnSchemeTryDecode,
         sipbnSchemeEncode},
        {"SIPBN_TRANSPORT_",
         {{"UDP", "udp"},
          {"TCP", "tcp"},
          {"TLS", "tls"},
          {"SCTP", "sctp"},
          {"TLS_SCTP", "tls-sctp"},
          {"WS", "ws"},
          {"WSS", "wss"}},
         sipbnTransportFromString,
         sipbnTransportToString,
         sipbnTransportTryDecode,
         sipbnTransportEncode},
        {"SIPBN_USER_",
         {{"PHONE", "phone"}, {"IP", "ip"}, {"GSMR", "gsmr"}},
         sipbnUserFromString,
         sipbnUserToString,
         sipbnUserTryDecode,
         sipbnUserEncode},
        {"SIPBN_CPC_",
         {{"OPERATOR", "operator"},
          {"ORDINARY", "ordinary"},
          {"PRIORITY", "priority"},
          {"DATA", "data"},
          {"TEST", "test"},
          {"PAYPHONE", "payphone"}},
         sipbnCpcFromString,
         sipbnCpcToString,
         sipbnCpcTryDecode,
         sipbnCpcEncode},
        {"SIPBN_OPAQUE_",
         {{"APP_VOICEMAIL", "app:voicemail"}},
         sipbnOpaqueFromString,
         sipbnOpaqueToString,
         sipbnOpaqueTryDecode,
         sipbnOpaqueEncode},
        {"SIPBN_UUI_CONTENT_",
         {{"ISDN", "isdn-uui"}, {"GSMR", "gsmr-uui"}},
         sipbnUuiContentFromString,
         sipbnUuiContentToString,
         sipbnUuiContentTryDecode,
         sipbnUuiContentEncode},
        {"SIPBN_UUI_ENCODING_",
         {{"HEX", "hex"}},
         sipbnUuiEncodingFromString,
         sipbnUuiEncodingToString,
         sipbnUuiEncodingTryDecode,
         sipbnUuiEncodingEncode},
        {"SIPBN_UUI_PURPOSE_",
         {{"ISDN", "isdn-uui"}},
         sipbnUuiPurposeFromString,
         sipbnUuiPurposeToString,
         sipbnUuiPurposeTryDecode,
         sipbnUuiPurposeEncode},
    };
    for (const Enumeration& enumeration : enumerations) {
        int64_t value = 0;
        for (const auto& [name, token] : enumeration.words) {
            SCOPED_TRACE(enumeration.prefix + name);
            EXPECT_EQ(printed(enumeration.toString(value)), enumeration.prefix + name);
            EXPECT_EQ(enumeration.fromString(text(enumeration.prefix + name)), value);
            // Names and tokens are separate vocabularies, so a token must not pass as a name.
            EXPECT_EQ(enumeration.fromString(text(token)), -1);
            EXPECT_EQ(printed(enumeration.encode(value)), token);
            // Tokens are read in any case but written in lower case.
            EXPECT_EQ(enumeration.tryDecode(text(upper(token))), value);
            // The whole text has to match: neither a trailing space nor a mere first letter is
            // enough.
            EXPECT_EQ(enumeration.tryDecode(text(token + " ")), -1);
            EXPECT_EQ(enumeration.tryDecode(text(token.substr(0, 1))), -1);
            ++value;
        }
        EXPECT_EQ(enumeration.tryDecode(text("")), -1);
    }
    // U+017F is the long s, whose upper case in Unicode is S. Full Unicode case mapping would
    // therefore take this text for ws.
    EXPECT_EQ(sipbnTransportTryDecode(text("w\u017F")), -1) << "only ASCII letters have another case";
    // The seven transports have the values 0 to 6, so 7 is the first one out of range.
    EXPECT_DEATH(Ref(sipbnTransportEncode(7)), "SIPBN_TRANSPORT_OK\\( transport \\)");
}

TEST(Words, MethodsAreComparedExactly) {
    int64_t value = 0;
    for (std::string method : {"ACK", "BYE", "CANCEL", "INFO", "INVITE", "MESSAGE", "NOTIFY", "OPTIONS", "PRACK",
                               "PUBLISH", "REFER", "REGISTER", "SUBSCRIBE", "UPDATE"}) {
        EXPECT_EQ(sipbnMethodTryDecode(text(method)), value);
        EXPECT_EQ(printed(sipbnMethodEncode(value)), method);
        EXPECT_EQ(printed(sipbnMethodToString(value)), "SIPBN_METHOD_" + method);
        ++value;
    }
    // Unlike the tokens above, methods are case-sensitive, so "Invite" is unknown.
    for (const char* other : {"Invite", "INVIT", "INVITE ", "", "SIPBN_METHOD_BYE"})
        EXPECT_EQ(sipbnMethodTryDecode(text(other)), -1) << other;
    EXPECT_TRUE(Ref(sipbnMethodEncode(SIPBN_METHOD_BYE)) == Ref(sipbnMethodEncode(SIPBN_METHOD_BYE))) << "one object";

    EXPECT_EQ(sipbnMethodTryDecodeFromRequest(request("", "REGISTER")), SIPBN_METHOD_REGISTER);
    // The status line of a response names no method, so it comes from CSeq. Without its sequence
    // number that header is malformed, which gives -1 in the next check.
    EXPECT_EQ(sipbnMethodTryDecodeFromResponse(message("SIP/2.0 200 OK\nCSeq: 1 INVITE\n")), SIPBN_METHOD_INVITE);
    EXPECT_EQ(sipbnMethodTryDecodeFromResponse(message("SIP/2.0 200 OK\nCSeq: INVITE\n")), -1);
    // Passing a request breaks a precondition and aborts; -1 is kept for responses whose method
    // can't be determined.
    EXPECT_DEATH(sipbnMethodTryDecodeFromResponse(request()), "sipsnMessageIsResponse\\( response \\)");
}

TEST(Words, TransportsHaveTheirProperties) {
    // UDP alone is unreliable, and a secure transport has another default port than its plain
    // counterpart: 5061 against 5060, or 443 against 80 for WebSocket.
    constexpr struct {
        int64_t transport;
        bool isReliable, isSecure, isWebSocket;
        int port;
    } rows[] = {
        {SIPBN_TRANSPORT_UDP, false, false, false, 5060},    {SIPBN_TRANSPORT_TCP, true, false, false, 5060},
        {SIPBN_TRANSPORT_TLS, true, true, false, 5061},      {SIPBN_TRANSPORT_SCTP, true, false, false, 5060},
        {SIPBN_TRANSPORT_TLS_SCTP, true, true, false, 5061}, {SIPBN_TRANSPORT_WS, true, false, true, 80},
        {SIPBN_TRANSPORT_WSS, true, true, true, 443},
    };

    for (auto row : rows) {
        SCOPED_TRACE(row.transport);
        EXPECT_EQ(sipbnTransportIsReliable(row.transport), row.isReliable);
        EXPECT_EQ(sipbnTransportIsSecure(row.transport), row.isSecure);
        EXPECT_EQ(sipbnTransportIsInws(row.transport), row.isWebSocket);
        // The two predicates must be exact opposites, so a transport never belongs to both groups
        // or to neither.
        EXPECT_EQ(sipbnTransportIsIn(row.transport), !row.isWebSocket);
        EXPECT_EQ(sipbnTransportDefaultPort(row.transport), row.port);
    }
}

TEST(Privacy, NoneSurvivesOnlyAloneButHeadersShowAllFlags) {
    constexpr int64_t none = SIPBN_PRIVACY_RFC3323_NONE;
    EXPECT_EQ(sipbnPrivacyNormalize(none | SIPBN_PRIVACY_RFC3325_ID), SIPBN_PRIVACY_RFC3325_ID);
    // 0x80 lies above the seven known flags and is removed, so it doesn't count as company for
    // none, which therefore stays.
    EXPECT_EQ(sipbnPrivacyNormalize(none | 0x80), none);
    EXPECT_EQ(printed(sipbnPrivacyToString(none | SIPBN_PRIVACY_RFC3323_USER)), "SIPBN_PRIVACY_RFC3323_USER");

    Ref<SipsnMessage> invite = request("Privacy: history; other; ID\n");
    // The bits follow the order of the words written below, from user as 1 to history as 64. ID in
    // capitals gives 32, and the unknown word adds nothing.
    EXPECT_EQ(sipbnPrivacyDecodeFromMessage(invite), 32 + 64);
    // -1 sets every bit, but just the seven known ones are written. Neither encoding nor decoding
    // normalizes, so none appears beside the others and 0x7F comes back.
    sipbnPrivacyEncodeToMessage(-1, &invite);
    EXPECT_EQ(headersOf(invite), "Privacy: user;header;session;none;critical;id;history\n");
    EXPECT_EQ(sipbnPrivacyDecodeFromMessage(invite), 0x7F);
    // An empty set removes the header, and a message without the header decodes to 0 again.
    sipbnPrivacyEncodeToMessage(0, &invite);
    EXPECT_EQ(headersOf(invite), "");
    EXPECT_EQ(sipbnPrivacyDecodeFromMessage(invite), 0);
}

TEST(Priority, GoesIntoAMessageAndBack) {
    int64_t priority = 0;
    for (std::string word : {"non-urgent", "normal", "urgent", "emergency"}) {
        Ref<SipsnMessage> invite = request();
        sipbnPriorityEncodeToMessage(priority, &invite);
        EXPECT_EQ(headersOf(invite), "Priority: " + word + "\n");
        EXPECT_EQ(sipbnPriorityTryDecodeFromMessage(invite), priority);
        ++priority;
    }
    // An unknown word and a missing header both give -1, so a caller can't tell them apart by the
    // result.
    EXPECT_EQ(sipbnPriorityTryDecodeFromMessage(request("Priority: psap-callback\n")), -1);
    EXPECT_EQ(sipbnPriorityTryDecodeFromMessage(request()), -1);
}

TEST(Priority, OfResourcesKnowsOneNamespaceInLowerCase) {
    // Q735.1 is skipped for its capital letter and dsn.flash for its namespace, which leaves
    // q735.3 alone in the first header.
    Ref<SipsnMessage> invite =
        request("Resource-Priority: q735.3, Q735.1, dsn.flash\nAccept-Resource-Priority: q735.4, q735.0\n");
    Ref<SipsnHeaderResourcePriority> wanted = sipsnHeaderResourcePriorityTryDecodeFromMessage(invite);
    EXPECT_EQ(sipbnResourcePriorityDecodeFromHeaderResourcePriority(wanted), SIPBN_RESOURCE_PRIORITY_Q735_3);
    Ref<SipsnHeaderAcceptResourcePriority> accepted = sipsnHeaderAcceptResourcePriorityTryDecodeFromMessage(invite);
    // Bit n stands for q735.n, so q735.4 and q735.0 give 16 and 1, whatever their order in the
    // header.
    EXPECT_EQ(sipbnResourcePriorityDecodeFromHeaderAcceptResourcePriority(accepted), 1 + 16);

    // 0x21 is bit 0 plus bit 5. No priority belongs to bit 5, so it is dropped and q735.0 remains;
    // 0x22 below likewise leaves bit 1.
    EXPECT_EQ(
        written(sipbnResourcePriorityEncodeToHeaderResourcePriority(0x21), sipsnHeaderResourcePriorityEncodeToMessage),
        "Resource-Priority: q735.0\n");
    EXPECT_EQ(written(sipbnResourcePriorityEncodeToHeaderAcceptResourcePriority(4),
                      sipsnHeaderAcceptResourcePriorityEncodeToMessage),
              "Accept-Resource-Priority: q735.2\n");
    EXPECT_EQ(printed(sipbnResourcePriorityToString(0x22)), "SIPBN_RESOURCE_PRIORITY_Q735_1");
}
