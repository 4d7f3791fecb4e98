// DNS messages and domain names. What is accepted must be fit for the functions that take it next.
#include "fuzz.h"
#include "in/dns_wire.h"
#include "in/in.h"
#include "pb/pb.h"

static void tryMessage(std::string_view data) {
    Ref<InDnsMessage> msg = inDnsMessageTryDecode(Ref(pb::buffer(data)));
    if (!msg) return;
    for (InDnsResourceRecord* rr : pb::elements<InDnsResourceRecord>(inDnsMessageAnswerVector(msg))) {
        Ref<PbString> owner = inDnsResourceRecordName(rr);
        // A name has at most 255 bytes in a message. Its text lacks the first length byte and the
        // zero byte at the end, which leaves 253.
        if (owner && pbStringLength(owner) > 253) fuzz::fail("a name is too long", data);
    }
}

static void tryName(std::string_view data) {
    Ref<PbString> name = pb::string(data);
    Ref(inDnsPunycodeTryDecode(name, 1000));
    // Not every text can be encoded, but what can be must decode to the same text.
    if (Ref<PbString> encoded = inDnsPunycodeTryEncode(name, 1000)) {
        Ref<PbString> decoded = inDnsPunycodeTryDecode(encoded, -1);
        if (!decoded || !pbStringEquals(decoded, name)) fuzz::fail("does not come back", data);
    }

    if (!inDnsIdnaDomainNameOk(name)) return;
    // Both forms of a valid name must be valid again, equal to it and without a final dot:
    // sip.Example.com. has to lose its last one.
    for (Ref<PbString> form : {inDnsIdnaDomainNameToAscii(name), inDnsIdnaDomainNameToUnicode(name)}) {
        if (!inDnsIdnaDomainNameOk(form) || pbStringEndsWithChar(form, '.')) fuzz::fail("a form is invalid", data);
        if (!inDnsIdnaDomainNameEquals(form, name)) fuzz::fail("a form is another name", data);
    }
}

static std::vector<std::string> messages() {
    using namespace wire;
    // The pointer leads into the question: the header takes 12 bytes, _sip and _udp 5 each with
    // their length bytes, so test begins at 22 and the name is a.test.
    return {everything(), header(1, 2) + question(name({"_sip", "_udp", "test"})) + srv(1, 2, 3, root) +
                              srv(4, 5, 6, labels({"a"}) + pointer(22))};
}

static std::vector<std::string> names() {
    return {"sip.Example.com.", "Bücher。de", "XN--BCHER-KVA.xn--ab-r13a", "3B-ww4c5e180e575a65lsy2b", "שלום.straße"};
}

// Two of the beginnings announce 65535 entries, far more than the input holds.
static const bool areMessagesAdded = fuzz::add({
    .name = "dns",
    .samples = messages,
    .tokens =
        fuzz::split("\001a|\001.|\002ü|\003。|\007xn--tda|\xC0\x0C|\xC0\x1A|\xC0|\x3F|\x40|\x80|\xFF|\x01|\x21|\x10"),
    .beginnings = {wire::header(1, 0), wire::header(65535, 0) + wire::question(wire::name({"a"})),
                   wire::header(0, 65535)},
    .feed = tryMessage,
});

// The last token is a surrogate written as UTF-8, which no valid text contains.
static const bool areNamesAdded = fuzz::add({
    .name = "domain-name",
    .samples = names,
    .tokens = fuzz::split(".|。|．|｡|\u2024|\u2488|xn--|-|9|z|ü|ß|ẞ|\u00AD|\u0301|\uFDFA|א|\U0010FFFF|\xED\xA0\x80"),
    .beginnings = {"", "xn--"},
    .feed = tryName,
});
