/*
 * Answers SIP requests without keeping any state about them. answerTo drops what must not be
 * answered, decodes the method and the To header, and lets responseTo choose the status by a fixed
 * order of checks. If To has no tag yet, addTag then puts one into the response. All that lasts
 * between calls is a random number, drawn once, that goes into these tags.
 */
#include "answer.h"
#include <charconv>
#include "pb/pb.h"
#include "sipbn/sipbn.h"

// One word without blanks, or two with an "@" between them.
static bool isCallId(std::string_view line) {
    return !line.empty() && line.find(' ') == line.npos && line.find('\t') == line.npos;
}

// Whether it has the headers that every request needs, To apart.
static bool isComplete(SipsnMessage* request, PbString* method) {
    if (!isCallId(sipsn___MessageOnlyLine(request, "Call-ID"))) return false;
    if (!Ref(sipsnHeaderFromTryDecodeFromMessage(request))) return false;
    Ref<SipsnHeaderCseq> cseq = sipsnHeaderCseqTryDecodeFromMessage(request);
    // The method in CSeq has to be that of the request: OPTIONS with "CSeq: 7 INVITE" gets a 400.
    return cseq && pbStringEquals(Ref(sipsnHeaderCseqMethod(cseq)), method);
}

static New<SipsnMessage> responseWithAllow(SipsnMessage* request, int64_t statusCode) {
    Ref<SipsnMessage> response = sipbnConstructResponse(request, statusCode);
    sipsn___MessageSetOnlyLine(&response, "Allow", "OPTIONS");
    return response;
}

// The first rule that fits decides.
static New<SipsnMessage> responseTo(SipsnMessage* request, PbString* methodName, int64_t method, bool hasTo) {
    if (!pbStringEqualsCaseFoldCstr(Ref(sipsnMessageVersion(request)), "SIP/2.0", -1))
        return sipbnConstructResponse(request, 505);
    // Comes before the look at the method, so an unknown method without a Call-ID gets 400, not
    // 501.
    if (!hasTo || !isComplete(request, methodName)) return sipbnConstructResponse(request, 400);

    if (method == -1) return sipbnConstructResponse(request, 501);
    if (method != SIPBN_METHOD_OPTIONS) return responseWithAllow(request, 405);
    if (sipbnSchemeFromIri(Ref(sipsnMessageRequestIri(request))) == -1) return sipbnConstructResponse(request, 416);
    if (Ref<SipsnMessage> refusal = sipbnCheckRequireHeader(request, nullptr)) return refusal;
    return responseWithAllow(request, 200);
}

static bool hasTag(SipsnHeaderTo* to) {
    Ref<SipsnGenericParams> params = sipsnHeaderToGenericParams(to);
    return Ref(sipsnGenericParamsParamValueNonNormalizedCstr(params, "tag", -1)) != nullptr;
}

// Without state, a repeated request gets the same tag only if that is made from the request.
static void addTag(Ref<SipsnMessage>* response, SipsnMessage* request) {
    // Drawn at the first call and then kept: repeats get the same tag as long as this process
    // runs.
    static const size_t ofThisHost = size_t(pbRandomNonNegativeInt());
    size_t hash = ofThisHost;
    for (const char* name : {"Call-ID", "From", "CSeq"})
        hash = hash * 31 + std::hash<std::string_view>()(sipsn___MessageOnlyLine(request, name));
    // Just enough for the 16 hexadecimal digits of 64 bits. to_chars adds no zero at the end, so
    // tagEnd marks it.
    char tag[16];
    char* tagEnd = std::to_chars(tag, std::end(tag), hash, 16).ptr;

    std::string to(sipsn___MessageOnlyLine(request, "To"));
    to.append(";tag=").append(tag, tagEnd);
    sipsn___MessageSetOnlyLine(response, "To", to);
}

New<SipsnMessage> answerTo(SipsnMessage* message) {
    if (!sipsnMessageIsRequest(message)) return nullptr;
    Ref<PbString> methodName = sipsnMessageRequestMethod(message);
    int64_t method = sipbnMethodTryDecode(methodName);
    // ACK never gets a response, and a server without state has nothing that CANCEL could end.
    if (method == SIPBN_METHOD_ACK || method == SIPBN_METHOD_CANCEL) return nullptr;

    Ref<SipsnHeaderTo> to = sipsnHeaderToTryDecodeFromMessage(message);
    Ref<SipsnMessage> response = responseTo(message, methodName, method, to != nullptr);
    // A tag that is already there is kept. Without a readable To, the 400 goes out with no tag
    // added.
    if (to && !hasTag(to)) addTag(&response, message);
    return response;
}
