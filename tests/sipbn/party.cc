/*
 * Tests how the parties to a SIP call are described: addresses, reasons for ending or refusing a
 * call, and redirect histories. Values are built by setters, from stores or from SIP text, and are
 * then compared as printed text, so a failed check shows readable SIP. Setters take the address of
 * a Ref and leave other Refs to the old value unchanged, which several tests rely on. Input from
 * stores and messages is expected to lose its bad parts or give null, while bad arguments to
 * setters and constructors must abort.
 */
#include "sipbn/fixtures.h"

// Addresses

TEST(Address, IsPrintedOrderedAndStored) {
    Ref<SipbnAddress> plain = address("sip:a@h");
    Ref<SipbnAddress> named = address("sip:a@h", "A \"B\"");
    // Both Refs share one address until the setter below changes hidden. If named changed too, the
    // last comparison would see equal values and fail.
    Ref<SipbnAddress> hidden = named;
    // A nonzero value other than PB_TRUE must still count as true, and the address restored from
    // the store further down must equal this one.
    sipbnAddressSetAnonymous(&hidden, 7);
    EXPECT_EQ(printed(plain), "<sip:a@h>");
    EXPECT_EQ(printed(hidden), "\"A \\\"B\\\"\" <sip:a@h> (anonymous)");
    // An address without a display name sorts before the same IRI with one, and a mark of
    // anonymity decides between addresses that are otherwise equal.
    EXPECT_LT(sipbnAddressCompare(plain, named), 0);
    EXPECT_LT(sipbnAddressCompare(named, hidden), 0);

    // A missing display name and an unset mark leave no entries, so the store holds nothing but
    // the IRI.
    EXPECT_EQ(shown(Ref(sipbnAddressStore(plain))), shown(store("iri \"sip:a@h\"")));
    EXPECT_TRUE(sipbnAddressEquals(Ref(sipbnAddressTryRestore(Ref(sipbnAddressStore(hidden)))), hidden));
    // A bad IRI makes the whole address unusable, so restoring gives null. The same word passed to
    // the constructor aborts at the end of this test.
    EXPECT_TRUE(isNull(sipbnAddressTryRestore(store("iri nothing"))));
    Ref<PbStore> stored = sipbnAddressStore(plain);
    // A line break in a display name could end the header line it is written to. Restoring drops
    // such a name and keeps the IRI.
    pb::put(&stored, "displayName", text("a\r\nb"));
    EXPECT_EQ(printed(sipbnAddressTryRestore(stored)), "<sip:a@h>");
    EXPECT_DEATH(address("nothing"), "sipsnIriOk\\( iri \\)");
}

// Header is deduced from the three function pointers. The last parameter is auto so that it takes
// plain functions as well as lambdas that fill in a further argument.
template <class Header>
static void expectRoundTrip(const std::string& name, New<Header> (*encode)(SipbnAddress*),
                            void (*toMessage)(Header*, Ref<SipsnMessage>*), New<Header> (*fromMessage)(SipsnMessage*),
                            auto decode) {
    Ref<SipbnAddress> alice = address("sip:alice@atlanta.example", "Alice L.");
    // The mark is set so that encoding has something to leave out: the expected header line is the
    // bare party.
    sipbnAddressSetAnonymous(&alice, PB_TRUE);
    std::string party = "\"Alice L.\" <sip:alice@atlanta.example>";
    EXPECT_EQ(written(encode(alice), toMessage), name + ": " + party + "\n");
    // Decoding starts from text composed here and not from the encoder's output, so a mistake made
    // in both directions can't cancel itself out.
    EXPECT_EQ(printed(decode(Ref(fromMessage(request(name + ": " + party + "\n"))))), party) << name;
}

