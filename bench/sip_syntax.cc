// What the syntax of a SIP message costs, beside the parsers of libosip2 and sofia-sip where they are installed.
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <thread>
#include <vector>
#include "in/address/in_address.h"
#include "pb/pb.h"
#include "sipsn/sipsn.h"
#ifdef HAS_OSIP
#include <osipparser2/osip_parser.h>
#endif
#ifdef HAS_SOFIA
#include <sofia-sip/msg.h>
#include <sofia-sip/sip_header.h>
#include <sofia-sip/sip_parser.h>
#endif

// Times the work of a SIP server on fixed messages: changing the top Via of an INVITE, answering
// an OPTIONS request, and cutting messages out of a stream. run() builds the texts once and passes
// closures to measure(), which returns nanoseconds per call. Each closure starts from the raw
// bytes, so decoding is part of every figure. A step that fails ends the program through require()
// instead of giving a figure.
constexpr std::string_view sdp =
    "v=0\r\no=alice 2890844526 2890844526 IN IP4 192.0.2.101\r\ns=-\r\nc=IN IP4 192.0.2.101\r\nt=0 0\r\n"
    "m=audio 49172 RTP/AVP 0 8 9 101\r\na=rtpmap:0 PCMU/8000\r\na=rtpmap:8 PCMA/8000\r\na=rtpmap:9 G722/8000\r\n"
    "a=rtpmap:101 telephone-event/8000\r\na=fmtp:101 0-16\r\na=ptime:20\r\na=sendrecv\r\n";

// Both requests begin with these lines, so the Via here is the top one in each. invite() adds a
// second one further down.
constexpr std::string_view commonHeaders =
    "Via: SIP/2.0/UDP proxy.example.com:5060;branch=z9hG4bK74bf9a8c31e2d057;rport\r\n"
    "Max-Forwards: 69\r\n"
    "From: \"Alice Example\" <sip:alice@example.com>;tag=9fxced76sl\r\n"
    "To: <sip:bob@example.net>\r\n"
    "Call-ID: 3848276298220188511@client.example.com\r\n"
    "Contact: <sip:alice@192.0.2.101:5060;transport=udp>\r\n";

static std::string invite() {
    std::string text = "INVITE sip:bob@example.net SIP/2.0\r\n";
    text += commonHeaders;
    text +=
        "Via: SIP/2.0/UDP client.example.com:5060;branch=z9hG4bK2d4790a1;received=192.0.2.101\r\n"
        "CSeq: 1 INVITE\r\n"
        "Record-Route: <sip:proxy.example.com;lr>\r\n"
        "Allow: INVITE, ACK, CANCEL, BYE, OPTIONS, UPDATE, PRACK, REFER\r\n"
        "Supported: 100rel, timer, replaces\r\n"
        "P-Asserted-Identity: <tel:+15551234567>\r\n"
        "User-Agent: Benchmark/1.0\r\n"
        "Content-Type: application/sdp\r\n";
    // The number comes from sdp itself, so that text can change without header and body
    // disagreeing.
    return text + "Content-Length: " + std::to_string(sdp.size()) + "\r\n\r\n" + std::string(sdp);
}

static std::string options() {
    std::string text = "OPTIONS sip:bob@example.net SIP/2.0\r\n";
    return text.append(commonHeaders).append("CSeq: 1 OPTIONS\r\nContent-Length: 0\r\n\r\n");
}

static void require(bool isTrue) {
    if (isTrue) return;
    fprintf(stderr, "a step of the benchmark failed\n");
    exit(1);
}

// The nanoseconds of one of n calls, in the best of several rounds.
static double measure(int64_t n, auto call) {
    double best = 1e18;
    for (int round = 0; round < 9; ++round) {
        auto begin = std::chrono::steady_clock::now();
        for (int64_t i = 0; i < n; ++i) call();
        std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - begin;
        // Dividing by n makes rounds of 5,000 and of 20,000 calls comparable.
        best = std::min(best, time.count() / double(n));
    }
    return best;
}

