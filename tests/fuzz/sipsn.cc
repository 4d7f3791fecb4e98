// SIP messages. Every text that a getter hands out is given to a setter of its kind, which ends the process when the
// text fails its test. What decodes must come back when it is written and read again, also from a stream.
#include "sipsn/sipsn.h"
#include "fuzz.h"
#include "in/address/in_address.h"
#include "sipsn/fixtures.h"

namespace {
// Holds one decoded message while check() runs. The input is kept as a view, for fail to show, and
// so must outlive the object. The tests change copies and leave the message alone, so they do not
// depend on their order, and the last one still sees the message as it was decoded.
class Checker {
    std::string_view data;
    Ref<SipsnMessage> message;

    // For comparisons alone. A setter that refuses a text ends the process by itself, without
    // coming through here.
    void expect(bool isTrue, const char* what) const {
        if (!isTrue) fuzz::fail(what, data);
    }

    // Builds a second message from the parts of the first line, which puts them through the tests
    // of the creating function. The result is dropped at once.
    void checkStartLine() const {
        Ref<PbString> version = sipsnMessageVersion(message);
        if (sipsnMessageIsRequest(message)) {
            Ref<PbString> method = sipsnMessageRequestMethod(message);
            Ref(sipsnMessageCreateRequest(version, method, Ref(sipsnMessageRequestIri(message))));
        } else {
            Ref<PbString> phrase = sipsnMessageResponseReasonPhrase(message);
            Ref(sipsnMessageCreateResponseWithReasonPhrase(version, sipsnMessageResponseStatusCode(message), phrase));
        }
    }

    // Rebuilds each header from its name and lines. Here the copy is also compared, so a line that
    // is lost, added or changed on the way shows even if the setters accept it.
    void checkLines() const {
        for (SipsnMessageHeader* header : pb::elements<SipsnMessageHeader>(sipsnMessageHeadersVector(message))) {
            Ref<SipsnMessageHeader> copy = sipsnMessageHeaderCreate(Ref(sipsnMessageHeaderName(header)));
            for (int64_t i = 0; i < sipsnMessageHeaderLinesLength(header); ++i)
                sipsnMessageHeaderAppendLine(&copy, Ref(sipsnMessageHeaderLineAt(header, i)));
            expect(sipsnMessageHeaderEquals(copy, header), "a header does not come back");
        }
    }

    static void checkVia(SipsnVia* via) {
        // The creating function wants a port, so 1 is put in where the Via has none. The copy is
        // not compared, and the number has no further effect.
        Ref<SipsnVia> copy =
            sipsnViaCreateWithPort(Ref(sipsnViaVersion(via)), Ref(sipsnViaTransport(via)), Ref(sipsnViaHost(via)),
                                   sipsnViaHasPort(via) ? sipsnViaPort(via) : 1);
        if (Ref<PbString> maddr = sipsnViaMaddr(via)) sipsnViaSetMaddr(&copy, maddr);
        if (Ref<InAddress> received = sipsnViaReceived(via)) sipsnViaSetReceived(&copy, received);
        // -1 means that there is no number to set, as when rport is missing.
        if (sipsnViaRportNumeric(via) != -1) sipsnViaSetRportNumeric(&copy, sipsnViaRportNumeric(via));
    }

    // A spliced Via says what was put into it, whatever stood there.
    void checkSplice() const {
        // The splice goes into a second reference, passed by address, so the message itself stays
        // as it is for the tests that follow.
        Ref<SipsnMessage> copy = message;
        SipsnViaView view;
        // Without a top Via that can be scanned there is no place to splice into, and that is no
        // failure.
        if (!sipsn___MessageTryScanTopVia(copy, &view)) return;
        Ref<InAddress> source = inAddressTryCreateFromCstr("2001:db8::7", -1);
        // The view was filled from this copy as it stands, so nothing may change the copy between
        // the scan and the splice.
        sipsn___MessageSpliceTopVia(&copy, &view, in::bytes(source), 77);
        Ref<SipsnVia> via = sipsnHeaderViaTryDecodeViaAt(Ref(sipsnHeaderViaTryDecodeFromMessage(copy)), 0);
        // expect does not return on a failure, so the next line can rely on having a Via.
        expect(via && sipsnViaRportNumeric(via) == 77, "the spliced rport is lost");
        expect(inAddressEquals(Ref(sipsnViaReceived(via)), source), "the spliced address is lost");
    }

