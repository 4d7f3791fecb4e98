/*
 * Builds SIP messages from other ones, moves header sets between messages, fragments and stores,
 * and converts bodies to and from their parts. Received text that is malformed leads to an omitted
 * header, an error response or a null result with a reason, whereas wrong arguments from the
 * caller end the process. The helpers turn messages and bodies into short text, so that a
 * comparison covers the order of headers and parts too. The last test lets Python's email package
 * read a multipart body as an independent check.
 */
#include "mime/mime.h"
#include "sipbn/fixtures.h"
#include "support/files.h"
#include "support/program.h"

// Derived messages

static Ref<SipsnMessage> invite() {
    // Two Via values share a line and a third stands apart, so the tests can tell whether a
    // function takes the topmost value or all lines. The unknown parameter must survive copying.
    return request(
        "Via: SIP/2.0/UDP a.example;branch=z9hG4bK1;unknown=x, SIP/2.0/TCP b.example\n"
        "Max-Forwards: 70\n"
        "To: <sip:bob@biloxi.example>\n"
        "Via: SIP/2.0/TLS c.example\n"
        "From: <sip:alice@atlanta.example>;tag=1\n"
        "Record-Route: <sip:p1.example;lr>\n"
        "Route: <sip:p2.example;lr>\n"
        "Call-ID: 987@a\n"
        "CSeq: 314 INVITE\n"
        "Contact: <sip:alice@a.example>\n");
}

TEST(Construct, AckAndCancelBelongToTheRequestsTransaction) {
    Ref<SipsnMessage> busy = message("SIP/2.0 486 Busy\nTo: <sip:bob@biloxi.example>;tag=2\nCall-ID: other\n");
    // The To line with its tag comes from the response, everything else from the request, as the
    // differing Call-ID shows. Only the topmost Via is taken, and CSeq keeps its number but gets
    // the new method. Contact and Record-Route stay behind.
    EXPECT_EQ(headOf(Ref(sipbnConstructAck(invite(), busy))),
              "ACK sip:bob@biloxi.example SIP/2.0\n"
              "Via: SIP/2.0/UDP a.example;branch=z9hG4bK1;unknown=x\n"
              "Call-ID: 987@a\n"
              "From: <sip:alice@atlanta.example>;tag=1\n"
              "Route: <sip:p2.example;lr>\n"
              "Max-Forwards: 70\n"
              "To: <sip:bob@biloxi.example>;tag=2\n"
              "CSeq: 314 ACK\n");
    // A CANCEL has no response to draw on, so To is that of the request, without a tag.
    EXPECT_EQ(headOf(Ref(sipbnConstructCancel(invite()))),
              "CANCEL sip:bob@biloxi.example SIP/2.0\n"
              "Via: SIP/2.0/UDP a.example;branch=z9hG4bK1;unknown=x\n"
              "Call-ID: 987@a\n"
              "From: <sip:alice@atlanta.example>;tag=1\n"
              "To: <sip:bob@biloxi.example>\n"
              "Route: <sip:p2.example;lr>\n"
              "Max-Forwards: 70\n"
              "CSeq: 314 CANCEL\n");
    // A malformed first Via is left out and the valid second one does not take its place, since it
    // would name another hop. The unreadable CSeq is left out as well.
    EXPECT_EQ(headersOf(Ref(sipbnConstructCancel(request("Via: broken, SIP/2.0/UDP h\nCSeq: broken\n")))), "");
    EXPECT_DEATH(Ref(sipbnConstructAck(invite(), invite())), "sipsnMessageIsResponse\\( response \\)");
}