static void print(const char* what, double nanoseconds) { printf("%-52s %8.0f ns\n", what, nanoseconds); }

// Finds the top Via and splices the source address and port into the message, without building
// header objects as rewriteWithObjects() does. Bytes that cannot be decoded, or a Via that cannot
// be scanned, end the program.
static Ref<SipsnMessage> receive(std::string_view bytes, InAddress* source) {
    Ref<SipsnMessage> message = sipsn___MessageTryDecodeBytes(bytes);
    SipsnViaView via;
    require(message && sipsn___MessageTryScanTopVia(message, &via));
    sipsn___MessageSpliceTopVia(&message, &via, in::bytes(source), 5060);
    return message;
}

static void rewriteInBytes(std::string_view bytes, InAddress* source) {
    // The unnamed Ref lives until the end of the statement, so releasing the encoded bytes is
    // timed too.
    Ref(sipsnMessageEncode(receive(bytes, source)));
}

// Goes down from the message to its Via header and to the entry at index 0, then back up: the
// changed entry has to be put into the header, and the header into the message, before encoding.
static void rewriteWithObjects(std::string_view bytes, InAddress* source) {
    Ref<SipsnMessage> message = sipsn___MessageTryDecodeBytes(bytes);
    Ref<SipsnHeaderVia> header = sipsnHeaderViaTryDecodeFromMessage(message);
    Ref<SipsnVia> via = sipsnHeaderViaTryDecodeViaAt(header, 0);
    sipsnViaSetReceived(&via, source);
    sipsnHeaderViaSetViaAt(&header, 0, via);
    sipsnHeaderViaEncodeToMessage(header, &message);
    Ref(sipsnMessageEncode(message));
}

// All that a server without state needs of this module.
static void answer(std::string_view bytes, InAddress* source) {
    Ref<SipsnMessage> request = receive(bytes, source);
    Ref<SipsnHeaderTo> to = sipsnHeaderToTryDecodeFromMessage(request);
    Ref<SipsnHeaderCseq> cseq = sipsnHeaderCseqTryDecodeFromMessage(request);
    require(to && cseq && Ref(sipsnHeaderFromTryDecodeFromMessage(request)));
    // CSeq has to name the same method as the request line, here OPTIONS.
    require(pbStringEquals(Ref(sipsnHeaderCseqMethod(cseq)), Ref(sipsnMessageRequestMethod(request))));
    require(!sipsn___MessageOnlyLine(request, "Call-ID").empty() && !sipsnHeaderRequirePresentInMessage(request));

    Ref<SipsnMessage> response = sipsn___MessageCreateResponse(request, 200, nullptr);
    sipsn___MessageCopyHeaders(&response, request, {"Call-Id", "Cseq", "From", "To", "Via", "Route", "Record-Route"});
    // Has to be checked before the tag is appended below: a To that already had one would end up
    // with two.
    require(!Ref(sipsnGenericParamsParamValueNonNormalizedCstr(Ref(sipsnHeaderToGenericParams(to)), "tag", -1)));
    // Follows the copying because it replaces the To that was copied from the request.
    sipsn___MessageSetOnlyLine(&response, "To", std::string(sipsn___MessageOnlyLine(request, "To")) + ";tag=5c1a09e3");
    sipsn___MessageSetOnlyLine(&response, "Allow", "OPTIONS");
    Ref(sipsnMessageEncode(response));
}

static void frame(std::string_view bytes, size_t step) {
    Ref<SipsnMessageStreamDecoder> decoder = sipsnMessageStreamDecoderCreate();
    bool isWhole = false;
    // The last piece may be shorter: 10 bytes with step 4 go in as 4, 4 and 2. A step of 0 would
    // never end.
    for (size_t i = 0; i < bytes.size(); i += step) {
        sipsnMessageStreamDecoderWrite(decoder, Ref(pb::buffer(bytes.substr(i, step))));
        // Each read overwrites the last answer, so what require() checks is whether the final
        // piece completed the message.
        isWhole = !sipsn___MessageStreamDecoderReadBytes(decoder).empty();
    }
    require(isWhole);
}

