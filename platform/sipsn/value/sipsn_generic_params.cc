/*
 * Keeps a list of parameters as the one text that stands in the message, not as a parsed table.
 * Each lookup searches that text again and the setter edits it in place, so order and spelling of
 * the other parameters survive.
 */
#include "sipsn/value/sipsn_generic_params.h"
#include "sipsn/text/sipsn_escapes.h"
#include "sipsn/text/sipsn_host.h"
#include "sipsn/text/sipsn_params.h"

struct SipsnGenericParams : pb::Object<SipsnGenericParams, sipsn___sort_SIPSN_GENERIC_PARAMS> {
    // Empty, or parameters that each bring their own ";", so it can be appended to a value as it
    // is.
    std::string text;

    explicit SipsnGenericParams(std::string_view text) : text(text) {}

    // Compares the text, so ";a;b" and ";b;a" are different values.
    auto operator<=>(const SipsnGenericParams&) const = default;

    New<PbString> toString() const { return pb::string(text); }
};

PB_DEFINE_TYPE(SipsnGenericParams, sipsnGenericParams, sipsn, SIPSN_GENERIC_PARAMS);

New<SipsnGenericParams> sipsn::createGenericParams(std::string_view text) { return pb::make<SipsnGenericParams>(text); }

std::string_view sipsn::textOf(SipsnGenericParams* params) {
    PB_CHECK( params );
    // The view points into the object: it is valid only while the object lives and is not edited.
    return params->text;
}

New<SipsnGenericParams> sipsnGenericParamsCreate() { return sipsn::createGenericParams(""); }

New<PbString> sipsnGenericParamsParamValueNonNormalizedCstr(SipsnGenericParams* params, const char* name,
                                                            int64_t length) {
    std::optional<sipsn::Param> param = sipsn::findParam(sipsn::textOf(params), sipsn::textOfCstr(name, length));
    return param ? pb::string(sipsn::unquoted(param->value)) : nullptr;
}

static std::string writtenValue(PbString* value, int64_t form) {
    PB_CHECK( value );
    // The Ref owns the encoded host until its text has been read, and releases it at the end of
    // the statement.
    if (form == SIPSN_GENERIC_PARAM_HOST) return pb::text(Ref(sipsn___HostEncode(value)));
    std::string text = pb::text(value);
    if (form == SIPSN_GENERIC_PARAM_TOKEN) {
        PB_CHECK( sipsn::isToken( text ) );
        return text;
    }
    // The other two forms have returned by now, so an unknown number ends the process here.
    PB_CHECK( form == SIPSN_GENERIC_PARAM_QUOTED_STRING );
    PB_CHECK( sipsn::hasNoLineBreak( text ) );
    return sipsn::quoted(text);
}

void sipsnGenericParamsSetParamValueCstr(Ref<SipsnGenericParams>* params, const char* name, int64_t length,
                                         PbString* value, int64_t form) {
    std::string_view paramName = sipsn::textOfCstr(name, length);
    // A ";" or "=" in the name would change how the list is read back. Setting "tag" to the token
    // "1" in ";lr" gives ";lr;tag=1".
    PB_CHECK( sipsn::isToken( paramName ) );
    sipsn::setParam(PB_EDIT( params ).text, paramName, writtenValue(value, form));
}
