/*
 * Holds the data of an entry without its quotes, and its parameters as the text that follows it.
 * The getters and setters for encoding, purpose and content share getToken and setToken, which
 * search or edit that text. Decoding and setting both insist that these three are tokens, so the
 * getters need no unquoting.
 */
#include "sipsn/value/sipsn_uui_value.h"
#include "sipsn/text/sipsn_escapes.h"
#include "sipsn/text/sipsn_params.h"

struct SipsnUuiValue : pb::Object<SipsnUuiValue, sipsn___sort_SIPSN_UUI_VALUE> {
    // May hold blanks and other characters that no token has; the quotes are chosen again on
    // writing.
    std::string data;
    std::string params;

    SipsnUuiValue(std::string_view data, std::string_view params) : data(data), params(params) {}

    auto operator<=>(const SipsnUuiValue&) const = default;
};

PB_DEFINE_TYPE(SipsnUuiValue, sipsnUuiValue, sipsn, SIPSN_UUI_VALUE);

New<SipsnUuiValue> sipsnUuiValueCreate(PbString* uuiData) {
    std::string data = pb::text(uuiData);
    // Quotes can't protect a line break in a header, so such data ends the process here.
    PB_CHECK( sipsn::hasNoLineBreak( data ) );
    return pb::make<SipsnUuiValue>(data, "");
}

New<PbString> sipsnUuiValueUuiData(SipsnUuiValue* uuiValue) {
    PB_CHECK( uuiValue );
    return pb::string(uuiValue->data);
}

static New<PbString> getToken(SipsnUuiValue* uuiValue, std::string_view name) {
    PB_CHECK( uuiValue );
    std::optional<sipsn::Param> param = sipsn::findParam(uuiValue->params, name);
    // Null tells the caller that the parameter is absent, so that a default can apply.
    return param ? pb::string(param->value) : nullptr;
}

New<PbString> sipsnUuiValueEncoding(SipsnUuiValue* uuiValue) { return getToken(uuiValue, "encoding"); }

New<PbString> sipsnUuiValuePurpose(SipsnUuiValue* uuiValue) { return getToken(uuiValue, "purpose"); }

New<PbString> sipsnUuiValueContent(SipsnUuiValue* uuiValue) { return getToken(uuiValue, "content"); }

static void setToken(Ref<SipsnUuiValue>* uuiValue, std::string_view name, PbString* value) {
    std::string token = pb::text(value);
    PB_CHECK( sipsn::isToken( token ) );
    // Replaces or appends just this parameter: setting "content" to "x" in ";encoding=hex" gives
    // ";encoding=hex;content=x".
    sipsn::setParam(PB_EDIT( uuiValue ).params, name, token);
}

void sipsnUuiValueSetEncoding(Ref<SipsnUuiValue>* uuiValue, PbString* encoding) {
    setToken(uuiValue, "encoding", encoding);
}

void sipsnUuiValueSetPurpose(Ref<SipsnUuiValue>* uuiValue, PbString* purpose) {
    setToken(uuiValue, "purpose", purpose);
}

void sipsnUuiValueSetContent(Ref<SipsnUuiValue>* uuiValue, PbString* content) {
    setToken(uuiValue, "content", content);
}

New<SipsnUuiValue> sipsn::tryDecodeUuiValue(std::string_view text) {
    Scanner scanner(text);
    // The quotes are still part of the data here. So an entry that starts with "" is not empty and
    // decodes to empty data, while one that starts with ";" is refused.
    std::string_view data = scanner.isAt('"') ? scanner.takeQuoted() : scanner.take(tokenChars);
    std::string_view params = scanner.rest();
    if (data.empty() || !areParams(params)) return nullptr;

    // These three have defaults, so one that can't be read must not count as absent.
    for (std::string_view name : {"encoding", "purpose", "content"}) {
        std::optional<Param> param = findParam(params, name);
        // The value is tested with its quotes, so encoding="hex" is refused and encoding=hex is
        // accepted.
        if (param && !isToken(param->value)) return nullptr;
    }
    return pb::make<SipsnUuiValue>(unquoted(data), params);
}

std::string sipsn::encode(SipsnUuiValue* uuiValue) {
    PB_CHECK( uuiValue );
    // Quotes are written only where needed: "abc" in quotes comes back as abc, while data with a
    // blank in it is quoted again.
    return tokenOrQuoted(uuiValue->data) + uuiValue->params;
}
