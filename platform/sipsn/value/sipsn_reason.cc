/*
 * Splits an entry into its protocol, cause and text, and keeps whatever else follows as raw
 * parameter text. Both decoding and the setter for parameters go through setOtherParams, which
 * keeps cause and text out of that rest. Encoding relies on this, as it writes the two from their
 * own fields and then appends the rest.
 */
#include "sipsn/value/sipsn_reason.h"
#include "pb/object/pb_record.h"
#include "sipsn/text/sipsn_escapes.h"
#include "sipsn/text/sipsn_params.h"
#include "sipsn/text/sipsn_text.h"

struct SipsnReason : pb::Object<SipsnReason, sipsn___sort_SIPSN_REASON> {
    Ref<PbString> protocol;
    // A null cause or text means that the parameter is absent, and encoding then leaves it out.
    Ref<PbString> cause;
    Ref<PbString> text;
    std::string otherParams;

    auto operator<=>(const SipsnReason&) const = default;

    void setOtherParams(std::string_view params) {
        // Works on a copy, so the caller's text stays whole. A cause or text among the given
        // parameters is dropped and does not change the fields.
        otherParams = params;
        sipsn::deleteParam(otherParams, "cause");
        sipsn::deleteParam(otherParams, "text");
    }
};

PB_DEFINE_TYPE(SipsnReason, sipsnReason, sipsn, SIPSN_REASON);

New<SipsnReason> sipsnReasonCreate(PbString* protocol) {
    PB_CHECK( sipsn::tokenChars.spells( pb::chars( protocol ) ) );
    Ref<SipsnReason> reason = pb::make<SipsnReason>();
    reason->protocol = protocol;
    return reason;
}

// The protocol gets no setter, so it stays as it was created or decoded.
PB_GET(sipsnReason, reason, Protocol, protocol);
PB_FIELD(sipsnReason, reason, Cause, cause, cause, sipsn::digitChars.spells( pb::chars( cause ) ));
PB_FIELD(sipsnReason, reason, Text, text, text, sipsnReasonTextOk( text ));

New<SipsnGenericParams> sipsnReasonGenericParams(SipsnReason* reason) {
    PB_CHECK( reason );
    return sipsn::createGenericParams(reason->otherParams);
}

void sipsnReasonSetGenericParams(Ref<SipsnReason>* reason, SipsnGenericParams* params) {
    PB_EDIT( reason ).setOtherParams(sipsn::textOf(params));
}

New<SipsnReason> sipsn::tryDecodeReason(std::string_view text) {
    Scanner scanner(text);
    std::string_view protocol = scanner.take(tokenChars);
    std::string_view params = scanner.rest();
    if (protocol.empty() || !areParams(params)) return nullptr;

    Ref<SipsnReason> reason = pb::make<SipsnReason>();
    reason->protocol = pb::string(protocol);
    if (std::optional<Param> cause = findParam(params, "cause")) {
        // A cause that is not plain digits, such as one in quotes, makes the whole entry
        // undecodable.
        if (!digitChars.spells(cause->value)) return nullptr;
        reason->cause = pb::string(cause->value);
    }
    std::optional<Param> reasonText = findParam(params, "text");
    // A bare ";text" counts as absent, but text="" is kept as an empty text, because its value
    // still includes the quotes here.
    if (reasonText && !reasonText->value.empty()) reason->text = pb::string(unquoted(reasonText->value));
    reason->setOtherParams(params);
    return reason;
}

std::string sipsn::encode(SipsnReason* reason) {
    PB_CHECK( reason );
    std::string result = pb::text(reason->protocol);
    if (reason->cause) result += ";cause=" + pb::text(reason->cause);
    if (reason->text) result += ";text=" + quoted(pb::text(reason->text));
    // The order is fixed: "SIP;x=1;cause=200" is written as "SIP;cause=200;x=1". The rest brings
    // its own ";".
    return result + reason->otherParams;
}