TEST(Address, CrossesEachHeaderWithoutItsMark) {
    expectRoundTrip("From", sipbnAddressEncodeToHeaderFrom, sipsnHeaderFromEncodeToMessage,
                    sipsnHeaderFromTryDecodeFromMessage, sipbnAddressDecodeFromHeaderFrom);
    expectRoundTrip("To", sipbnAddressEncodeToHeaderTo, sipsnHeaderToEncodeToMessage, sipsnHeaderToTryDecodeFromMessage,
                    sipbnAddressDecodeFromHeaderTo);
    expectRoundTrip("P-Called-Party-ID", sipbnAddressEncodeToHeaderPCalledPartyId,
                    sipsnHeaderPCalledPartyIdEncodeToMessage, sipsnHeaderPCalledPartyIdTryDecodeFromMessage,
                    sipbnAddressDecodeFromHeaderPCalledPartyId);
    expectRoundTrip("Refer-To", sipbnAddressEncodeToHeaderReferTo, sipsnHeaderReferToEncodeToMessage,
                    sipsnHeaderReferToTryDecodeFromMessage, sipbnAddressDecodeFromHeaderReferTo);
    expectRoundTrip("Referred-By", sipbnAddressEncodeToHeaderReferredBy, sipsnHeaderReferredByEncodeToMessage,
                    sipsnHeaderReferredByTryDecodeFromMessage, sipbnAddressDecodeFromHeaderReferredBy);
    expectRoundTrip("Remote-Party-ID", sipbnAddressEncodeToHeaderRemotePartyId, sipsnHeaderRemotePartyIdEncodeToMessage,
                    sipsnHeaderRemotePartyIdTryDecodeFromMessage, sipbnAddressDecodeFromHeaderRemotePartyId);
    expectRoundTrip("Contact", sipbnAddressEncodeToHeaderContact, sipsnHeaderContactEncodeToMessage,
                    sipsnHeaderContactTryDecodeFromMessage, sipbnAddressTryDecodeFromHeaderContact);
    expectRoundTrip("P-Asserted-Identity", sipbnAddressEncodeToHeaderPAssertedIdentity,
                    sipsnHeaderPAssertedIdentityEncodeToMessage, sipsnHeaderPAssertedIdentityTryDecodeFromMessage,
                    [](SipsnHeaderPAssertedIdentity* header) {
                        // This decoder also wants a preference, for headers with several
                        // identities. With a single identity the preference can't change the
                        // result, because a lone one is taken whatever its kind.
                        return sipbnAddressTryDecodeFromHeaderPAssertedIdentity(header, 0);
                    });
    expectRoundTrip("P-Preferred-Identity", sipbnAddressEncodeToHeaderPPreferredIdentity,
                    sipsnHeaderPPreferredIdentityEncodeToMessage, sipsnHeaderPPreferredIdentityTryDecodeFromMessage,
                    [](SipsnHeaderPPreferredIdentity* header) {
                        return sipbnAddressTryDecodeFromHeaderPPreferredIdentity(header, 0);
                    });
    // A request IRI has no display name, so the address decoded from it prints as the IRI alone.
    EXPECT_EQ(printed(sipbnAddressDecodeFromRequestIri(request())), "<sip:bob@biloxi.example>");
}

// The first valid identity of the preferred scheme wins. Without one, the first valid identity of
// another scheme is taken: two tel entries under a SIP preference give <tel:+1>. Schemes match in
// either case, sips counts as SIP, broken entries are skipped, and null is left only when no entry
// is valid.
TEST(Address, OfSeveralIdentitiesTheFirstOfThePreferredKindWins) {
    const std::tuple<std::string, int64_t, const char*> cases[] = {
        {"<tel:+1>, <SIP:a@h>", SIPBN_ADDRESS_PREFERENCE_SIP, "<SIP:a@h>"},
        {"<sip:a@h>, <tel:+1>, <tel:+2>", SIPBN_ADDRESS_PREFERENCE_TEL, "<tel:+1>"},
        {"<tel:+1>, <sip:a@h>", SIPBN_ADDRESS_PREFERENCE_NONE, "<tel:+1>"},
        {"<tel:+1>, <tel:+2>", SIPBN_ADDRESS_PREFERENCE_SIP, "<tel:+1>"},
        {"<sips:a@h>, <sip:b@h>", SIPBN_ADDRESS_PREFERENCE_SIP, "<sips:a@h>"},
        {"<broken>, <tel:+2>", SIPBN_ADDRESS_PREFERENCE_SIP, "<tel:+2>"},
        {"<broken>", SIPBN_ADDRESS_PREFERENCE_NONE, "(null)"},
    };
    for (const auto& [identities, preference, expected] : cases) {
        Ref<SipsnHeaderPAssertedIdentity> header =
            sipsnHeaderPAssertedIdentityTryDecodeFromMessage(request("P-Asserted-Identity: " + identities + "\n"));
        EXPECT_EQ(printed(sipbnAddressTryDecodeFromHeaderPAssertedIdentity(header, preference)), expected)
            << identities;
    }
}

