// A stranger's message as something to send on: its Route, Request-URI and Via choose hosts, ports and transports, and
// none of them may break a contract of the locators. The component opens no socket and asks no name server.
#include "fuzz.h"
#include "siptp/fixtures.h"

static void feed(std::string_view data) {
    Ref<SipsnMessage> message = decoded(data);
    if (!message) return;

    Ref<InOptions> offline = inOptionsRestore(store("address 127.0.0.1"));
    Ref<PbStore> noQueries = store("disableQueryAddresses true; disableQueryDomainNames true; disableQuerySrv true");
    inOptionsSetDnsOptions(&offline, Ref(inDnsOptionsRestore(noQueries)));
    Component component(optionsWith("flags SIPTP_FLAG_EXPLICIT_FLOWS_ONLY|SIPTP_FLAG_DISABLE_UDP; rfc3581Outgoing true",
                                    inStackCreate(offline, nullptr)));
    if (!component.send(message).hasFailed()) fuzz::fail("a message without a flow does not fail", data);
}

static std::vector<std::string> samples() {
    return {
        responseText("UDP a.test:5070;rport=7;received=192.0.2.1;maddr=b.test"),
        responseText("TLS [2001:db8::1];received=2001:db8::2"),
        withCrlf("OPTIONS sips:a@xn--bcher-kva.test:7;maddr=b.test SIP/2.0\n\n"),
        withCrlf("OPTIONS tel:+1 SIP/2.0\nRoute: <sip:[::1];transport=tls;lr>, <sip:b.test>\n\n"),
    };
}

static const bool isAdded = fuzz::add({
    "next-hop",
    samples,
    fuzz::split(".|..|-|_|:|:0|:65536|[|]|%|%41|%00|\xc3\xbc|\xe3\x80\x82|xn--|;maddr=|;transport=|;rport=|sctp|WSS|" +
                std::string(64, 'x')),
    {"OPTIONS sip:", "SIP/2.0 200 OK\r\nVia: SIP/2.0/TLS "},
    feed,
});
