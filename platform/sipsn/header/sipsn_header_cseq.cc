/*
 * Reads and writes a CSeq line such as "7 INVITE" as a number and a method. A record comes from
 * decoding a message; afterwards the method can be replaced, but the number stays. Decoder and
 * setter both demand a token as method, so an encoded line has a form that decodes again.
 */
#include "sipsn/header/sipsn_header_cseq.h"
#include "sipsn/message/sipsn_message_record.h"
#include "sipsn/text/sipsn_scanner.h"
#include "sipsn/text/sipsn_text.h"

constexpr std::string_view headerName = "CSeq";

struct SipsnHeaderCseq : pb::Object<SipsnHeaderCseq, sipsn___sort_SIPSN_HEADER_CSEQ> {
    int64_t number;
    std::string method;

    SipsnHeaderCseq(int64_t number, std::string_view method) : number(number), method(method) {}

    // The order of the fields counts: numbers are compared first, then methods, with case.
    auto operator<=>(const SipsnHeaderCseq&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderCseq, sipsnHeaderCseq, sipsn, SIPSN_HEADER_CSEQ);

New<PbString> sipsnHeaderCseqMethod(SipsnHeaderCseq* hdrCseq) {
    PB_CHECK( hdrCseq );
    return sipsn::versionOrMethod(hdrCseq->method);
}

void sipsnHeaderCseqSetMethod(Ref<SipsnHeaderCseq>* hdrCseq, PbString* method) {
    PB_CHECK( sipsn::tokenChars.spells( pb::chars( method ) ) );
    PB_EDIT( hdrCseq ).method = pb::text(method);
}

New<SipsnHeaderCseq> sipsnHeaderCseqTryDecodeFromMessage(SipsnMessage* message) {
    sipsn::Scanner scanner(sipsn___MessageOnlyLine(message, headerName));
    int64_t number = sipsn::parseNumber(scanner.take(sipsn::digitChars), INT32_MAX);
    // An absent or repeated header has no test of its own and must fail here as text. The method
    // has to fill the whole rest, so "7 INVITE x" gives null.
    if (number < 0 || !scanner.skipBlanks() || !sipsn::isToken(scanner.rest())) return nullptr;
    return pb::make<SipsnHeaderCseq>(number, scanner.rest());
}

void sipsnHeaderCseqEncodeToMessage(SipsnHeaderCseq* hdrCseq, Ref<SipsnMessage>* message) {
    PB_CHECK( hdrCseq );
    sipsn::editLines(message).set(headerName, std::to_string(hdrCseq->number) + " " + hdrCseq->method);
}