// Reasons

// "486 Busy Here; 17 (null)", with "elsewhere" and the addresses behind it if there are any.
static std::string described(Ref<SipbnReason> reason) {
    // A missing number prints as -1 and a missing text as "(null)", so the tests can tell an
    // absent text from one derived from its number.
    std::string result = std::to_string(sipbnReasonStatusCode(reason)) + ' ' + printed(sipbnReasonReasonPhrase(reason));
    result +=
        "; " + std::to_string(sipbnReasonQ850CauseValue(reason)) + ' ' + printed(sipbnReasonQ850CauseText(reason));
    if (sipbnReasonCompletedElsewhere(reason)) result += "; elsewhere";
    // This doesn't depend on the line before: an address without the flag would show as " at"
    // directly after the cause text.
    if (sipbnReasonHasSelectedAddress(reason)) result += " at " + printed(sipbnReasonSelectedAddress(reason));
    if (sipbnReasonHasRedirectionAddress(reason)) result += "; to " + printed(sipbnReasonRedirectionAddress(reason));
    return result;
}

// Each text is in one of three states: derived from its number, set by the caller, or deleted.
// Only a derived text changes along with the number.
TEST(Reason, TextsFollowTheirNumbersUntilTheyAreSetOrDeleted) {
    Ref<SipbnReason> reason = sipbnReasonCreateWithStatusCode(486);
    sipbnReasonSetQ850CauseValue(&reason, 17);
    EXPECT_EQ(described(reason), "486 Busy Here; 17 User busy");
    // Derived texts have nothing to follow once the numbers are gone, so both disappear with them.
    sipbnReasonDelStatusCode(&reason);
    sipbnReasonDelQ850CauseValue(&reason);
    EXPECT_EQ(described(reason), "-1 (null); -1 (null)");

    // One text is set and the other deleted before there are any numbers. The numbers that come
    // next must neither replace the phrase nor bring back the cause text.
    sipbnReasonSetReasonPhraseWcstr(&reason, L"Gone fishing", -1);
    sipbnReasonDelQ850CauseText(&reason);
    sipbnReasonSetStatusCode(&reason, 480);
    sipbnReasonSetQ850CauseValue(&reason, 17);
    EXPECT_EQ(described(reason), "480 Gone fishing; 17 (null)");
    EXPECT_FALSE(sipbnReasonQ850CauseTextDefault(reason));

    // Going back to the default derives the texts from the numbers already present, 480 and 17,
    // without setting those again.
    sipbnReasonSetReasonPhraseDefault(&reason);
    sipbnReasonSetQ850CauseTextDefault(&reason);
    EXPECT_EQ(described(reason), "480 Temporarily Unavailable; 17 User busy");
    EXPECT_FALSE(sipbnReasonEquals(reason, Ref(sipbnReasonCreateFrom(reason))));
    // The setter aborts on 128, whereas a store or a Reason header with the same number merely
    // loses it, as later tests show.
    EXPECT_DEATH(sipbnReasonSetQ850CauseValue(&reason, 128), "ISDN_Q850_CAUSE_VALUE_OK\\( causeValue \\)");
}

