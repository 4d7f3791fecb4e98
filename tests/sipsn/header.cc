// The typed headers other than Via. The names in the comments are those of the torture cases of RFC 4475.
#include <gtest/gtest.h>
#include "sipsn/fixtures.h"

using namespace std::literals;
using Cases = std::initializer_list<std::pair<std::string, std::string>>;

// Keeps three states apart in one string: an absent parameter prints as "(null)", one without a
// value, as in ";tag", prints as an empty string, and any other prints its value with the quotes
// taken off. The look-up ignores case, so "tag" also finds "TAG".
static std::string param(Ref<SipsnGenericParams> params, const char* name) {
    return printed(sipsnGenericParamsParamValueNonNormalizedCstr(params, name, -1));
}

TEST(Address, Decodes) {
    // Folds a header into "name|IRI|tag". A header that was refused gives "(null)" without any
    // bar, which can't be mistaken for a good header that merely lacks a display name, such as
    // "(null)|sip:a@b|(null)".
    auto described = [](Ref<SipsnHeaderFrom> from) {
        if (!from) return "(null)"s;
        return printed(sipsnHeaderFromDisplayName(from)) + "|" + printed(sipsnHeaderFromIri(from)) + "|" +
               param(sipsnHeaderFromGenericParams(from), "tag");
    };
    // Each sample is put behind "From: ", so a line break in it either folds the line, when white
    // space follows, or starts a second header, which makes the decoder refuse both. Within angle
    // brackets ";tag=1?b=%3C" belongs to the IRI and gives no tag. Without them ";" starts the
    // parameters of the header, and a "?" is refused. An empty quoted name counts as none. A bare
    // name may hold commas and backslashes, but no quotes, and a fold in it shrinks to one space.
    for (const auto& [line, expected] :
         Cases{{"caller<sip:a@b>;tag=1", "caller|sip:a@b|1"},                        // lwsdisp
               {"Mr.\n\t X <sip:a@b>\n ; TAG = aB", "Mr. X|sip:a@b|aB"},             // wsinv
               {"\"\\\"<,\\\0\\\\ä\" <sip:%00@b>"s, "\"<,\0\\ä|sip:%00@b|(null)"s},  // intmeth, escnull
               {"\"\" <sip:a;tag=1?b=%3C>", "(null)|sip:a;tag=1?b=%3C|(null)"},      // cparam02, regescrt
               {"sip:a@b ;x;tag=\"a;b\"", "(null)|sip:a@b|a;b"},                     // cparam01
               {"isbn:2983792873;tag", "(null)|isbn:2983792873|"},                   // unksm2
               {"\"open <sip:a@b>", "(null)"},                                       // quotbal
               {"sip:a@b?Route=c", "(null)"},                                        // regbadct
               {"< sip:a@b >", "(null)"},                                            // badaspec
               {"Bell,\n  Alexander <sip:a@b>", "Bell, Alexander|sip:a@b|(null)"},   // baddn
               {"Müller & \\Söhne<sip:a@b>", "Müller & \\Söhne|sip:a@b|(null)"},
               {"sip:a@b;tag=\"<\"", "(null)|sip:a@b|<"},
               {"Al \"X\" <sip:a@b>", "(null)"},
               {"<sip:a@b>;;", "(null)"},              // badinv01
               {"<sip:a@b>\nf: <sip:c@d>", "(null)"},  // multi01
               {"<sip:a@b", "(null)"},
               {"\"\a\" <sip:a@b>", "(null)"},
               {"<sip:a@b>, <sip:c@d>", "(null)"},
               {"", "(null)"}})
        EXPECT_EQ(described(sipsnHeaderFromTryDecodeFromMessage(requestWith("From: " + line))), expected) << line;
}

