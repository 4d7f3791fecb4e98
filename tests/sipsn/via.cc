// Via entries, as objects and in the bytes of a message.
#include <gtest/gtest.h>
#include "in/address/in_address.h"
#include "sipsn/fixtures.h"

static Ref<InAddress> address(const char* text) { return inAddressTryCreateFromCstr(text, -1); }

static std::string described(SipsnVia* via) {
    if (!via) return "(null)";
    std::string result = printed(sipsnViaVersion(via)) + " " + printed(sipsnViaTransport(via));
    result += " " + printed(sipsnViaHost(via));
    if (sipsnViaHasPort(via)) result += " port " + std::to_string(sipsnViaPort(via));
    if (Ref<InAddress> received = sipsnViaReceived(via)) result += " received " + printed(received);
    if (Ref<PbString> maddr = sipsnViaMaddr(via)) result += " maddr " + printed(maddr);
    if (sipsnViaHasRport(via)) result += " rport " + std::to_string(sipsnViaRportNumeric(via));
    return result;
}

TEST(Via, Decodes) {
    for (auto [line, expected] : std::initializer_list<std::pair<std::string, const char*>>{
             {"SIP / 2.0\n /tcp  a.test : 5070 ; RPORT = 9 ;maddr=[::1]",
              "SIP/2.0 tcp a.test port 5070 maddr [::1] rport 9"},
             {"FOO/x/UNKNOWN [2001:db8::1];rport, next", "FOO/x UNKNOWN [2001:db8::1] rport -1"},
             {"\nVia: SIP/2.0/UDP a;x=\"1,2;rport\";received=192.0.2.1", "SIP/2.0 UDP a received 192.0.2.1"},
             {"SIP/2.0/UDP a;received=2001:db8::9", "SIP/2.0 UDP a received 2001:DB8::9"},
             {"SIP/2.0/UDP a;received=[2001:db8::9]", "SIP/2.0 UDP a received 2001:DB8::9"},
             {"SIP/2.0/UDP a;received=b.test;maddr=\"x y\";rport=70000", "SIP/2.0 UDP a rport -1"},
             {"SIP/2.0/UDP a;received=1.2.3.256;maddr;rport=0", "SIP/2.0 UDP a rport -1"},
             {"SIP/2.0/UDP a;;,", "(null)"},
             {", SIP/2.0/UDP a", "(null)"},
             {"SIP/2.0/UDP a:0", "(null)"},
             {"SIP/2.0/UDP a:65536", "(null)"},
             {"SIP/2.0/UDP [:::]", "(null)"},
             {"SIP/2.0/UDP[::1]", "(null)"},
             {"SIP/2.0/UDP bücher.test", "(null)"},
             {"SIP/2.0 a", "(null)"},
             {"SIP/2.0/UDP a;received=1.1.1.1;received=2.2.2.2", "(null)"}}) {
        Ref<SipsnMessage> message = requestWith("Via: " + line);
        Ref<SipsnVia> via = sipsnHeaderViaTryDecodeViaAt(Ref(sipsnHeaderViaTryDecodeFromMessage(message)), 0);
        EXPECT_EQ(described(via), expected) << line;
        SipsnViaView view;
        EXPECT_EQ(sipsn___MessageTryScanTopVia(message, &view), via != nullptr) << line;
    }
}

TEST(Via, AChangedEntryKeepsAllElse) {
    Ref<SipsnMessage> message = requestWith("G: 1\nv: SIP/2.0/udp a;rport;X=\"q\";received=1.1.1.1;y, broken\nv: last");
    Ref<SipsnHeaderVia> header = sipsnHeaderViaTryDecodeFromMessage(message);
    Ref<SipsnVia> top = sipsnHeaderViaTryDecodeViaAt(header, 0);
    sipsnViaSetReceived(&top, address("::1"));
    sipsnViaDelRport(&top);
    sipsnViaSetRportNumeric(&top, 7);
    sipsnHeaderViaSetViaAt(&header, 0, top);

    Ref<SipsnVia> own = sipsnViaCreateWithPort(text("SIP/2.0"), text("udp"), text("bücher.test"), 5070);
    sipsnViaSetBranch(&own, text("z9hG4bK1"));
    sipsnViaSetMaddr(&own, text("[::2]"));
    sipsnViaSetRportEmpty(&own);
    sipsnHeaderViaPrependVia(&header, own);
    sipsnHeaderViaEncodeToMessage(header, &message);
    EXPECT_EQ(encoded(message), withCrlf("OPTIONS sip:a.test SIP/2.0\nG: 1\n"
                                         "Via: SIP/2.0/UDP xn--bcher-kva.test:5070;branch=z9hG4bK1;maddr=[::2];rport\n"
                                         "Via: SIP/2.0/udp a;X=\"q\";received=::1;y;rport=7\n"
                                         "Via: broken\nVia: last\nContent-Length: 0\n\n"));
}

TEST(Via, IsSplicedInBytes) {
    struct Case {
        std::string before;
        int64_t rport;
        std::string after;
    };

    for (const auto& [before, rport, after] : std::initializer_list<Case>{
             {"", SIPSN_RPORT_KEEP, ";received=192.0.2.100"},
             {";rport;x", SIPSN_RPORT_KEEP, ";rport;x;received=192.0.2.100"},
             {";rport;x", SIPSN_RPORT_DELETE, ";x;received=192.0.2.100"},
             {";x;rport=1 ; y;received=::1 , b", 5070, ";x ; y;received=192.0.2.100;rport=5070 , b"},
             {";received=b;x;rport", 5070, ";x;received=192.0.2.100;rport=5070"}}) {
        Ref<SipsnMessage> original = requestWith("Via: SIP/2.0/UDP a" + before + "\nVia: second");
        Ref<SipsnMessage> message = original;
        SipsnViaView view;
        ASSERT_TRUE(sipsn___MessageTryScanTopVia(message, &view));
        EXPECT_TRUE(view.isSip);
        sipsn___MessageSpliceTopVia(&message, &view, in::bytes(address("192.0.2.100")), rport);
        EXPECT_EQ(linesOf(message, "Via"), "SIP/2.0/UDP a" + after + "|second");
        EXPECT_EQ(linesOf(original, "Via"), "SIP/2.0/UDP a" + before + "|second");
    }
}