// Final excludes provisional codes such as 180, success takes 202 as well as 200, and error
// includes redirections, so 302 is kept but 200 becomes 603.
TEST(Reason, GetsAFallbackUnlessItsCodeIsOfTheClass) {
    const std::tuple<void (*)(Ref<SipbnReason>*, int64_t), int, int, const char*> cases[] = {
        {sipbnReasonEnsureFinal, 180, 500, "Server Internal Error"},
        {sipbnReasonEnsureFinal, 200, 500, "own"},
        {sipbnReasonEnsureSuccess, 404, 200, "OK"},
        {sipbnReasonEnsureSuccess, 202, 200, "own"},
        {sipbnReasonEnsureError, 200, 603, "Decline"},
        {sipbnReasonEnsureError, 302, 603, "own"},
    };
    // The phrase reveals what happened: "own" means that the reason was left alone, while a
    // standard phrase means that the fallback replaced code and text together.
    for (auto [ensure, code, fallback, phrase] : cases) {
        Ref<SipbnReason> reason = sipbnReasonCreateWithStatusCodeAndReasonPhraseCstr(code, "own", -1);
        ensure(&reason, fallback);
        EXPECT_EQ(printed(sipbnReasonReasonPhrase(reason)), phrase) << code;
        // Having no status code at all counts as being outside the class, so the fallback applies
        // here as well.
        reason = sipbnReasonCreate();
        ensure(&reason, fallback);
        EXPECT_EQ(sipbnReasonStatusCode(reason), fallback);
    }
}

TEST(Reason, IsStoredWithTheStateOfItsTexts) {
    // These stores must come back unchanged. A derived text leaves no entry, a set one is stored
    // itself, and a deleted one leaves its Default entry as false; without that entry, restoring
    // would derive the text again. The cause value 0 is a real value and must not be taken for a
    // missing one.
    for (const char* stored :
         {"", "statusCode 404;q850CauseValue 0", "statusCode 404;reasonPhraseDefault false;q850CauseText x",
          "reasonPhrase x;q850CauseTextDefault false;completedElsewhere true;"
          "redirectionAddress {;iri \"sip:a\";};selectedAddress {;iri \"sip:b\";}"})
        EXPECT_EQ(shown(Ref(sipbnReasonStore(Ref(sipbnReasonRestore(store(stored)))))), shown(store(stored)));
    EXPECT_EQ(described(sipbnReasonRestore(store("statusCode 404"))), "404 Not Found; -1 (null)");
    // Each entry is checked by itself: 1000 and 128 are out of range and x is no IRI, so all three
    // are dropped and an empty reason remains instead of null.
    EXPECT_EQ(described(sipbnReasonRestore(store("statusCode 1000;q850CauseValue 128;selectedAddress {;iri x;}"))),
              "-1 (null); -1 (null)");

    // A phrase was stored but is unusable because of its line break. It ends up missing, not
    // derived, so "Not Found" must not appear.
    Ref<PbStore> stored = store("statusCode 404");
    pb::put(&stored, "reasonPhrase", text("a\r\nb"));
    EXPECT_EQ(described(sipbnReasonRestore(stored)), "404 (null); -1 (null)");
}

TEST(Reason, IsReadFromRequests) {
    // Protocols match in any case, and the last valid cause of a protocol wins together with its
    // own text: 580 drops "first", and 99 is ignored. A missing text is not derived from the
    // number. In texts %20 is unescaped, but an escaped line break stays as it is. The longest
    // cause is 2 to the power of 64 plus 200, which would pass for 200 if it wrapped around.
    const std::pair<std::string, const char*> cases[] = {
        // RFC 3326, 2
        {"SIP ;cause=200 ;text=\"Call completed elsewhere\"", "200 Call completed elsewhere; -1 (null)"},
        {"Q.850 ;cause=16 ;text=\"Terminated\"", "-1 (null); 16 Terminated"},
        {"sip;cause=600, q.850;cause=17", "600 (null); 17 (null)"},
        {"SIP;cause=486;text=\"first\", SIP;cause=580, SIP;cause=99", "580 (null); -1 (null)"},
        {"SIP;cause=480;text=\"a%20b%0D%0A\"", "480 a b%0D%0A; -1 (null)"},
        {"Q.850;cause=128, Q.850;cause=16x, Q.850, X;cause=1, SIP;cause=18446744073709551816", "-1 (null); -1 (null)"},
    };
    for (const auto& [header, expected] : cases)
        EXPECT_EQ(described(sipbnReasonDecodeFromRequestMessage(request("Reason: " + header + "\n", "BYE"))), expected);
    // CANCEL is refused here because cause 200 has another meaning in it, which the functions for
    // CANCEL messages handle.
    EXPECT_DEATH(Ref(sipbnReasonDecodeFromRequestMessage(request("", "CANCEL"))), "!= SIPBN_METHOD_CANCEL");
}