TEST(Address, IsWrittenWithQuotesAndEscapes) {
    Ref<SipsnHeaderTo> plain = sipsnHeaderToCreate(text("sip:jörg@a.test;lr"));
    // Both references start out on the same header. The setters take the address of a reference
    // and may change what that one holds, so plain must still be without a display name at the end
    // of the test.
    Ref<SipsnHeaderTo> to = plain;
    sipsnHeaderToSetDisplayName(&to, text("Jörg \"J\""));
    // The parameters are changed through a reference of their own. The header gets to know of it
    // when they are set back below; without that step it would be written with no parameters.
    Ref<SipsnGenericParams> params = sipsnHeaderToGenericParams(to);
    sipsnGenericParamsSetParamValueCstr(&params, "tag", -1, text("old"), SIPSN_GENERIC_PARAM_TOKEN);
    sipsnGenericParamsSetParamValueCstr(&params, "h", -1, text("[::1]"), SIPSN_GENERIC_PARAM_HOST);
    sipsnGenericParamsSetParamValueCstr(&params, "TAG", -1, text("a\\"), SIPSN_GENERIC_PARAM_QUOTED_STRING);
    sipsnHeaderToSetGenericParams(&to, params);

    Ref<SipsnMessage> message = requestWith("");
    sipsnHeaderToEncodeToMessage(to, &message);
    EXPECT_EQ(linesOf(message, "To"), R"("Jörg \"J\"" <sip:j%C3%B6rg@a.test;lr>;TAG="a\\";h=[::1])");
    EXPECT_FALSE(sipsnHeaderToHasDisplayName(plain));

    // A bare name is taken literally, backslash included, and is always written in quotes with
    // that backslash doubled. The message still has the To line from above, so this also shows
    // that encoding replaces the old line and doesn't add another.
    sipsnHeaderToEncodeToMessage(Ref(sipsnHeaderToTryDecodeFromMessage(requestWith("To: Jörg \\ J <sip:a>"))),
                                 &message);
    EXPECT_EQ(linesOf(message, "To"), R"("Jörg \\ J" <sip:a>)") << "the quotes that a peer has left out";
}

// Each typed header must find its own lines, and write them under the same name.
template <class Header>
static void expectCopied(const std::string& line, New<Header> (*decode)(SipsnMessage*),
                         void (*encode)(Header*, Ref<SipsnMessage>*)) {
    Ref<Header> header = decode(requestWith(line));
    // A fatal failure leaves just this helper, so the test goes on with the remaining headers.
    ASSERT_TRUE(header) << line;
    Ref<SipsnMessage> copy = requestWith("");
    // A request without the line has to give null. A decoder that looked under a wrong name, or
    // made up an empty header, would be noticed here.
    EXPECT_TRUE(isNull(decode(copy))) << line;
    encode(header, &copy);
    // Whole messages are compared, so a sample must already have the form that the encoder writes:
    // angle brackets around the address, one space after the colon, no needless quotes. Otherwise
    // a correct header would fail.
    EXPECT_EQ(encoded(copy), encoded(requestWith(line)));
}

