// What module sipbn does for every message: reading the IRI of the next hop (goal: 500 ns), reading a transport's
// token, and deriving a response (goal: 1000 ns). Then that the time for an IRI grows linearly with its length.
#include "sipbn/sipbn.h"
#include <chrono>
#include <cstdio>
#include "pb/pb.h"
#include "sipsn/sipsn.h"

// Nanoseconds for one call, in the best of many rounds: other programs disturb the rest.
static double measure(int callsInRound, auto work) {
    constexpr int rounds = 30;
    std::chrono::duration<double, std::nano> best = std::chrono::hours(1);
    for (int round = 0; round < rounds; ++round) {
        auto begin = std::chrono::steady_clock::now();
        for (int i = 0; i < callsInRound; ++i) work();
        best = std::min<decltype(best)>(best, std::chrono::steady_clock::now() - begin);
    }
    return best.count() / callsInRound;
}

static void report(const char* name, auto work) { printf("%-28s %6.0f ns\n", name, measure(10'000, work)); }

static void measureEachMessage() {
    Ref<PbString> text = pb::string("sip:alice@proxy.atlanta.example:5060;transport=tcp;lr");
    Ref<SipbnSipIri> iri = sipbnSipIriTryDecode(text);
    report("read a SIP IRI", [&] { Ref(sipbnSipIriTryDecode(text)); });
    report("write a SIP IRI", [&] { Ref(sipbnSipIriEncode(iri)); });

    Ref<PbString> token = pb::string("WSS");
    report("read a transport", [&] { sipbnTransportTryDecode(token); });
    report("generate a branch", [] { Ref<PbString> branch = sipbnGenerateBranch(); });

    Ref<SipsnMessage> request = sipsn___MessageTryDecodeBytes(
        "OPTIONS sip:bob@biloxi.example SIP/2.0\r\n"
        "Via: SIP/2.0/UDP pc33.atlanta.example:5060;branch=z9hG4bKhjhs8ass877;rport\r\n"
        "Max-Forwards: 70\r\n"
        "To: <sip:bob@biloxi.example>\r\n"
        "From: Alice <sip:alice@atlanta.example>;tag=1928301774\r\n"
        "Call-ID: a84b4c76e66710@pc33.atlanta.example\r\n"
        "CSeq: 63104 OPTIONS\r\n"
        "Contact: <sip:alice@pc33.atlanta.example>\r\n"
        "Accept: application/sdp\r\n"
        "Content-Length: 0\r\n\r\n");
    report("check for Require", [&] { Ref(sipbnCheckRequireHeader(request, nullptr)); });
    report("derive a response", [&] { Ref(sipbnConstructResponse(request, 200)); });
}

// The piece is a format for the piece's number. The numbers fall, which is the worst order for a sorted list.
static void measureGrowth(const char* name, const char* beginning, const char* piece) {
    printf("%-28s", name);
    for (int64_t count : {300, 3'000, 30'000}) {
        Ref<PbString> text = pb::string(beginning);
        for (int64_t i = count; i > 0; --i) pbStringAppendFormatCstr(&text, piece, -1, i);
        double nanoseconds = measure(1, [&] { Ref(sipbnSipIriTryDecode(text)); });
        printf(" %6.0f ns each of %ld", nanoseconds / double(count), count);
    }
    printf("\n");
}

int main() {
    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH, -1, nullptr, "bench", nullptr, nullptr);
    if (!pbRuntimeTryLoadModulesCstr("sipbn", -1)) return 1;
    measureEachMessage();
    measureGrowth("parameters", "sip:h", ";p%i");
    measureGrowth("lines of one header", "sip:h?", "a=%i&");
    measureGrowth("different headers", "sip:h?", "a%05i=1&");
    pbRuntimeShutdown();
}
