/*
 * Builds, reads and edits one Via entry by working on a single string. The creators join checked
 * parts, while tryDecodeVia accepts received text as it stands if scanVia can read it. Reading
 * goes through viewOf, whose pieces point into the string and are turned into new objects or
 * numbers. The setters meet in changeParam, which cuts the parameters off the end, edits them and
 * puts them back, so the protocol, host and port stay as they were.
 */
#include "sipsn/value/sipsn_via.h"
#include "in/address/in_address.h"
#include "sipsn/text/sipsn_host.h"
#include "sipsn/text/sipsn_params.h"
#include "sipsn/text/sipsn_text.h"
#include "sipsn/value/sipsn_generic_params.h"
#include "sipsn/value/sipsn_via_view.h"

// An entry is kept as its text, which always scans. The getters scan it anew, so that there is one grammar.
struct SipsnVia : pb::Object<SipsnVia, sipsn___sort_SIPSN_VIA> {
    std::string text;

    explicit SipsnVia(std::string_view text) : text(text) {}

    auto operator<=>(const SipsnVia&) const = default;

    New<PbString> toString() const { return pb::string(text); }
};

PB_DEFINE_TYPE(SipsnVia, sipsnVia, sipsn, SIPSN_VIA);

New<SipsnVia> sipsn::tryDecodeVia(std::string_view text) {
    // The view serves only as a test and is dropped; the accepted text is kept unchanged,
    // including its letter case.
    SipsnViaView view;
    return scanVia(text, &view) ? pb::make<SipsnVia>(text) : nullptr;
}

std::string sipsn::encode(SipsnVia* via) {
    PB_CHECK( via );
    return via->text;
}

// For "SIP/2.0" the scanner takes "SIP" and the slash, and "2.0" is left as the second token.
// "SIP/2.0/UDP" fails, since a slash can't be part of a token.
static bool isProtocol(std::string_view text) {
    sipsn::Scanner scanner(text);
    return !scanner.take(sipsn::tokenChars).empty() && scanner.accept('/') && sipsn::isToken(scanner.rest());
}

static std::string encodedHost(PbString* host) { return pb::text(Ref(sipsn___HostEncode(host))); }

New<SipsnVia> sipsnViaCreate(PbString* version, PbString* transport, PbString* host) {
    std::string text = pb::text(version);
    PB_CHECK( isProtocol( text ) );
    PB_CHECK( sipsnTransportOk( transport ) );
    text += '/';
    for (uint32_t ch : pb::chars(transport)) text += char(sipsn::toUpper(ch));
    text += ' ';
    text += encodedHost(host);
    return pb::make<SipsnVia>(text);
}

New<SipsnVia> sipsnViaCreateWithPort(PbString* version, PbString* transport, PbString* host, int64_t port) {
    PB_CHECK( sipsnPortOk( port ) );
    Ref<SipsnVia> via = sipsnViaCreate(version, transport, host);
    // The port can simply be appended because a new entry ends with its host: "SIP/2.0/UDP
    // example.com" becomes "SIP/2.0/UDP example.com:5060". Once there are parameters, this would
    // land behind them.
    via->text.append(":").append(std::to_string(port));
    return via;
}

// The texts in the result point into the entry's own string, so they are good only while the entry
// lives and is not edited.
static SipsnViaView viewOf(SipsnVia* via) {
    PB_CHECK( via );
    SipsnViaView view;
    sipsn::scanVia(via->text, &view);
    return view;
}

New<PbString> sipsnViaVersion(SipsnVia* via) {
    SipsnViaView view = viewOf(via);
    return pb::string(std::string(view.protocolName).append("/").append(view.protocolVersion));
}

New<PbString> sipsnViaTransport(SipsnVia* via) { return pb::string(viewOf(via).transport); }

New<PbString> sipsnViaHost(SipsnVia* via) { return pb::string(viewOf(via).host); }

int sipsnViaHasPort(SipsnVia* via) { return viewOf(via).port != -1; }

int64_t sipsnViaPort(SipsnVia* via) { return viewOf(via).port; }

New<InAddress> sipsnViaReceived(SipsnVia* via) {
    SipsnViaView view = viewOf(via);
    // A length of 0 also covers a received parameter whose value could not be read as an address.
    if (view.receivedLength == 0) return nullptr;
    const uint8_t* bytes = view.receivedBytes.data();
    return view.receivedLength == 4 ? inAddressCreateV4(bytes) : inAddressCreateV6(bytes);
}

New<PbString> sipsnViaBranch(SipsnVia* via) {
    // The view has no field for the branch, so it is looked up among all parameters.
    Ref<SipsnGenericParams> params = sipsn::createGenericParams(viewOf(via).params);
    return sipsnGenericParamsParamValueNonNormalizedCstr(params, "branch", -1);
}

New<PbString> sipsnViaMaddr(SipsnVia* via) {
    std::string_view maddr = viewOf(via).maddr;
    return maddr.empty() ? nullptr : pb::string(maddr);
}

int64_t sipsnViaRportNumeric(SipsnVia* via) { return viewOf(via).rport; }

int sipsnViaHasRport(SipsnVia* via) { return viewOf(via).hasRport; }

// Sets a parameter to a value in its written form, or deletes it.
static void changeParam(Ref<SipsnVia>* via, std::string_view name, std::optional<std::string_view> value) {
    // This must come before viewOf, because it may put a copy in place of a shared entry, and the
    // view has to describe the text that is edited.
    std::string& text = PB_EDIT( via ).text;
    // A copy, since the view's params lie in the very text that is shortened next.
    std::string params(viewOf(*via).params);
    // The parameters reach to the end of the text, so their length is all that is needed to cut
    // them off. "SIP/2.0/UDP h;rport" has 19 characters, of which 6 go and 13 stay.
    text.resize(text.size() - params.size());
    if (value) sipsn::setParam(params, name, *value);
    else sipsn::deleteParam(params, name);
    text += params;
}

void sipsnViaSetBranch(Ref<SipsnVia>* via, PbString* branch) {
    PB_CHECK( sipsnBranchOk( branch ) );
    changeParam(via, "branch", pb::text(branch));
}

void sipsnViaSetMaddr(Ref<SipsnVia>* via, PbString* maddr) { changeParam(via, "maddr", encodedHost(maddr)); }

void sipsnViaSetReceived(Ref<SipsnVia>* via, InAddress* received) {
    changeParam(via, "received", sipsn::receivedValue(in::bytes(received)));
}

void sipsnViaSetRportEmpty(Ref<SipsnVia>* via) { changeParam(via, "rport", ""); }

void sipsnViaSetRportNumeric(Ref<SipsnVia>* via, int64_t rport) {
    PB_CHECK( sipsnPortOk( rport ) );
    changeParam(via, "rport", std::to_string(rport));
}

void sipsnViaDelRport(Ref<SipsnVia>* via) { changeParam(via, "rport", std::nullopt); }