TEST(Header, EachHasItsName) {
    expectCopied("From: <sip:a>", sipsnHeaderFromTryDecodeFromMessage, sipsnHeaderFromEncodeToMessage);
    expectCopied("To: B <sip:a>", sipsnHeaderToTryDecodeFromMessage, sipsnHeaderToEncodeToMessage);
    expectCopied("P-Called-Party-ID: <sip:a>", sipsnHeaderPCalledPartyIdTryDecodeFromMessage,
                 sipsnHeaderPCalledPartyIdEncodeToMessage);
    expectCopied("Refer-To: <sip:a?b=c>", sipsnHeaderReferToTryDecodeFromMessage, sipsnHeaderReferToEncodeToMessage);
    expectCopied("Referred-By: <sip:a>", sipsnHeaderReferredByTryDecodeFromMessage,
                 sipsnHeaderReferredByEncodeToMessage);
    expectCopied("Remote-Party-ID: <sip:a>;screen=yes", sipsnHeaderRemotePartyIdTryDecodeFromMessage,
                 sipsnHeaderRemotePartyIdEncodeToMessage);
    expectCopied("CSeq: 1 ACK", sipsnHeaderCseqTryDecodeFromMessage, sipsnHeaderCseqEncodeToMessage);
    expectCopied("Priority: odd", sipsnHeaderPriorityTryDecodeFromMessage, sipsnHeaderPriorityEncodeToMessage);
    // The star stands in place of an address, so the typed header has to carry it by itself for
    // the line to come back.
    expectCopied("Contact: *", sipsnHeaderContactTryDecodeFromMessage, sipsnHeaderContactEncodeToMessage);
    expectCopied("P-Asserted-Identity: <tel:+1>", sipsnHeaderPAssertedIdentityTryDecodeFromMessage,
                 sipsnHeaderPAssertedIdentityEncodeToMessage);
    expectCopied("P-Preferred-Identity: <tel:+1>", sipsnHeaderPPreferredIdentityTryDecodeFromMessage,
                 sipsnHeaderPPreferredIdentityEncodeToMessage);
    expectCopied("History-Info: <sip:a>;index=1", sipsnHeaderHistoryInfoTryDecodeFromMessage,
                 sipsnHeaderHistoryInfoEncodeToMessage);
    expectCopied("Diversion: <sip:a>", sipsnHeaderDiversionTryDecodeFromMessage, sipsnHeaderDiversionEncodeToMessage);
    expectCopied("Reason: SIP", sipsnHeaderReasonTryDecodeFromMessage, sipsnHeaderReasonEncodeToMessage);
    expectCopied("User-to-User: 00", sipsnHeaderUserToUserTryDecodeFromMessage, sipsnHeaderUserToUserEncodeToMessage);
    expectCopied("Privacy: id;user", sipsnHeaderPrivacyTryDecodeFromMessage, sipsnHeaderPrivacyEncodeToMessage);
    expectCopied("Resource-Priority: Q735.0", sipsnHeaderResourcePriorityTryDecodeFromMessage,
                 sipsnHeaderResourcePriorityEncodeToMessage);
    // The value is in lower case here and in upper case for Resource-Priority above. Each must
    // come out as it was read, whatever the comparison of such words ignores.
    expectCopied("Accept-Resource-Priority: q735.0", sipsnHeaderAcceptResourcePriorityTryDecodeFromMessage,
                 sipsnHeaderAcceptResourcePriorityEncodeToMessage);
    expectCopied("Require: a", sipsnHeaderRequireTryDecodeFromMessage, sipsnHeaderRequireEncodeToMessage);
    expectCopied("Supported: a", sipsnHeaderSupportedTryDecodeFromMessage, sipsnHeaderSupportedEncodeToMessage);
    expectCopied("Unsupported: a", sipsnHeaderUnsupportedTryDecodeFromMessage, sipsnHeaderUnsupportedEncodeToMessage);
}

TEST(List, SplitsOutsideQuotesAndBracketsAndKeepsGoodEntries) {
    // The first line holds four entries: the comma in the quoted name follows an escaped quote and
    // doesn't split, nor does the one in <sip:2,3;lr>, while the gap in ",," counts as an entry of
    // its own. The line without a value adds none, and the last line adds one, which makes five.
    Ref<SipsnMessage> message = requestWith("Route: \"a\\\",b\" <sip:1>, <sip:2,3;lr> ,,bad\nRoute:\nRoute: <sip:4>");
    Ref<SipsnHeaderRoute> header = sipsnHeaderRouteTryDecodeFromMessage(message);
    std::string iris;
    for (int64_t i = 0; i < sipsnHeaderRouteRoutesLength(header); ++i) {
        // Entries are decoded one by one, so the empty one and "bad" give null at their own index
        // and leave their neighbours readable. A caller has to check each entry and can't take
        // null for the end of the list.
        Ref<SipsnRoute> route = sipsnHeaderRouteTryDecodeRouteAt(header, i);
        iris += route ? printed(sipsnRouteIri(route)) : "-";
        iris += " ";
    }
    EXPECT_EQ(iris, "sip:1 sip:2,3;lr - - sip:4 ");
}