TEST(Construct, AResponseRepeatsTheRequestsLines) {
    // Here the lines are copied whole, so all three Via values remain, divided as before.
    // Max-Forwards and Contact are not repeated.
    EXPECT_EQ(headOf(Ref(sipbnConstructResponse(invite(), 180))),
              "SIP/2.0 180 Ringing\n"
              "Via: SIP/2.0/UDP a.example;branch=z9hG4bK1;unknown=x, SIP/2.0/TCP b.example\n"
              "Via: SIP/2.0/TLS c.example\n"
              "Call-ID: 987@a\n"
              "CSeq: 314 INVITE\n"
              "From: <sip:alice@atlanta.example>;tag=1\n"
              "To: <sip:bob@biloxi.example>\n"
              "Route: <sip:p2.example;lr>\n"
              "Record-Route: <sip:p1.example;lr>\n");
    Ref<SipsnMessage> odd = message("OPTIONS sip:h SIP/7.0\nCSeq: broken\n");
    // Copied lines are not parsed: the broken CSeq comes back as it was, and so does the version
    // SIP/7.0.
    EXPECT_EQ(headOf(Ref(sipbnConstructResponseWithReasonPhraseWcstr(odd, 999, L"Nö", -1))),
              "SIP/7.0 999 Nö\nCSeq: broken\n");
    // The status code in the reason takes precedence over the 500 passed along with it.
    EXPECT_EQ(headOf(Ref(sipbnConstructResponseWithReason(request(), Ref(sipbnReasonCreateWithStatusCode(486)), 500))),
              "SIP/2.0 486 Busy Here\nReason: SIP;cause=486;text=\"Busy Here\"\n");
    EXPECT_DEATH(Ref(sipbnConstructResponse(odd, 1000)), "SIPSN_STATUS_CODE_OK\\( sc \\)");
}

TEST(Construct, RequiredExtensionsMustBeSupported) {
    // The table below holds plain pointers, so this reference must outlive it.
    Ref<SipsnHeaderSupported> timer = sipsnHeaderSupportedTryDecodeFromMessage(request("Supported: timer\n"));
    // "none" stands for a null response, which means that the request may go on. A null set
    // supports nothing. Only unsupported extensions are listed, each once, so "a, b, a" gives
    // "a,b". A malformed Require gives 400 before support matters.
    const std::tuple<const char*, SipsnHeaderSupported*, const char*> cases[] = {
        {"", nullptr, "none"},
        {"Require:\n", nullptr, "none"},
        {"Require: timer\n", timer, "none"},
        {"Require: 100rel, timer\ni: 1\n", timer, "SIP/2.0 420 Bad Extension\nCall-ID: 1\nUnsupported: 100rel\n"},
        {"Require: a, b, a\n", nullptr, "SIP/2.0 420 Bad Extension\nUnsupported: a,b\n"},
        {"Require: a b\n", timer, "SIP/2.0 400 'Require' header field malformed\n"},
    };
    for (auto [headers, supported, expected] : cases) {
        Ref<SipsnMessage> response = sipbnCheckRequireHeader(request(headers), supported);
        EXPECT_EQ(response ? headOf(response) : "none", expected) << headers;
    }
}

// Header sets

TEST(Headers, AreFoundByAnySpellingOnlyThroughAStringObject) {
    Ref<SipbnHeaders> original = sipbnHeadersDecodeFromMessage(invite());
    // Two counts lines, not values: the first Via line holds two of the three.
    EXPECT_EQ(sipsnMessageHeaderLinesLength(Ref(sipbnHeadersHeader(original, text("v")))), 2);
    EXPECT_TRUE(sipbnHeadersHasHeader(original, text("CALL-ID")));
    // Lookup by a C string needs the exact spelling under which the header is kept, "Call-Id". A
    // string object is normalized first and may use any case or the short form.
    EXPECT_TRUE(sipbnHeadersHasHeaderCstr(original, "Call-Id", -1));
    EXPECT_FALSE(sipbnHeadersHasHeaderWcstr(original, L"Call-ID", -1));
    EXPECT_TRUE(isNull(sipbnHeadersHeaderCstr(original, "Call-ID", -1)));

    Ref<SipbnHeaders> headers = original;
    // The spelling does not match, so nothing is deleted and the sets stay equal.
    sipbnHeadersDelHeaderCstr(&headers, "Call-ID", -1);
    EXPECT_TRUE(sipbnHeadersEquals(headers, original));
    sipbnHeadersDelHeader(&headers, text("Call-ID"));
    EXPECT_FALSE(sipbnHeadersEquals(headers, original));
}