TEST(Reason, ReplacesTheHeaderOfARequest) {
    Ref<SipsnMessage> bye = request("Reason: X;cause=1\n", "BYE");
    Ref<SipbnReason> reason = sipbnReasonCreateWithStatusCode(200);
    sipbnReasonSetQ850CauseValue(&reason, 17);
    // Encoding replaces the whole header, including the entry of the unknown protocol X. The
    // status code and the Q.850 cause each get a line of their own.
    sipbnReasonEncodeToRequestMessage(reason, &bye);
    EXPECT_EQ(headersOf(bye), "Reason: SIP;cause=200;text=\"OK\"\nReason: Q.850;cause=17;text=\"User busy\"\n");

    // With its phrase deleted the reason keeps its cause but writes no text parameter, and with
    // the Q.850 value gone that line is left out.
    sipbnReasonDelReasonPhrase(&reason);
    sipbnReasonDelQ850CauseValue(&reason);
    sipbnReasonEncodeToRequestMessage(reason, &bye);
    EXPECT_EQ(headersOf(bye), "Reason: SIP;cause=200\n");
    // An empty reason has nothing to write, so the header itself is removed.
    sipbnReasonEncodeToRequestMessage(Ref(sipbnReasonCreate()), &bye);
    EXPECT_EQ(headersOf(bye), "");
}

TEST(Reason, Cause200InACancelMeansCompletedElsewhere) {
    std::string header = "Reason: SIP;cause=200;text=\"Call completed elsewhere\";ms-acceptedby=\"sip:Carol@h\"\n";
    // Cause 200 sets the flag for completion elsewhere and not the status code, and ms-acceptedby
    // supplies the selected address.
    Ref<SipbnReason> reason = sipbnReasonDecodeFromCancelMessage(request(header, "CANCEL"));
    EXPECT_EQ(described(reason), "-1 (null); -1 (null); elsewhere at <sip:Carol@h>");
    Ref<SipsnMessage> cancel = request("", "CANCEL");
    sipbnReasonEncodeToCancelMessage(reason, &cancel);
    EXPECT_EQ(headersOf(cancel), header);

    // A plain status code of 200 is not written to a CANCEL, where it would be read back as
    // completed elsewhere. The header from the previous step is removed too.
    sipbnReasonEncodeToCancelMessage(Ref(sipbnReasonCreateWithStatusCode(200)), &cancel);
    EXPECT_EQ(headersOf(cancel), "");
    auto read = [](const std::string& lines) {
        return described(sipbnReasonDecodeFromCancelMessage(request(lines, "CANCEL")));
    };
    // As in other requests the last SIP cause wins, so 487 also clears the flag and the address
    // that came from the earlier entry.
    EXPECT_EQ(read(header + "Reason: SIP;cause=487\n"), "487 (null); -1 (null)");
    // A bad ms-acceptedby costs the address alone; the flag stays.
    EXPECT_EQ(read("Reason: SIP;cause=200;ms-acceptedby=nobody\n"), "-1 (null); -1 (null); elsewhere");
}

TEST(Reason, OfAResponseComesFromItsStatusLineAndFirstContact) {
    // The SIP cause 600 loses to the status line's 486, while the Q.850 cause is taken from the
    // header. A Contact counts for the 302 responses but not for 486, and a broken first Contact
    // is not made up for by the second.
    const std::pair<const char*, const char*> cases[] = {
        {"SIP/2.0 486 Later\nReason: SIP;cause=600, Q.850;cause=17\nContact: <sip:a>\n", "486 Later; 17 (null)"},
        {"SIP/2.0 302 Moved\nContact: A <sip:a>, <sip:b>\n", "302 Moved; -1 (null); to A <sip:a>"},
        {"SIP/2.0 302 Moved\nContact: <broken>, <sip:b>\n", "302 Moved; -1 (null)"},
    };
    for (auto [response, expected] : cases)
        EXPECT_EQ(described(sipbnReasonDecodeFromResponseMessage(message(response))), expected);
}