TEST(List, WithoutEntriesRemovesTheHeader) {
    // Contact and Supported stand here in their short forms, m and k. Encoding must remove those
    // as well, or the message would keep a header that the typed one no longer has.
    Ref<SipsnMessage> message = requestWith("m: <sip:a>\nPrivacy: id\nUser-to-User: 00\nk: a");
    sipsnHeaderContactEncodeToMessage(Ref(sipsnHeaderContactCreate()), &message);
    sipsnHeaderPrivacyEncodeToMessage(Ref(sipsnHeaderPrivacyCreate()), &message);
    sipsnHeaderSupportedEncodeToMessage(Ref(sipsnHeaderSupportedCreate()), &message);
    // Null is allowed here and acts like a header without entries: the line goes away.
    sipsnHeaderUserToUserEncodeToMessage(nullptr, &message);
    EXPECT_EQ(encoded(message), encoded(requestWith("")));
}

TEST(HistoryInfo, NeedsAnIndex) {
    // The second entry has no index and the third ends in a dot with no number behind it, so
    // neither can be decoded. The first is good, and its index has to stay text: read as a number,
    // 1.10 would turn into 1.1.
    Ref<SipsnMessage> message = requestWith("History-Info: <sip:a>;index=1.10;rc=1, <sip:b>, <sip:c>;index=1.");
    Ref<SipsnHeaderHistoryInfo> header = sipsnHeaderHistoryInfoTryDecodeFromMessage(message);
    EXPECT_TRUE(isNull(sipsnHeaderHistoryInfoTryDecodeHistoryInfoAt(header, 1)));
    EXPECT_TRUE(isNull(sipsnHeaderHistoryInfoTryDecodeHistoryInfoAt(header, 2)));
    Ref<SipsnHistoryInfo> first = sipsnHeaderHistoryInfoTryDecodeHistoryInfoAt(header, 0);
    EXPECT_EQ(printed(sipsnHistoryInfoIndex(first)), "1.10");

    header = sipsnHeaderHistoryInfoCreate();
    sipsnHeaderHistoryInfoAppendHistoryInfo(&header, first);
    sipsnHeaderHistoryInfoAppendHistoryInfo(&header, Ref(sipsnHistoryInfoCreate(text("sip:d"), text("2"))));
    // The two new entries replace the three old ones, and each gets a line of its own, shown here
    // with a bar between them. The index is written behind the other parameters, so
    // ";index=1.10;rc=1" comes back as ";rc=1;index=1.10".
    sipsnHeaderHistoryInfoEncodeToMessage(header, &message);
    EXPECT_EQ(linesOf(message, "History-Info"), "<sip:a>;rc=1;index=1.10|<sip:d>;index=2");
}