TEST(Headers, ReplaceThoseOfTheirNamesWhereverTheyGo) {
    Ref<SipbnHeaders> headers = sipbnHeadersDecodeFromMessage(request("X-B: 1\nSubject: old\nX-B: 2\n"));
    // The new Subject replaces the old one, while both X-B lines remain because the added set has
    // none of that name.
    sipbnHeadersInclude(&headers, Ref(sipbnHeadersDecodeFromMessage(request("Subject: new\nX-A: 3\n"))));
    // Including a set in itself must not double its lines.
    sipbnHeadersInclude(&headers, headers);
    Ref<SipsnMessage> target = request("Subject: own\nOther: stays\n");
    sipbnHeadersEncodeToMessage(headers, &target);
    // Subject is replaced where it stood, Other is left alone, and the names new to the message
    // follow in sorted order.
    EXPECT_EQ(headersOf(target), "Subject: new\nOther: stays\nX-A: 3\nX-B: 1\nX-B: 2\n");

    Ref<SipsnMessageFragment> fragment = sipsnMessageFragmentCreate();
    sipbnHeadersEncodeToMessageFragment(headers, &fragment);
    EXPECT_TRUE(sipbnHeadersEquals(Ref(sipbnHeadersDecodeFromMessageFragment(fragment)), headers));

    Ref<PbStore> stored = sipbnHeadersStore(headers);
    // Restoring skips entries that are no header: a bare value, and a name that is not a token
    // because of its space.
    pbStoreAppendValue(&stored, text("no header"));
    pbStoreAppendStore(&stored, store("name \"no token\""));
    EXPECT_TRUE(sipbnHeadersEquals(Ref(sipbnHeadersRestore(stored)), headers));
}

// Bodies

// "[type content id]" for each part, or the reason of the failure.
static std::string partsOf(SipsnMessage* message) {
    Ref<SipbnReason> reason = sipbnReasonCreate();
    // The reason begins as an object so that the check after a success can show it was reset to
    // null.
    Ref<SipbnBody> body = sipbnBodyTryDecodeFromMessage(message, nullptr, &reason);
    if (!body) return std::to_string(sipbnReasonStatusCode(reason)) + ' ' + printed(sipbnReasonReasonPhrase(reason));
    EXPECT_FALSE(reason);
    std::string result;
    for (SipbnBodyPart* part : pb::elements<SipbnBodyPart>(sipbnBodyPartsVector(body))) {
        result += '[' + printed(sipbnBodyPartContentType(part)) + ' ';
        result += pb::bytes(Ref(sipbnBodyPartContent(part)));
        if (sipbnBodyPartHasContentId(part)) result += ' ' + printed(sipbnBodyPartContentId(part));
        result += ']';
    }
    return result;
}

// The content ends at its first zero byte, and a null contentId means that the part has none.
static Ref<SipbnBodyPart> part(const char* type, const char* content, const char* contentId = nullptr) {
    Ref<SipbnBodyPart> result = sipbnBodyPartCreate(Ref(mimeContentTypeCreateCstr(type, -1)), Ref(pb::buffer(content)));
    if (contentId) sipbnBodyPartSetContentId(&result, text(contentId));
    return result;
}

static Ref<SipbnBody> bodyOf(std::initializer_list<Ref<SipbnBodyPart>> parts) {
    Ref<SipbnBody> body = sipbnBodyCreate();
    for (const Ref<SipbnBodyPart>& each : parts) sipbnBodyAppendPart(&body, each);
    return body;
}