    // Shared by Contact and From. The arguments are taken as Refs, so the getters' results can be
    // passed directly and are released at the end.
    static void checkAddress(Ref<PbString> iri, Ref<PbString> displayName, Ref<SipsnGenericParams> params) {
        Ref<SipsnContact> copy = sipsnContactCreate(iri);
        if (displayName) sipsnContactSetDisplayName(&copy, displayName);
        // The tag is put back as a quoted string, because it may have come from one, as in the
        // sample tag="1", and then hold characters that a token can't.
        if (Ref<PbString> tag = sipsnGenericParamsParamValueNonNormalizedCstr(params, "tag", -1))
            sipsnGenericParamsSetParamValueCstr(&params, "tag", -1, tag, SIPSN_GENERIC_PARAM_QUOTED_STRING);
    }

    static void checkContact(SipsnContact* contact) {
        checkAddress(sipsnContactIri(contact), sipsnContactDisplayName(contact), sipsnContactGenericParams(contact));
    }

    static void checkHistoryInfo(SipsnHistoryInfo* info) {
        Ref(sipsnHistoryInfoCreate(Ref(sipsnHistoryInfoIri(info)), Ref(sipsnHistoryInfoIndex(info))));
    }

    // Cause and text may be absent. The text is also decoded and encoded as a reason phrase, a way
    // that the setter alone would not take.
    static void checkReason(SipsnReason* reason) {
        Ref<SipsnReason> copy = sipsnReasonCreate(Ref(sipsnReasonProtocol(reason)));
        if (Ref<PbString> cause = sipsnReasonCause(reason)) sipsnReasonSetCause(&copy, cause);
        if (Ref<PbString> text = sipsnReasonText(reason)) {
            sipsnReasonSetText(&copy, text);
            Ref(sipsn___ReasonPhraseEncode(Ref(sipsn___ReasonPhraseDecode(text))));
        }
    }

    static void checkUuiValue(SipsnUuiValue* value) {
        Ref<SipsnUuiValue> copy = sipsnUuiValueCreate(Ref(sipsnUuiValueUuiData(value)));
        // The three getters have one type and can stand in a list. Their tokens all go to the
        // setter of content, so its test speaks for encoding and purpose as well.
        for (auto get : {sipsnUuiValueEncoding, sipsnUuiValuePurpose, sipsnUuiValueContent})
            if (Ref<PbString> token = get(value)) sipsnUuiValueSetContent(&copy, token);
    }

    // The tags are read from Require but set in an Unsupported header, which offers a setter for a
    // single tag.
    static void checkOptionTag(PbString* tag) {
        Ref<SipsnHeaderUnsupported> copy = sipsnHeaderUnsupportedCreate();
        sipsnHeaderUnsupportedSetOptionTag(&copy, tag);
    }

    static void checkRvalue(PbString* rvalue) {
        Ref<SipsnHeaderResourcePriority> copy = sipsnHeaderResourcePriorityCreate();
        sipsnHeaderResourcePriorityAppendRvalue(&copy, rvalue);
    }

    // Walks through the entries of one kind of header. The four functions must fit together, as
    // the types Header and Entry are deduced from them. A missing header gives null and ends the
    // loop before length is called; an entry that does not decode is passed over, and the ones
    // behind it are still tested.
    template <class Header, class Entry>
    void checkList(New<Header> (*decode)(SipsnMessage*), int64_t (*length)(Header*), New<Entry> (*at)(Header*, int64_t),
                   void (*check)(Entry*)) const {
        Ref<Header> header = decode(message);
        for (int64_t i = 0; header && i < length(header); ++i)
            if (Ref<Entry> entry = at(header, i)) check(entry);
    }

