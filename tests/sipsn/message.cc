// Messages and their untyped headers. The names in the comments are those of the torture cases of RFC 4475.
#include <gtest/gtest.h>
#include <thread>
#include "sipsn/fixtures.h"

using namespace std::literals;

// Hands the bytes to the decoder just as they are, so a test can use a lone LF, a NUL byte or a
// head without its end. A refused message comes back as null.
static Ref<SipsnMessage> decoded(std::string_view bytes) { return sipsnMessageTryDecode(Ref(pb::buffer(bytes))); }

// With no lines the result is a header that has a name and nothing else. Setting such a header on
// a message removes the lines of that name.
static Ref<SipsnMessageHeader> header(const char* name, std::vector<const char*> lines) {
    Ref<SipsnMessageHeader> result = sipsnMessageHeaderCreateCstr(name, -1);
    for (const char* line : lines) sipsnMessageHeaderAppendLine(&result, text(line));
    return result;
}

TEST(Message, ReadsFoldedLinesAndShortFormsAndWritesThemOut) {  // wsinv
    // White space may stand before the colon, and values are trimmed and unfolded. In "a\n b" the
    // CR, the LF and the space each become a space, hence the three in "a   b". Short forms are
    // written in full and 0002 as 2, while "VIA:two" keeps its spelling and gains just the space
    // after the colon.
    Ref<SipsnMessage> message = sipMessage(
        "INVITE sip:b@b.test SIP/2.0\n"
        "TO :\n <sip:b@b.test> \n"
        "v: one\n"
        "l\t:\n\t0002\n \n"
        "Subject: a\n b\n"
        "VIA:two\n"
        "Empty:\n"
        "\nhi");
    ASSERT_TRUE(message);
    EXPECT_EQ(linesOf(message, "via"), "one|two");
    EXPECT_EQ(linesOf(message, "t"), "<sip:b@b.test>");
    EXPECT_EQ(encoded(message), withCrlf("INVITE sip:b@b.test SIP/2.0\nTO: <sip:b@b.test>\nVia: one\n"
                                         "Content-Length: 2\nSubject: a   b\nVIA: two\nEmpty: \n\nhi"));

    std::string names;
    // The vector has one element for each name, at the place of its first line. Via therefore
    // counts two lines although others stand between them, and Empty counts one line that has no
    // text.
    for (SipsnMessageHeader* each : pb::elements<SipsnMessageHeader>(sipsnMessageHeadersVector(message)))
        names += printed(sipsnMessageHeaderName(each)) + std::to_string(sipsnMessageHeaderLinesLength(each));
    EXPECT_EQ(names, "To1Via2Content-Length1Subject1Empty1");
}

