// The decoders of module sipbn. What they accept is written again, and must then neither break a line nor say anything
// else.
#include "sipbn/sipbn.h"
#include "fuzz.h"
#include "sipsn/sipsn.h"

// IRIs

static bool isOneWord(PbString* text) { return pb::text(text).find_first_of(" \r\n<>\"") == std::string::npos; }

// Sends an accepted text through writing, the setters and a second reading. The held IRI is
// altered on the way so that it equals what its written form can carry.
static void trySipIri(PbString* text, std::string_view data) {
    Ref<SipbnSipIri> iri = sipbnSipIriTryDecode(text);
    if (!iri) return;
    // The two modules have to agree in one direction: what this decoder takes must pass the
    // general test of sipsn, which may well take more.
    if (!sipsnIriOk(text)) fuzz::fail("is no IRI elsewhere", data);
    // Written before the setters below touch the IRI. The later comparison thus shows that they
    // changed nothing that the text carries.
    Ref<PbString> encoded = sipbnSipIriEncode(iri);
    // A blank, a line break, an angle bracket or a quote would end the IRI early once it stands in
    // a header.
    if (!isOneWord(encoded)) fuzz::fail("is written with a delimiter", data);

    // Two things are held and not written. The setters test what the decoder has let through.
    if (!sipbnSipIriHasTtlParameter(iri)) sipbnSipIriDelTtlParameter(&iri);
    // Setting the same user again runs the setter's test on it. A password without a user is one
    // of the things not written, so it has to go before the comparison.
    if (Ref<PbString> user = sipbnSipIriUser(iri)) sipbnSipIriSetUser(&iri, user);
    else sipbnSipIriDelPassword(&iri);
    // User and maddr may be absent and are tested for null; a host is expected in whatever the
    // decoder accepts.
    sipbnSipIriSetHost(&iri, Ref(sipbnSipIriHost(iri)));
    if (Ref<PbString> maddr = sipbnSipIriMaddrParameter(iri)) sipbnSipIriSetMaddrParameter(&iri, maddr);

    Ref<SipbnSipIri> again = sipbnSipIriTryDecode(encoded);
    if (!again || !sipbnSipIriEquals(iri, again)) fuzz::fail("does not come back", data);
}

// The same round trip as for a SIP IRI, but without setters, and judged by the written form: the
// first encoding must be a fixed point that a second reading and writing leaves as it is.
static void tryTelIri(PbString* text, std::string_view data) {
    Ref<SipbnTelIri> iri = sipbnTelIriTryDecode(text);
    if (!iri) return;
    if (!sipsnIriOk(text)) fuzz::fail("is no IRI elsewhere", data);
    Ref<PbString> encoded = sipbnTelIriEncode(iri);
    if (!isOneWord(encoded)) fuzz::fail("is written with a delimiter", data);

    // The texts are compared, because a domain name beyond ASCII loses its capitals when it is first written.
    Ref<SipbnTelIri> again = sipbnTelIriTryDecode(encoded);
    if (!again || !pbStringEquals(encoded, Ref(sipbnTelIriEncode(again)))) fuzz::fail("does not come back", data);
}

// Any text that passes as a trunk group and its context leaves the rest of an IRI alone.
static void tryTrunkGroup(PbString* text, std::string_view data) {
    // One test opens the way to both setters, so what passes as a trunk context must also do as a
    // tgrp.
    if (!sipbnTelIriTrunkContextOk(text)) return;
    Ref<SipbnTrunkGroupParameters> group = sipbnTrunkGroupParametersCreate();
    sipbnTrunkGroupParametersSetTgrp(&group, text);
    sipbnTrunkGroupParametersSetTrunkContext(&group, text);
    // The fixed IRI has a user, a password and a host, so a delimiter that slips through from the
    // text would move the borders between them and show in the comparison.
    Ref<SipbnSipIri> iri = sipbnSipIriTryDecode(Ref(pb::string("sip:user:password@host")));
    Ref<SipbnSipIri> again = sipbnSipIriTryDecode(Ref(sipbnSipIriEncodeWithTrunkGroupParameters(iri, group)));
    // The parameters may come back as a part of the user, so the first user is put back and the
    // comparison is about the rest.
    if (again) sipbnSipIriSetUser(&again, Ref(sipbnSipIriUser(iri)));
    if (!again || !sipbnSipIriEquals(iri, again)) fuzz::fail("changes the IRI", data);
}