TEST(Body, IsDecodedAndUnpackedOneLevelDeep) {
    const std::string first = "INFO sip:h SIP/2.0\n";
    const std::string multipart = "Content-Type: multipart/mixed;boundary=b\n";
    // Content without a type is ignored. Of two types the last counts, and base64 is undone:
    // "aGk=" becomes "hi". A multipart inside a multipart stays one part with its raw content. A
    // missing end boundary is tolerated, and a part without a type is text/plain. Malformed bodies
    // give 400 in a request but 500 in a response.
    const std::tuple<std::string, const char*, const char*> cases[] = {
        {first + multipart, "", ""},
        {first, "no type", ""},
        {first + "c: text/html\nc: text/plain\nContent-Transfer-Encoding: base64\nContent-ID: <a@h>\n",
         "aGk=", "[text/plain hi a@h]"},
        {first + multipart,
         "--b\r\nContent-Type: application/sdp\r\n\r\nv=0\r\n"
         "--b\r\nContent-Type: multipart/related;boundary=c\r\nContent-ID: <x@h>\r\n\r\ninner\r\n--b--\r\n",
         "[application/sdp v=0][multipart/related;boundary=c inner x@h]"},
        {first + "Content-Type: nothing\n", "x", "400 Message body malformed"},
        {first + multipart, "--b\r\nContent-Type: nothing\r\n\r\nx\r\n--b--\r\n", "400 Message body malformed"},
        {first + multipart, "--b\r\n\r\nno end", "[text/plain no end]"},
        {first + multipart, "--b\r\nno colon\r\n\r\nx\r\n--b--\r\n", "400 Multipart message body malformed"},
        {"SIP/2.0 200 OK\n" + multipart, "no parts", "500 Multipart message body malformed"},
    };
    for (const auto& [head, content, expected] : cases) EXPECT_EQ(partsOf(message(head, content)), expected) << content;
    // A caller that does not care about the reason may pass null for it.
    EXPECT_TRUE(isNull(sipbnBodyTryDecodeFromMessage(message(first + multipart, "x"), nullptr, nullptr)));
}

TEST(Body, ReplacesTheOldBodyWithAllThatDescribesIt) {
    std::string description = "Content-Type: text/plain\nContent-Transfer-Encoding: base64\nContent-ID: <old@h>\n";
    const Ref<SipsnMessage> old = message("INFO sip:h SIP/2.0\n" + description, "aGk=");
    Ref<SipsnMessage> info = old;
    // Two parts with the same Content-ID can not be encoded, and after the failure the message
    // must be exactly as before.
    EXPECT_FALSE(
        sipbnBodyTryEncodeToMessage(bodyOf({part("a/b", "1", "x@h"), part("a/b", "2", "x@h")}), &info, nullptr));
    EXPECT_EQ(headersOf(info), description);

    // A single part without an id becomes the body itself. The old transfer encoding and id must
    // go, or they would describe the new content wrongly.
    EXPECT_TRUE(sipbnBodyTryEncodeToMessage(bodyOf({part("application/sdp", "v=0")}), &info, nullptr));
    EXPECT_EQ(headersOf(info), "Content-Type: application/sdp\n");
    EXPECT_EQ(partsOf(info), "[application/sdp v=0]");

    EXPECT_TRUE(sipbnBodyTryEncodeToMessage(bodyOf({part("application/sdp", "v=0", "x@h")}), &info, nullptr));
    EXPECT_TRUE(headersOf(info).starts_with("Content-Type: multipart/mixed;")) << "the Content-ID needs a part";
    EXPECT_EQ(partsOf(info), "[application/sdp v=0 x@h]");

    info = old;
    // A body without parts removes the old content along with its headers.
    EXPECT_TRUE(sipbnBodyTryEncodeToMessage(bodyOf({}), &info, nullptr));
    EXPECT_EQ(headersOf(info), "");
    EXPECT_TRUE(isNull(sipsnMessageBody(info)));
}

TEST(Body, WithSeveralPartsIsReadByPython) {
    Ref<SipsnMessage> info = request("", "INFO");
    ASSERT_TRUE(sipbnBodyTryEncodeToMessage(
        bodyOf({part("application/sdp", "v=0\r\n"), part("text/xml", "<a/>", "x@h")}), &info, nullptr));
    Directory directory("sipbn");
    writeFile(directory / "message", pb::bytes(Ref(sipsnMessageEncode(info))));
    // The request line is skipped, because the email parser expects headers from the first line
    // on. The script has only single quotes since the shell gets it in double quotes.
    std::string script =
        "import email, sys; sys.stdin.buffer.readline(); m = email.message_from_bytes(sys.stdin.buffer.read());"
        "print([(p.get_content_type(), p['Content-ID'], p.get_payload()) for p in m.get_payload()], m.defects)";
    // The payload keeps its own line break, while the one before the boundary belongs to the
    // boundary. The empty list at the end means that the parser found no defects.
    EXPECT_EQ(outputOf("python3 -c \"" + script + "\" <" + (directory / "message").string()),
              "[('application/sdp', None, 'v=0\\r\\n'), ('text/xml', '<x@h>', '<a/>')] []\n");
}