TEST(Message, WritesBackWhatIsOddButLegal) {
    // Each head has to come back byte for byte: escapes such as %47 stay escapes, and unknown
    // methods, schemes and versions are kept. The first sample holds a NUL, so it needs the s
    // suffix, or the string would end there.
    for (const std::string& head : {
             "!odd-Method._*%+`~' sip:1_.!~*'()&=+$,/;?:&@a.test SIP/2.0\nTo: \"\\\a\\\0\" <sip:a>"s,  // intmeth
             "RE%47ISTER sip:%75%00@a.test SIP/2.0\nC%6Fntact: x"s,                     // esc01, escnull, esc02
             "OPTIONS sip:user;par=u%40b.test@a.test SIP/2.0"s,                         // semiuri
             "OPTIONS sip:a.test?Route=%3Csip:b%3E SIP/7.0"s,                           // escruri, badvers, insuf
             "OPTIONS soap.beep://a.test:3002 SIP/2.0\nDate: never\nMax-Forwards: 0"s,  // novelsc, baddate, zeromf
             "OPTIONS sip:a.test SIP/2.0\nLong: " + std::string(60'000, 'x'),           // longreq
             "SIP/2.0 200 = 2**3 * 5**2 но сто"s,                                       // unreason
             "SIP/2.0 100 "s,                                                           // noreason
         }) {
        // The body is exactly five bytes: NUL, 0xFF, CR, LF, CR. It is appended after the line
        // ends have been converted, because its own LF must not be touched.
        std::string bytes = withCrlf(head + "\nContent-Length: 5\n\n") + "\0\xFF\r\n\r"s;   // mpart01
        // The request behind the body lies beyond Content-Length and has to be left out of the
        // result.
        Ref<SipsnMessage> message = decoded(bytes + "OPTIONS sip:a.test SIP/2.0\r\n\r\n");  // dblreq
        ASSERT_TRUE(message) << head;
        EXPECT_EQ(encoded(message), bytes);
    }
}

TEST(Message, RefusesWhatIsMalformed) {
    // Separators must be single spaces, and a status code has exactly three digits and doesn't
    // start with 0. The space after the code is needed even if no phrase follows: "SIP/2.0 200"
    // fails here, while "SIP/2.0 100 " passes above. Bytes that aren't UTF-8 are refused in a
    // method, an address or a version.
    for (const char* startLine : {"INVITE <sip:a.test> SIP/2.0", "INVITE sip:a.test; lr SIP/2.0",  // ltgtruri, lwsruri
                                  "INVITE  sip:a.test SIP/2.0", "INVITE sip:a.test SIP/2.0 ",      // lwsstart, trws
                                  "SIP/2.0 4294967301 Big", "SIP/2.0 099 Low", "SIP/2.0 0200 OK",  // bigcode
                                  "SIP/2.0 200", "SIP/2.0 200 a\rb", "SIP/2.\xB2 200 OK", "BY\xC9 sip:a.test SIP/2.0",
                                  "BYE sip:j\xF6rg@a.test SIP/2.0", "GET / HTTP/1.1", "", " "})
        EXPECT_FALSE(sipMessage(startLine + "\n\n"s)) << startLine;

    // A length may not exceed the body that is there, and the short and the long name count as the
    // same header. 18446744073709551616 is 2^64, which would wrap to 0, the true length of the
    // empty body, and so pass if overflow went unnoticed. A first line that begins with a space
    // has no header to continue.
    for (const char* lines :
         {"Content-Length: 1", "l: -1", "l: 0\nContent-Length: 1", "l:",  // clerr, ncl, mcl01
          "l: 18446744073709551616", "No colon", ": nameless", " Folded: first", "A b: c", "A: b\rc", "\xC4: b"})
        EXPECT_FALSE(requestWith(lines)) << lines;

    EXPECT_FALSE(decoded("OPTIONS sip:a.test SIP/2.0\r\nA: b\nC: d\r\n\r\n")) << "a lone LF";
    EXPECT_FALSE(decoded("OPTIONS sip:a.test SIP/2.0\r\nA: b\r\n")) << "no empty line";
}

TEST(Message, ReadsWhatIsNoUtf8AsLatin1) {
    // The change to Latin-1 concerns just the bytes that don't fit: in "ü\xFC" the valid ü stays,
    // and only the last byte is converted. The overlong CR LF must become ordinary letters and
    // control characters, never a line break.
    for (auto [written, read] : {std::pair("\"M\xFCller\" <sip:a>", "\"Müller\" <sip:a>"), std::pair("ü\xFC", "üü"),
                                 std::pair("\xE2\x82", "â\u0082"), std::pair("\xED\xA0\x80", "í\u00A0\u0080"),
                                 std::pair("\xC0\x8D\xC0\x8A\xC0", "À\u008DÀ\u008AÀ"),  // an overlong CR LF
                                 std::pair("\xA9\n \xA9", "©   ©")}) {
        // Each converted byte grows to two in UTF-8. The neighbours before and behind show that
        // the other lines are still found at their right places afterwards.
        Ref<SipsnMessage> message = requestWith("Before: ä\nA: "s + written + "\nA:\xA9 \nBehind: 1");
        ASSERT_TRUE(message) << read;
        EXPECT_EQ(linesOf(message, "A"), read + "|©"s);
        EXPECT_EQ(encoded(message), encoded(requestWith("Before: ä\nA: "s + read + "\nA: ©\nBehind: 1")));
    }

    Ref<SipsnMessage> response = sipMessage("SIP/2.0 486 Besetzt f\xFCr \xC0\x8D\n\n");
    ASSERT_TRUE(response) << "nobody has to understand a reason phrase";
    EXPECT_EQ(printed(sipsnMessageResponseReasonPhrase(response)), "Besetzt für À\u008D");
    EXPECT_EQ(encoded(response), withCrlf("SIP/2.0 486 Besetzt für À\u008D\nContent-Length: 0\n\n"));
}

TEST(Message, KeepsItsLimits) {
    std::string head = "OPTIONS sip:a.test SIP/2.0\r\nA: ";
    // Leaves room for the four bytes that end the head, so that the head has exactly the largest
    // size. One more "x" puts it one byte over.
    head.resize(SIPSN_MESSAGE_MAX_HEAD_SIZE - 4, 'x');
    EXPECT_FALSE(decoded(head + "x\r\n\r\n"));

    std::string largest = head + "\r\n\r\n";
    // There is no Content-Length, so everything behind the head is the body, and the message is
    // filled up to the last byte allowed.
    largest.resize(SIPSN_MESSAGE_MAX_SIZE, 'b');
    EXPECT_FALSE(decoded(largest + "b"));
    Ref<SipsnMessage> message = decoded(largest);
    ASSERT_TRUE(message);
    EXPECT_EQ(pbBufferLength(Ref(sipsnMessageBody(message))), SIPSN_MESSAGE_MAX_SIZE - SIPSN_MESSAGE_MAX_HEAD_SIZE);
}

// Lines are found by the length of their name and its first and last letter, and only then compared.
TEST(Message, TellsApartNamesThatLookAlike) {
    Ref<SipsnMessage> message = requestWith("Tab: 1\nTub: 2\nTAB: 3\nTob: 4");
    EXPECT_EQ(sipsn___MessageOnlyLine(message, "tub"), "2");
    EXPECT_EQ(sipsn___MessageOnlyLine(message, "Tab"), "") << "there are two";
    EXPECT_FALSE(sipsnMessageHasHeaderCstr(message, "Tib", -1));

    sipsn___MessageSetOnlyLine(&message, "Tub", "5");
    // Replaces both "Tab" and "TAB" by a single line, which stands where the first of them was.
    sipsn___MessageSetOnlyLine(&message, "Tab", "6");
    sipsnMessageDelHeaderCstr(&message, "Tob", -1);
    EXPECT_EQ(encoded(message), withCrlf("OPTIONS sip:a.test SIP/2.0\nTab: 6\nTub: 5\nContent-Length: 0\n\n"));
}

TEST(Message, SettersReplaceInPlaceAndLeaveOtherHoldersAlone) {
    Ref<SipsnMessage> original = requestWith("G: 1\nH: 2\ng: 3\nC: 4\nN: 0");
    std::string before = encoded(original);
    Ref<SipsnMessage> message = original;
    sipsnMessageSetHeader(&message, header("G", {"5", "6"}));
    // The lines given here have no effect, since the length that is written always follows the
    // body: 4 once the body is set, and 0 after it has been deleted.
    sipsnMessageSetHeader(&message, header("l", {"99", "98"}));
    // There was no Via before, and a new one goes to the top of the headers. The new Call-ID lines
    // further down go to the end.
    sipsnMessageSetHeader(&message, header("v", {"7"}));
    sipsnMessageSetHeader(&message, header("H", {}));
    sipsnMessageDelHeaderCstr(&message, "n", -1);
    // G is asked for, but the source has none, so the target keeps its 5 and 6. N is in the
    // source, but isn't asked for, and stays deleted. Both spellings of Call-ID are copied, in
    // their order.
    sipsn___MessageCopyHeaders(&message, requestWith("i: 8\nN: 0\nCall-Id: 9"), {"G", "Call-Id"});
    sipsnMessageSetBody(&message, Ref(pb::buffer("body")));
    EXPECT_EQ(encoded(message), withCrlf("OPTIONS sip:a.test SIP/2.0\nVia: 7\nG: 5\nG: 6\nContent-Type: 4\n"
                                         "Content-Length: 4\nCall-ID: 8\nCall-ID: 9\n\nbody"));
    EXPECT_EQ(encoded(original), before);

    sipsnMessageDelBody(&message);
    EXPECT_TRUE(encoded(message).ends_with("Content-Length: 0\r\nCall-ID: 8\r\nCall-ID: 9\r\n\r\n"));
}

TEST(Message, SurvivesManyChanges) {
    Ref<SipsnMessage> message = requestWith("G: first\nH: second");
    for (int i = 0; i < 1000; ++i) {
        // The value comes out of the very message that is being changed. In the end there must be
        // one Copy and one G, each at its first place, after 2000 settings.
        sipsn___MessageSetOnlyLine(&message, "Copy", sipsn___MessageOnlyLine(message, "H"));
        sipsn___MessageSetOnlyLine(&message, "G", std::to_string(i));
    }
    EXPECT_EQ(encoded(message),
              withCrlf("OPTIONS sip:a.test SIP/2.0\nG: 999\nH: second\nCopy: second\nContent-Length: 0\n\n"));
}

TEST(Message, EscapesItsStartLine) {
    Ref<SipsnMessage> request = sipsnMessageCreateRequest(text("SIP/2.0"), text("BYE"), text("sip:jörg@a.test"));
    EXPECT_EQ(printed(sipsnMessageRequestIri(request)), "sip:jörg@a.test");
    EXPECT_EQ(encoded(request), withCrlf("BYE sip:j%C3%B6rg@a.test SIP/2.0\nContent-Length: 0\n\n"));

    // A host in a SIP address becomes Punycode, while the other parts are percent-encoded as
    // UTF-8. In "sip:a;b?@ü" the host starts behind the @, whatever stands before it. A host that
    // can't be converted, such as "ü..b" with its empty label, gets percent-encoding too, and so
    // does the host of another scheme.
    for (auto [iri, written] : {std::pair("sip:ä@bücher.test:5060;ü=1", "sip:%C3%A4@xn--bcher-kva.test:5060;%C3%BC=1"),
                                std::pair("SIPS:bücher.test?ü", "SIPS:xn--bcher-kva.test?%C3%BC"),
                                std::pair("sip:a;b?@ü", "sip:a;b?@xn--tda"), std::pair("sip:ü..b", "sip:%C3%BC..b"),
                                std::pair("sip:ü@[::1]", "sip:%C3%BC@[::1]"), std::pair("http://ü", "http://%C3%BC")})
        EXPECT_EQ(printed(sipsnMessageCreateRequest(text("SIP/2.0"), text("A"), text(iri))),
                  "A "s + written + " SIP/2.0");

    Ref<SipsnMessage> response = sipsnMessageCreateResponseWithReasonPhrase(text("SIP/2.0"), 200, text("\"5%\""));
    EXPECT_EQ(printed(response), "SIP/2.0 200 %225%25%22");
    EXPECT_EQ(printed(sipsnMessageResponseReasonPhrase(decoded(encoded(response)))), "\"5%\"");
    // The flag decides on the phrase: false keeps the old one beside the new code, true puts in
    // the standard phrase. The order matters, since the phrase of its own is gone after the second
    // call.
    sipsnMessageSetResponseStatusCode(&response, 202, PB_FALSE);
    EXPECT_EQ(printed(response), "SIP/2.0 202 %225%25%22");
    sipsnMessageSetResponseStatusCode(&response, 486, PB_TRUE);
    EXPECT_TRUE(sipsnMessageEquals(response, Ref(sipsn___MessageCreateResponse(request, 486, nullptr))));
    EXPECT_EQ(printed(response), "SIP/2.0 486 Busy Here");
}

TEST(Message, ThreadsGetTheSameEncodedForm) {
    for (int round = 0; round < 100; ++round) {
        // A new message in each round lets both threads ask for a form that neither has asked for
        // before.
        Ref<SipsnMessage> message = requestWith("A: 1");
        Ref<PbBuffer> theirs;
        std::thread other([&] { theirs = sipsnMessageEncode(message); });
        Ref<PbBuffer> ours = sipsnMessageEncode(message);
        // The other thread writes to theirs through a reference, so it has to be finished before
        // the comparison reads it.
        other.join();
        ASSERT_EQ(ours, theirs);
    }
}

TEST(MessageHeader, IsKnownByItsNormalName) {
    // The normal name is the full one with a capital at the start of each word and small letters
    // elsewhere. It serves for comparing and differs from what is written in a message, where the
    // same header is called "Call-ID".
    EXPECT_EQ(printed(sipsnMessageHeaderNameNormalize(text("I"))), "Call-Id");
    EXPECT_EQ(printed(sipsnMessageHeaderNameNormalize(text("CSeq"))), "Cseq");
    EXPECT_EQ(printed(sipsnMessageHeaderNameNormalize(text(""))), "");
    EXPECT_TRUE(sipsnMessageHeaderEquals(header("s", {"a"}), header("SUBJECT", {"a"})));
    EXPECT_LT(sipsnMessageHeaderCompare(header("s", {"a"}), header("SUBJECT", {"b"})), 0);
}

TEST(MessageHeader, ComesBackFromAStoreAndAFragment) {
    // The empty line and the numbers up to 11 show that no line is dropped and that their order
    // isn't that of sorted text.
    Ref<SipsnMessageHeader> original = header("X-Many", {"1", "", "3", "4", "5", "6", "7", "8", "9", "10", "11"});
    Ref<SipsnMessageHeader> restored = sipsnMessageHeaderTryRestore(Ref(sipsnMessageHeaderStore(original)));
    ASSERT_TRUE(restored);
    EXPECT_EQ(printed(restored), printed(original));

    Ref<PbStore> damaged = sipsnMessageHeaderStore(original);
    Ref<PbStore> lines = pbStoreCreateArray();
    // The name stays good and just the lines are swapped. A line break in a value would turn into
    // a header of its own once written, so restoring has to fail. The empty store fails because it
    // lacks even a name.
    pbStoreAppendValue(&lines, text("a\r\nEvil: 1"));
    pb::put(&damaged, "lines", lines);
    EXPECT_TRUE(isNull(sipsnMessageHeaderTryRestore(damaged)));
    EXPECT_TRUE(isNull(sipsnMessageHeaderTryRestore(Ref(pbStoreCreate()))));

    Ref<SipsnMessageFragment> fragment = sipsnMessageFragmentCreate();
    sipsnMessageFragmentSetHeader(&fragment, header("x-many", {"old"}));
    sipsnMessageFragmentSetHeader(&fragment, original);
    Ref<PbVector> headers = sipsnMessageFragmentHeadersVector(fragment);
    // The header set last has replaced "x-many", whose name differs just in case, so the vector
    // holds the original alone.
    EXPECT_TRUE(pbVectorEquals(headers, Ref(pbVectorCreateFromObj(sipsnMessageHeaderObj(original)))));
}