    // The other typed headers share their code with one of these.
    void checkTypedHeaders() const {
        // The order of these calls has no meaning. A new kind of list header needs one more call
        // and a check function for its entry.
        checkList(sipsnHeaderViaTryDecodeFromMessage, sipsnHeaderViaViasLength, sipsnHeaderViaTryDecodeViaAt, checkVia);
        checkList(sipsnHeaderContactTryDecodeFromMessage, sipsnHeaderContactContactsLength,
                  sipsnHeaderContactTryDecodeContactAt, checkContact);
        checkList(sipsnHeaderHistoryInfoTryDecodeFromMessage, sipsnHeaderHistoryInfoHistoryInfosLength,
                  sipsnHeaderHistoryInfoTryDecodeHistoryInfoAt, checkHistoryInfo);
        checkList(sipsnHeaderReasonTryDecodeFromMessage, sipsnHeaderReasonReasonsLength,
                  sipsnHeaderReasonTryDecodeReasonAt, checkReason);
        checkList(sipsnHeaderUserToUserTryDecodeFromMessage, sipsnHeaderUserToUserUuiValuesLength,
                  sipsnHeaderUserToUserTryDecodeUuiValueAt, checkUuiValue);
        checkList(sipsnHeaderRequireTryDecodeFromMessage, sipsnHeaderRequireOptionTagsLength,
                  sipsnHeaderRequireOptionTagAt, checkOptionTag);
        checkList(sipsnHeaderResourcePriorityTryDecodeFromMessage, sipsnHeaderResourcePriorityRvaluesLength,
                  sipsnHeaderResourcePriorityRvalueAt, checkRvalue);
        if (Ref<SipsnHeaderFrom> from = sipsnHeaderFromTryDecodeFromMessage(message))
            checkAddress(sipsnHeaderFromIri(from), sipsnHeaderFromDisplayName(from),
                         sipsnHeaderFromGenericParams(from));
        // CSeq has no list, so its method goes straight back into the header it came from.
        if (Ref<SipsnHeaderCseq> cseq = sipsnHeaderCseqTryDecodeFromMessage(message))
            sipsnHeaderCseqSetMethod(&cseq, Ref(sipsnHeaderCseqMethod(cseq)));
        Ref(sipsnHeaderPrivacyTryDecodeFromMessage(message));
    }

    void checkComesBack() const {
        Ref<PbBuffer> bytes = sipsnMessageEncode(message);
        if (pbBufferLength(bytes) > SIPSN_MESSAGE_MAX_HEAD_SIZE) return;  // short forms may have grown beyond the limit
        // Reading through a stream decoder tests two things at once: that the message is the same,
        // and that its end is found without a datagram's border.
        Ref<SipsnMessageStreamDecoder> decoder = sipsnMessageStreamDecoderCreate();
        sipsnMessageStreamDecoderWrite(decoder, bytes);
        Ref<SipsnMessage> again = sipsnMessageStreamDecoderRead(decoder);
        expect(again && sipsnMessageEquals(again, message), "does not come back");
        // Just one message was written, so bytes left over mean that its end was found too early,
        // for instance inside the body.
        expect(sipsnMessageStreamDecoderLength(decoder) == 0, "the stream is cut elsewhere");
    }

public:
    Checker(std::string_view data, Ref<SipsnMessage> message) : data(data), message(message) {}

    void check() const {
        checkStartLine();
        checkLines();
        checkSplice();
        checkTypedHeaders();
        checkComesBack();
    }
};
}  // namespace

// Bytes that do not decode need no further test, since a refusal is a proper end.
static void tryDatagram(std::string_view data) {
    if (Ref<SipsnMessage> message = sipsn___MessageTryDecodeBytes(data)) Checker(data, message).check();
}