TEST(Reason, ComesBack) {
    Ref<SipsnReason> reason = sipsnReasonCreate(text("Sip"));
    // Cause and text have setters of their own and are written ahead of the generic parameters,
    // the cause bare and the text in quotes with its inner quotes escaped.
    sipsnReasonSetCause(&reason, text("200"));
    sipsnReasonSetText(&reason, text("a, \"b\""));
    Ref<SipsnGenericParams> params = sipsnGenericParamsCreate();
    sipsnGenericParamsSetParamValueCstr(&params, "by", -1, text("sip:A@b"), SIPSN_GENERIC_PARAM_QUOTED_STRING);
    sipsnReasonSetGenericParams(&reason, params);
    Ref<SipsnHeaderReason> header = sipsnHeaderReasonCreate();
    sipsnHeaderReasonAppendReason(&header, reason);
    Ref<SipsnMessage> message = requestWith("");
    sipsnHeaderReasonEncodeToMessage(header, &message);
    std::string line = linesOf(message, "Reason");
    EXPECT_EQ(line, R"(Sip;cause=200;text="a, \"b\"";by="sip:A@b")");

    // The comma within the quoted text must not split the first entry, or the indexes below would
    // be off by one. A reason without a cause is good and reports null for it, whereas the cause
    // "-1" spoils its whole entry.
    header = sipsnHeaderReasonTryDecodeFromMessage(requestWith("Reason: " + line + ", Q.850, SIP;cause=-1"));
    EXPECT_TRUE(sipsnReasonEquals(Ref(sipsnHeaderReasonTryDecodeReasonAt(header, 0)), reason));
    EXPECT_TRUE(isNull(sipsnReasonCause(Ref(sipsnHeaderReasonTryDecodeReasonAt(header, 1)))));
    EXPECT_TRUE(isNull(sipsnHeaderReasonTryDecodeReasonAt(header, 2)));
}

TEST(UserToUser, ComesBack) {
    // The first value loses its quotes when it is read, and its parameter is found although the
    // name is capitalised. The second is refused because its encoding is in quotes.
    Ref<SipsnMessage> message = requestWith("User-to-User: \"0A\" ;Purpose=isdn-uui, 00;encoding=\"hex\"");
    Ref<SipsnHeaderUserToUser> header = sipsnHeaderUserToUserTryDecodeFromMessage(message);
    EXPECT_TRUE(isNull(sipsnHeaderUserToUserTryDecodeUuiValueAt(header, 1)));
    Ref<SipsnUuiValue> value = sipsnHeaderUserToUserTryDecodeUuiValueAt(header, 0);
    EXPECT_EQ(printed(sipsnUuiValueUuiData(value)), "0A");
    EXPECT_EQ(printed(sipsnUuiValuePurpose(value)), "isdn-uui");
    EXPECT_TRUE(isNull(sipsnUuiValueEncoding(value)));

    // Empty data has to be written as a pair of quotes, for without them nothing would stand
    // before the first semicolon.
    value = sipsnUuiValueCreate(text(""));
    sipsnUuiValueSetEncoding(&value, text("hex"));
    sipsnUuiValueSetContent(&value, text("c"));
    header = sipsnHeaderUserToUserCreate();
    sipsnHeaderUserToUserAppendUuiValue(&header, value);
    sipsnHeaderUserToUserEncodeToMessage(header, &message);
    EXPECT_EQ(linesOf(message, "User-to-User"), "\"\";encoding=hex;content=c");
}

TEST(Cseq, KeepsItsNumber) {
    // Leading zeros are dropped, so 0009 is written as 9, and a fold may separate the number from
    // the method. 2147483647, which is 2^31 - 1, is the largest number accepted. Changing the
    // method must leave the number alone.
    for (const auto& [line, expected] : Cases{{"0009\n INVITE", "9 ACK"}, {"2147483647 x", "2147483647 ACK"}}) {
        Ref<SipsnMessage> message = requestWith("cseq: " + line);
        Ref<SipsnHeaderCseq> cseq = sipsnHeaderCseqTryDecodeFromMessage(message);
        sipsnHeaderCseqSetMethod(&cseq, text("ACK"));
        sipsnHeaderCseqEncodeToMessage(cseq, &message);
        EXPECT_EQ(linesOf(message, "CSeq"), expected);
    }
    // scalar02, scalarlg, multi01
    for (const char* line : {"2147483648 A", "36893488147419103232 A", "1 A\nCSeq: 1 A", "1", "1A", "-1 A", "1 A B"})
        EXPECT_TRUE(isNull(sipsnHeaderCseqTryDecodeFromMessage(requestWith("CSeq: "s + line)))) << line;
}