// The three tests return at once when the text is not of their kind, which is why samples of
// different kinds can share this target.
static void feedIri(std::string_view data) {
    Ref<PbString> text = pb::string(data);
    trySipIri(text, data);
    tryTelIri(text, data);
    tryTrunkGroup(text, data);
}

static std::vector<std::string> iris() {
    // The last entry has no scheme and gives tryTrunkGroup a bare domain name to start from.
    return {
        "sips:j%C3%BCrgen:pw@[2001:db8::1]:5071;transport=tls;user=phone;cpc=test;opaque=app:voicemail;method=BYE;ttl="
        "15;"
        "maddr=a.example;lr=on;bnc;sg;x=1?s=a%20b&To=1&to",
        "sip:host:5060;lr",
        "tel:+1-201-555;isub=%40a;ext=12;phone-context=xn--bcher-kva.example;tgrp=a%2Fb;trunk-context=+1;x=y",
        "tel:*7#;phone-context=example.com",
        "bücher.example",
    };
}

// The beginnings stop where a list can grow: "sip:h?" is 6 bytes long, and with the token "a=1&"
// behind it 24,999 times it passes 100,000 bytes.
static const bool isIriAdded = fuzz::add({
    .name = "sipbn-iri",
    .samples = iris,
    .tokens = fuzz::split(
        ":|;|@|?|&|=|%|.|-|a|1|;a|;a=1|a=1&|;lr|;ext=1|%41|%0D%0A|%C0%8A|%00|%EF%BB%BF|xn--|é|\uFF20|[|]| "),
    .beginnings = {"sip:", "sip:h", "sip:h?", "tel:1", "tel:1;phone-context="},
    .feed = feedIri,
});

// Messages: each value is decoded from a stranger's message and encoded into one of our own.

static void copyAddresses(SipsnMessage* from, Ref<SipsnMessage>* to) {
    // Takes null, so the callers below can pass on the result of a decoder that may refuse.
    auto copy = [to](Ref<SipbnAddress> address) {
        if (!address) return;
        // From here on the restored address is used, so a loss in storing also reaches the header
        // and the IRI made from it.
        address = sipbnAddressTryRestore(Ref(sipbnAddressStore(address)));
        Ref(sipbnAddressToString(address));
        // Whatever header the address came from, it is written as a Contact, so a value that was
        // harmless in its old place is tried in a new one.
        sipsnHeaderContactEncodeToMessage(Ref(sipbnAddressEncodeToHeaderContact(address)), to);
        Ref(sipbnSipIriTryDecode(Ref(sipbnAddressIri(address))));
    };
    // A response has a status in its first line and no IRI to decode.
    if (sipsnMessageIsRequest(from)) copy(sipbnAddressDecodeFromRequestIri(from));
    if (Ref header = sipsnHeaderFromTryDecodeFromMessage(from)) copy(sipbnAddressDecodeFromHeaderFrom(header));
    if (Ref header = sipsnHeaderReferToTryDecodeFromMessage(from)) copy(sipbnAddressDecodeFromHeaderReferTo(header));
    if (Ref header = sipsnHeaderContactTryDecodeFromMessage(from)) copy(sipbnAddressTryDecodeFromHeaderContact(header));
    if (Ref header = sipsnHeaderPAssertedIdentityTryDecodeFromMessage(from))
        copy(sipbnAddressTryDecodeFromHeaderPAssertedIdentity(header, SIPBN_ADDRESS_PREFERENCE_TEL));
}