TEST(Reason, SetsTheStatusLineAndOnlyForARedirectionTheContact) {
    auto head = [](const char* storedReason, int64_t fallback) {
        // Starting with an old Contact lets the cases tell whether encoding replaces it, removes
        // it or leaves it alone.
        Ref<SipsnMessage> response = message("SIP/2.0 100 Trying\nContact: <sip:old>\n");
        sipbnReasonEncodeToResponseMessage(Ref(sipbnReasonRestore(store(storedReason))), &response, fallback);
        return headOf(response);
    };
    EXPECT_EQ(head("statusCode 302;reasonPhrase Away;redirectionAddress {;iri \"sip:new\";}", 500),
              "SIP/2.0 302 Away\nContact: <sip:new>\nReason: SIP;cause=302;text=\"Away\"\n");
    // Without a status code the fallback 301 brings its own phrase, and the stored one is ignored.
    // As a redirection without an address it loses the old Contact, and no Reason header is
    // written.
    EXPECT_EQ(head("reasonPhrase Unused", 301), "SIP/2.0 301 Moved Permanently\n");
    // The stored 404 takes precedence over the fallback. The status line gets a standard phrase
    // although the text is deleted, while the Reason header leaves it out. Since 404 is no
    // redirection, the new address is ignored and the old Contact stays.
    EXPECT_EQ(head("statusCode 404;reasonPhraseDefault false;redirectionAddress {;iri \"sip:new\";}", 302),
              "SIP/2.0 404 Not Found\nContact: <sip:old>\nReason: SIP;cause=404\n");
}

// Histories

static std::string parties(Ref<SipbnRedirectHistory> history) {
    // Null stands for a header that was rejected and prints differently from an empty history,
    // which gives an empty string.
    if (!history) return "(null)";
    std::string result;
    for (SipbnRedirectInfo* info : pb::elements<SipbnRedirectInfo>(sipbnRedirectHistoryInfosVector(history)))
        result += printed(sipbnRedirectInfoAddress(info));
    return result;
}

static Ref<SipbnRedirectHistory> fromHistoryInfo(const std::string& entries) {
    Ref<SipsnHeaderHistoryInfo> header =
        sipsnHeaderHistoryInfoTryDecodeFromMessage(request("History-Info: " + entries + "\n"));
    return sipbnRedirectHistoryTryDecodeFromHeaderHistoryInfo(header);
}

static Ref<SipbnRedirectHistory> fromDiversion(const std::string& entries) {
    Ref<SipsnHeaderDiversion> header =
        sipsnHeaderDiversionTryDecodeFromMessage(request("Diversion: " + entries + "\n"));
    return sipbnRedirectHistoryTryDecodeFromHeaderDiversion(header);
}

TEST(RedirectHistory, IsOrderedByTheNumbersOfItsIndices) {
    // Indices are compared part by part as numbers, so 1.2 precedes 1.10, 002 equals 2, and 1.1
    // precedes its extension 1.1.1. The long case sets 1000 nines against a one with 1000 zeros,
    // which is larger by one and fits no machine integer. A repeated index lets the later entry
    // replace the earlier, and a missing index rejects the whole header.
    const std::pair<std::string, const char*> cases[] = {
        {"<sip:c>;index=1.1.1, <sip:b>;index=1.1, A <sip:a>;index=1", "A <sip:a><sip:b><sip:c>"},
        {"<sip:d>;index=10, <sip:b>;index=1.10, <sip:c>;index=002, <sip:a>;index=1.2", "<sip:a><sip:b><sip:c><sip:d>"},
        {"<sip:b>;index=1" + std::string(1000, '0') + ", <sip:a>;index=" + std::string(1000, '9'), "<sip:a><sip:b>"},
        {"<sip:a>;index=1, <sip:b>;index=1", "<sip:b>"},
        {"<sip:a>;index=1, <sip:b>", "(null)"},
    };
    for (const auto& [entries, expected] : cases) EXPECT_EQ(parties(fromHistoryInfo(entries)), expected);
    // Diversion entries carry no index, so the history keeps them in header order.
    EXPECT_EQ(parties(fromDiversion("<sip:b>;reason=no-answer, <sip:a>;counter=1")), "<sip:b><sip:a>");
    EXPECT_EQ(parties(fromDiversion("<sip:b>, <broken>")), "(null)");
}