TEST(Words, AreComparedWithoutCase) {
    Ref<SipsnMessage> message = requestWith("Require: 100rel , Timer\nRequire:\nPrivacy: ID ; user\nPriority: URGENT");
    EXPECT_TRUE(sipsnHeaderPrivacyHasPrivValue(Ref(sipsnHeaderPrivacyTryDecodeFromMessage(message)), text("id")));
    Ref<SipsnHeaderPriority> priority = sipsnHeaderPriorityTryDecodeFromMessage(message);
    EXPECT_TRUE(sipsnHeaderPriorityIsUrgent(priority));
    EXPECT_FALSE(sipsnHeaderPriorityIsNonUrgent(priority));

    Ref<SipsnHeaderRequire> require = sipsnHeaderRequireTryDecodeFromMessage(message);
    // The tag is there already as "Timer", so the list stays as it is and keeps that spelling.
    // Only "new" is appended. The empty Require line adds no tag, and each tag is written on a
    // line of its own.
    sipsnHeaderRequireSetOptionTag(&require, text("timer"));
    sipsnHeaderRequireSetOptionTag(&require, text("new"));
    sipsnHeaderRequireEncodeToMessage(require, &message);
    EXPECT_EQ(linesOf(message, "Require"), "100rel|Timer|new");
}

TEST(Words, OfPrivacyAreFoundInAnyDisorder) {
    // These words are read leniently: commas, spaces, stray semicolons, quotes, even "user=id" and
    // a second header line may surround an id that still has to be found. The option tags of the
    // next test get no such leniency.
    for (const char* lines : {"id;", "id, user", ";;ID ;;user", "\nPrivacy: id", "user id", "\"id\"", "user=id"}) {
        Ref<SipsnHeaderPrivacy> privacy = sipsnHeaderPrivacyTryDecodeFromMessage(requestWith("Privacy: "s + lines));
        ASSERT_TRUE(privacy) << lines;
        EXPECT_TRUE(sipsnHeaderPrivacyHasPrivValue(privacy, text("id"))) << lines;
    }
}

TEST(Words, OneMalformedWordSpoilsTheHeader) {
    for (const char* line : {"a b", "a,", "a,,b", "a;b", "\"a\""}) {
        Ref<SipsnMessage> message = requestWith("Require: "s + line);
        // Presence and decoding are asked separately, so a caller can tell a malformed header,
        // present but null, from one that isn't there.
        EXPECT_TRUE(sipsnHeaderRequirePresentInMessage(message));
        EXPECT_TRUE(isNull(sipsnHeaderRequireTryDecodeFromMessage(message))) << line;
    }
    // One bad word costs the good q735.0 as well, unlike a list of routes, where the good entries
    // stay readable.
    EXPECT_TRUE(isNull(sipsnHeaderResourcePriorityTryDecodeFromMessage(requestWith("Resource-Priority: q735.0, x"))));
    // A header without a value is well formed and has zero tags. It isn't null.
    EXPECT_EQ(sipsnHeaderRequireOptionTagsLength(Ref(sipsnHeaderRequireTryDecodeFromMessage(requestWith("Require:")))),
              0);
}

TEST(Words, ALongerListOfOptionTagsThanAnybodyNeedsIsMalformed) {
    // The list starts with 0 and the loop adds 1 to 63, which makes the 64 tags that are still
    // accepted. The tag "64" is the 65th, and then the whole header is refused, not just cut
    // short.
    std::string tags = "Require: 0";
    for (int i = 1; i < 64; ++i) tags += "," + std::to_string(i);
    Ref<SipsnHeaderRequire> require = sipsnHeaderRequireTryDecodeFromMessage(requestWith(tags));
    EXPECT_EQ(sipsnHeaderRequireOptionTagsLength(require), 64);
    EXPECT_TRUE(isNull(sipsnHeaderRequireTryDecodeFromMessage(requestWith(tags + ",64")))) << "each costs a look-up";
}