static void copyHistories(SipsnMessage* from, Ref<SipsnMessage>* to) {
    auto copy = [to](Ref<SipbnRedirectHistory> history) {
        // A history without entries is skipped, as there would be nothing to put into the two
        // headers.
        if (!history || sipbnRedirectHistoryInfosLength(history) == 0) return;
        // Both headers are written whichever of them was read, so each form is also converted into
        // the other.
        sipsnHeaderHistoryInfoEncodeToMessage(Ref(sipbnRedirectHistoryEncodeToHeaderHistoryInfo(history)), to);
        sipsnHeaderDiversionEncodeToMessage(Ref(sipbnRedirectHistoryEncodeToHeaderDiversion(history)), to);
    };
    if (Ref header = sipsnHeaderHistoryInfoTryDecodeFromMessage(from))
        copy(sipbnRedirectHistoryTryDecodeFromHeaderHistoryInfo(header));
    if (Ref header = sipsnHeaderDiversionTryDecodeFromMessage(from))
        copy(sipbnRedirectHistoryTryDecodeFromHeaderDiversion(header));
}

static void copyTheRest(SipsnMessage* from, Ref<SipsnMessage>* to) {
    sipbnPrivacyEncodeToMessage(sipbnPrivacyDecodeFromMessage(from), to);
    // -1 means that the message has no priority that can be read, and must not get to the encoder.
    int64_t priority = sipbnPriorityTryDecodeFromMessage(from);
    if (priority != -1) sipbnPriorityEncodeToMessage(priority, to);
    if (Ref header = sipsnHeaderResourcePriorityTryDecodeFromMessage(from))
        sipbnResourcePriorityDecodeFromHeaderResourcePriority(header);
    if (Ref uui = sipbnUuiTryDecodeFromMessage(from)) sipbnUuiEncodeToMessage(uui, to);
    // Reading and writing a body may both be refused. Neither is a failure here; what counts is
    // that the message stays readable.
    if (Ref body = sipbnBodyTryDecodeFromMessage(from, nullptr, nullptr))
        sipbnBodyTryEncodeToMessage(body, to, nullptr);
}

// The caller owns the result and must hold it in a Ref. The response is ruled out first because
// just a request has a method to ask for.
static New<SipbnReason> reasonOf(SipsnMessage* message) {
    if (sipsnMessageIsResponse(message)) return sipbnReasonDecodeFromResponseMessage(message);
    if (sipbnMethodTryDecodeFromRequest(message) == SIPBN_METHOD_CANCEL)
        return sipbnReasonDecodeFromCancelMessage(message);
    return sipbnReasonDecodeFromRequestMessage(message);
}

// A line break inside a value would show as another header.
static void expectReadable(Ref<SipsnMessage> message, std::string_view data) {
    // Callers may pass null, which means that no message was made and nothing is to be tested.
    if (!message) return;
    Ref<PbBuffer> bytes = sipsnMessageEncode(message);
    // Beyond this size the decoder would refuse the message for its length, which says nothing
    // about its values.
    if (pbBufferLength(bytes) > SIPSN_MESSAGE_MAX_HEAD_SIZE) return;
    Ref<SipsnMessage> again = sipsnMessageTryDecode(bytes);
    if (!again) fuzz::fail("gives a message that can't be read", data);
    // The name comes from the tokens: in "%0D%0AEvil:%201" the escapes stand for a line break and
    // a blank, so a value written out unescaped would start a header "Evil: 1". The tokens with
    // %C0%8D%C0%8A try the same with overlong UTF-8.
    if (sipsnMessageHasHeaderCstr(again, "Evil", -1)) fuzz::fail("gives a message with another header", data);
}

