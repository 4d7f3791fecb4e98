/*
 * Holds the target and the offered subprotocols of a WebSocket connection, and checks each part as
 * it is set. The validators walk through the text once and share consistsOf, which differs only in
 * the extra characters it admits. What has been stored can therefore go into a request without
 * another check of its characters.
 */
#include "inws/base/inws_parameters.h"
#include <algorithm>
#include "iri/iri_chars.h"
#include "pb/base/value/pb_vector.h"
#include "pb/object/pb_record.h"
#include "sipsn/text/sipsn_host.h"

// Whether the text consists of unreserved characters, escapes and these others.
static bool consistsOf(PbString* text, std::u32string_view others) {
    std::span<const uint32_t> rest = pb::chars(text);
    while (!rest.empty()) {
        // Escapes are tried first, since they take three characters at once. In "/a%2" the "%"
        // begins no escape, so a path is refused, while a query passes because its list holds "%"
        // itself.
        bool isEscape = iri::escapedByte(rest) >= 0;
        if (!isEscape && !iri::isUnreserved(rest[0]) && others.find(rest[0]) == others.npos) return false;
        rest = rest.subspan(isEscape ? 3 : 1);
    }
    return true;
}

int inwsValidatePath(PbString* path) {
    return pbStringBeginsWithChar(path, '/') && consistsOf(path, U"!$&'()*+,;=:@/");
}

int inwsValidateQuery(PbString* query) { return consistsOf(query, U"!$&'()*+,;=:@/?[]{}|^%"); }

bool inws::isHttpToken(std::string_view text) {
    constexpr std::string_view others = "!#$%&'*+^`|";
    // The cast keeps a byte above 127 from becoming a negative number, which would turn into a
    // huge character code.
    auto isInToken = [&](char ch) { return iri::isUnreserved(uint8_t(ch)) || others.find(ch) != others.npos; };
    return !text.empty() && std::ranges::all_of(text, isInToken);
}

struct InwsParameters : pb::Object<InwsParameters, inws___sort_INWS_PARAMETERS> {
    int64_t protocol;
    Ref<PbString> host;
    int64_t port;
    Ref<PbString> path;
    Ref<PbString> query;
    Ref<PbVector> subprotocols = pbVectorCreate();
    Ref<CryX509Sans> sans;

    InwsParameters(int64_t protocol, PbString* host, int64_t port) : protocol(protocol), host(host), port(port) {}

    // Compares the fields in the order of their declaration, protocol first.
    auto operator<=>(const InwsParameters&) const = default;
};

PB_DEFINE_TYPE(InwsParameters, inwsParameters, inws, INWS_PARAMETERS);

New<InwsParameters> inwsParametersCreate(int64_t protocol, PbString* host, int64_t port) {
    PB_CHECK( INWS_PROTOCOL_OK( protocol ) );
    PB_CHECK( sipsnHostOk( host ) );
    PB_CHECK( sipsnPortOk( port ) );
    return pb::make<InwsParameters>(protocol, host, port);
}

PB_GET(inwsParameters, parameters, Protocol, protocol);
PB_GET(inwsParameters, parameters, Host, host);
PB_GET(inwsParameters, parameters, Port, port);
PB_FIELD(inwsParameters, parameters, Path, path, path, inwsValidatePath( path ));
PB_FIELD(inwsParameters, parameters, Query, query, query, inwsValidateQuery( query ));
PB_FIELD(inwsParameters, parameters, Sans, sans, sans, sans);
PB_GET(inwsParameters, parameters, SubprotocolsVector, subprotocols);

void inwsParametersAppendSubprotocolCstr(Ref<InwsParameters>* parameters, const char* subprotocol, int64_t length) {
    Ref<PbString> name = pbStringCreateFromCstr(subprotocol, length);
    // Checked before the edit, so a name that is no token never enters the list.
    PB_CHECK( inws::isHttpToken( pb::text( name ) ) );
    pbVectorAppendString(&PB_EDIT( parameters ).subprotocols, name);
}

bool inws::offers(InwsParameters* parameters, PbString* subprotocol) {
    // The match is exact, and the cost grows with the number of offers.
    for (PbString* offered : pb::elements<PbString>(parameters->subprotocols))
        if (pbStringEquals(offered, subprotocol)) return true;
    return false;
}