static void tryStream(std::string_view data) {
    Ref<SipsnMessageStreamDecoder> decoder = sipsnMessageStreamDecoderCreate();
    // The step is 1 to 97 bytes and follows from the size, so the same input is cut the same way
    // again. With 300 bytes it is 1 + 9 = 10, which makes 30 writes.
    size_t step = 1 + data.size() % 97;
    for (size_t i = 0; i < data.size(); i += step) {
        // After each piece the decoder is read until it gives nothing more, because one piece may
        // complete several messages.
        sipsnMessageStreamDecoderWrite(decoder, Ref(pb::buffer(data.substr(i, step))));
        while (Ref<SipsnMessage> message = sipsnMessageStreamDecoderRead(decoder)) Ref(sipsnMessageEncode(message));
    }
}

// Tests the shortcut that measures the first message directly in the bytes against the stream
// decoder, which is given the same bytes. Both must cut off the same piece.
static void tryWithoutDecoder(std::string_view data) {
    int64_t length = sipsn___MessageLeadingLength(data);
    // 0 means that no message could be measured at the start, which leaves nothing to compare.
    if (length == 0) return;
    Ref<SipsnMessageStreamDecoder> decoder = sipsnMessageStreamDecoderCreate();
    sipsn___MessageStreamDecoderWriteBytes(decoder, data);
    if (sipsn___MessageStreamDecoderReadBytes(decoder) != data.substr(0, size_t(length)))
        fuzz::fail("a decoder cuts the stream elsewhere", data);
}

static void feed(std::string_view data) {
    // The datagram test takes the bytes as one message, while the two after it look for the end of
    // a message themselves.
    tryDatagram(data);
    tryWithoutDecoder(data);
    tryStream(data);
    // A long repetition is only looked into when it ends within the limit.
    if (std::ssize(data) > SIPSN_MESSAGE_MAX_HEAD_SIZE) tryDatagram(std::string(data.substr(0, 60'000)) + "\r\n\r\n");
}

static std::vector<std::string> samples() {
    // Together the three samples hold the headers that checkTypedHeaders reads, some by their
    // short names such as v for Via and m for Contact. A header added there should get a place
    // here too, as random damage hardly ever makes up a whole name.
    return {withCrlf("INVITE sip:j%C3%B6rg@[::1];lr SIP/2.0\n"
                     "v: SIP/2.0/UDP a.test:5060;rport=1;received=192.0.2.1;maddr=[::1],\n SIP/2.0/TCP [::2];x=\"y\"\n"
                     "f: \"J\\\"ö\" <sip:ö@a.test>;tag=\"1\"\nCSeq: 1 INVITE\nl: 2\n\nhi"),
            withCrlf("SIP/2.0 302 Moved %C3%A4%0D ä\nm: A B <sip:a?b=c>;q=1, tel:+1;tag=2\n"
                     "History-Info: <sip:a>;index=1.2\nReason: SIP;cause=200;text=\"%41\\ä\", Q.850;text=a\n\n"),
            withCrlf("BYE sip:a SIP/2.0\nUser-to-User: \"00\";encoding=hex;purpose=p;content=c\nRequire: a, b\n"
                     "Resource-Priority: q735.0,a.b\nPrivacy: id;user\n\n")};
}

// The beginnings open a first line or a header value that the tokens then prolong. "Require: a"
// followed by ",a" becomes a list of nearly 30,000 tags in the 60,000 bytes that feed keeps.
// checkList fetches them by index, so a getter that counts from the start each time shows in the
// time used.
static const bool isAdded = fuzz::add({
    .name = "sipsn",
    .samples = samples,
    .tokens =
        fuzz::split("\r\n|\r\n |\r\nv: a|\r\nl: 0|\r|\n| |,|,a|;|;a|;rport|;received=::|=|:|\"|\\|<|>|[|]|%|%0A|0|"
                    "99999999999|ä|\xC0\x8D|\xEF\xBB\xBF|\xEF\xBF\xBF|\xF4\x8F\xBF\xBF|\xE2\x80\xA8"),
    .beginnings = fuzz::split("|SIP/2.0 200 |A sip:a SIP/2.0\r\nv: SIP/2.0/UDP a|A sip:a SIP/2.0\r\nm: <sip:a>|"
                              "A sip:a SIP/2.0\r\nRequire: a|A sip:a SIP/2.0\r\nReason: SIP"),
    .feed = feed,
});