static void feedMessage(std::string_view data) {
    // The head of a message that is made by repeating a token has no end, and is too long.
    Ref<SipsnMessage> message = sipsnMessageTryDecode(Ref(pb::buffer(data)));
    // The added end makes a head out of at most 60,000 bytes. Input that decodes as it stands is
    // not altered.
    if (!message) message = sipsnMessageTryDecode(Ref(pb::buffer(std::string(data.substr(0, 60'000)) + "a\r\n\r\n")));
    if (!message) return;

    Ref<SipsnMessage> response = sipbnConstructResponse(message, 200);
    // The reason is kept for the CANCEL below, so both messages get the one that went through a
    // store.
    Ref<SipbnReason> reason = sipbnReasonRestore(Ref(sipbnReasonStore(Ref(reasonOf(message)))));
    sipbnReasonEncodeToResponseMessage(reason, &response, 302);
    // The values are gathered in one response and tested together afterwards; a failure shows the
    // input but not which value caused it.
    copyAddresses(message, &response);
    copyHistories(message, &response);
    copyTheRest(message, &response);
    expectReadable(response, data);
    expectReadable(sipbnCheckRequireHeader(message, nullptr), data);
    // A CANCEL and an ACK are made from a request. The ACK also takes the response, which by now
    // carries the copied values.
    if (sipsnMessageIsRequest(message)) {
        Ref<SipsnMessage> cancel = sipbnConstructCancel(message);
        sipbnReasonEncodeToCancelMessage(reason, &cancel);
        expectReadable(cancel, data);
        expectReadable(sipbnConstructAck(message, response), data);
    }

    // These headers are compared after a round trip through a store, not through the bytes of a
    // message.
    Ref<SipbnHeaders> headers = sipbnHeadersDecodeFromMessage(message);
    if (!sipbnHeadersEquals(headers, Ref(sipbnHeadersRestore(Ref(sipbnHeadersStore(headers))))))
        fuzz::fail("has headers that do not come back", data);
}

static std::vector<std::string> messages() {
    std::string headers =
        "Via: SIP/2.0/UDP a.example;branch=z9hG4bK1;x=\"y\", SIP/2.0/TCP b\r\n"
        "From: \"A \\\"B\\\"\" <sip:a@h>;tag=1\r\nTo: sip:b@h\r\nCall-ID: 1\r\nCSeq: 1 INVITE\r\nRequire: a, b\r\n"
        "Contact: C <sip:c@h?s=x>, <sip:d>\r\nRefer-To: <sip:e>\r\nP-Asserted-Identity: <sip:a@h>, <tel:+1>\r\n"
        "Reason: SIP;cause=200;text=\"a%20b\";ms-acceptedby=\"sip:f@h\", Q.850;cause=16;text=\"t\"\r\n"
        "History-Info: <sip:a>;index=1.10, B <sip:b>;index=1.2\r\nDiversion: <sip:a>;reason=x\r\n"
        "Privacy: id;user\r\nPriority: urgent\r\nResource-Priority: q735.1\r\nUser-to-User: C1A2;encoding=hex\r\n";
    std::string multipart =
        "Content-Type: multipart/mixed;boundary=b\r\n\r\n"
        "--b\r\nContent-Type: text/plain;a=\"b\"\r\nContent-ID: <a@h>\r\nContent-Transfer-Encoding: "
        "base64\r\n\r\naGk=\r\n"
        "--b\r\nContent-Type: a/b\r\n\r\nx\r\n--b--\r\n";
    // The INVITE, the CANCEL and the 302 lead reasonOf down its three ways. The INFO has a body
    // but none of the common headers, so answers are also constructed from a request without Via,
    // From or CSeq.
    return {"INVITE sip:b@h SIP/2.0\r\n" + headers + "\r\n", "CANCEL sip:b@h SIP/2.0\r\n" + headers + "\r\n",
            "SIP/2.0 302 Moved%20on\r\n" + headers + "\r\n", "INFO sip:b@h SIP/2.0\r\n" + multipart};
}

// The beginnings end inside a value, so that the tokens pile up in one header. Behind "index=" the
// token "1." gives an index of just under 30,000 numbers, since feedMessage cuts the endless head
// at 60,000 bytes.
static const bool isMessageAdded = fuzz::add({
    .name = "sipbn-message",
    .samples = messages,
    .tokens = fuzz::split(
        ",|;|=|\"|\\|<|>|%|.|0|1.|a,|<sip:a>;index=1,|\r\n |%0D%0AEvil:%201|%C0%8D%C0%8AEvil:%201|\xC0\x8A|é"),
    .beginnings = {"BYE sip:h SIP/2.0\r\nRequire: ", "BYE sip:h SIP/2.0\r\nHistory-Info: ",
                   "BYE sip:h SIP/2.0\r\nHistory-Info: <sip:a>;index=", "BYE sip:h SIP/2.0\r\nReason: SIP;cause="},
    .feed = feedMessage,
});