TEST(RedirectHistory, AnInfoWithoutAddressIsStoredButLeftOutOfHeaders) {
    Ref<SipbnRedirectHistory> history = fromDiversion("A <sip:a>, <sip:c>");
    Ref<SipbnRedirectInfo> busy = sipbnRedirectInfoCreate();
    sipbnRedirectInfoSetReason(&busy, Ref(sipbnReasonCreateWithStatusCode(486)));
    // The insertion moves <sip:c> from position 1 to 2, leaving the info that has only a reason in
    // the middle.
    sipbnRedirectHistoryInsertInfo(&history, 1, busy);
    // An index is the position plus one, counted over all infos. The omitted one therefore leaves
    // a gap, and <sip:c> gets 3, not 2.
    EXPECT_EQ(written(sipbnRedirectHistoryEncodeToHeaderHistoryInfo(history), sipsnHeaderHistoryInfoEncodeToMessage),
              "History-Info: A <sip:a>;index=1\nHistory-Info: <sip:c>;index=3\n");
    EXPECT_EQ(written(sipbnRedirectHistoryEncodeToHeaderDiversion(history), sipsnHeaderDiversionEncodeToMessage),
              "Diversion: A <sip:a>\nDiversion: <sip:c>\n");

    Ref<SipbnRedirectHistory> restored = sipbnRedirectHistoryRestore(Ref(sipbnRedirectHistoryStore(history)));
    EXPECT_EQ(parties(restored), "A <sip:a>(null)<sip:c>");
    EXPECT_EQ(sipbnReasonStatusCode(Ref(sipbnRedirectInfoReason(Ref(sipbnRedirectHistoryInfoAt(restored, 1))))), 486);
    // An entry that is a plain value and not a store is skipped, which leaves an empty history and
    // not null.
    EXPECT_EQ(parties(sipbnRedirectHistoryRestore(store("infos {;0 value;}"))), "");
}

TEST(RedirectHistory, IsEditedWithoutChangingItsCopies) {
    Ref<SipbnRedirectHistory> original = fromDiversion("<sip:a>, <sip:b>");
    Ref<SipbnRedirectHistory> history = original;
    Ref<SipbnRedirectInfo> last = sipbnRedirectHistoryInfoAt(history, 1);
    // Setting at -1 puts the info in front, giving b, a, b. Deleting position 2 then removes the
    // original b.
    sipbnRedirectHistorySetInfoAt(&history, -1, last);
    sipbnRedirectHistoryDelInfoAt(&history, 2);
    EXPECT_EQ(parties(history), "<sip:b><sip:a>");

    sibpnRedirectHistoryClearInfos(&history);
    EXPECT_EQ(parties(original), "<sip:a><sip:b>");
    // An empty history gives no header at all, yet its store below still contains an empty
    // "infos".
    EXPECT_TRUE(isNull(sipbnRedirectHistoryEncodeToHeaderHistoryInfo(history)));
    EXPECT_TRUE(isNull(sipbnRedirectHistoryEncodeToHeaderDiversion(history)));
    EXPECT_TRUE(pbStoreHasStoreCstr(Ref(sipbnRedirectHistoryStore(history)), "infos", -1));
    // The split text yields a vector of strings, and the setter must refuse elements of a foreign
    // type.
    EXPECT_DEATH(sipbnRedirectHistorySetInfosVector(&history, Ref(pbStringSplitChar(text("a"), ' ', -1))),
                 "pbVectorContainsOnly\\( vec, sipbnRedirectInfoSort\\(\\) \\)");
}