#ifdef HAS_OSIP
static void rewriteWithOsip(std::string_view bytes) {
    osip_message_t* message;
    osip_message_init(&message);
    require(osip_message_parse(message, bytes.data(), bytes.size()) == 0);
    osip_message_fix_last_via_header(message, "192.0.2.7", 5060);
    char* text;
    size_t length;
    require(osip_message_to_str(message, &text, &length) == 0);
    osip_free(text);
    osip_message_free(message);
}
#endif

#ifdef HAS_SOFIA
static void rewriteWithSofia(std::string_view bytes) {
    msg_t* message = msg_make(sip_default_mclass(), 0, bytes.data(), ssize_t(bytes.size()));
    require(message && sip_object(message)->sip_via);
    msg_header_replace_param(msg_home(message), sip_object(message)->sip_via->v_common, "received=192.0.2.7");
    size_t length;
    // The string is allocated from the message's home, so msg_destroy() releases it as well.
    require(msg_as_string(msg_home(message), message, nullptr, 0, &length));
    msg_destroy(message);
}
#endif

// One call of measure() is a whole batch: count threads start, each rewrites 100,000 times, and
// the end of the vector joins them. So the result is the wall-clock nanoseconds of the batch, and
// what the threads capture by reference outlives them.
static double measureThreads(int count, std::string_view bytes, InAddress* source) {
    return measure(1, [&] {
        std::vector<std::jthread> threads;
        for (int i = 0; i < count; ++i) {
            threads.emplace_back([&] {
                for (int k = 0; k < 100'000; ++k) rewriteInBytes(bytes, source);
            });
        }
    });
}

static void run() {
    Ref<InAddress> source = inAddressTryCreateFromCstr("192.0.2.7", -1);
    std::string large = invite();
    std::string small = options();
    printf("An INVITE of %zu bytes is decoded, its top Via changed, and the whole encoded\n", large.size());
    print("  in bytes", measure(20'000, [&] { rewriteInBytes(large, source); }));
    print("  with objects", measure(20'000, [&] { rewriteWithObjects(large, source); }));
#ifdef HAS_OSIP
    parser_init();
    print("  libosip2", measure(5'000, [&] { rewriteWithOsip(large); }));
#endif
#ifdef HAS_SOFIA
    print("  sofia-sip", measure(5'000, [&] { rewriteWithSofia(large); }));
#endif
    // Eight threads do eight times the rewrites of one. If one takes 1.0 s and eight take 1.25 s,
    // the gain is 8 * 1.0 / 1.25 = 6.4.
    double gain = 8 * measureThreads(1, large, source) / measureThreads(8, large, source);
    printf("  eight threads do %.1f times the work of one\n", gain);

    print("An OPTIONS request is checked and answered", measure(20'000, [&] { answer(small, source); }));
    print("  and cut from a new stream", measure(20'000, [&] { frame(small, small.size()); }));
    for (size_t length : {600, 60'000}) {
        std::string bytes = "OPTIONS sip:a SIP/2.0\r\nSubject: " + std::string(length, 'x') + "\r\n\r\n";
        std::string what = "A byte of " + std::to_string(length) + " that come one by one";
        // The messages have 636 and 60,036 bytes. Similar figures per byte mean linear growth; a
        // much larger second one means that a byte costs more the more came before it.
        print(what.c_str(), measure(1, [&] { frame(bytes, 1); }) / double(bytes.size()));
    }
}

int main() {
    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH, -1, nullptr, "bench", nullptr, nullptr);
    require(pbRuntimeTryLoadModulesCstr("sipsn", -1));
    // The references that run() holds are released when it returns, before the runtime shuts down.
    run();
    pbRuntimeShutdown();
}
