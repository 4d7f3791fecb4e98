/*
 * Writes and checks both sides of the opening HTTP exchange. A client sends requestFor() and keeps
 * the proof for inws___HandshakeReadAnswer(); a server gives the head to
 * inws___HandshakeReadRequest() and replies with acceptingAnswer() or refusingAnswer(). Both
 * readers split the text with Head, whose views point into the caller's text, so that text must
 * outlive it. The parameters and the subprotocol are stored as the last step, so a refused head
 * leaves the caller's objects as they were.
 */
#include "inws/wire/inws_handshake.h"
#include <algorithm>
#include <vector>
#include "cry/cry.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/value/pb_random.h"
#include "pb/base/value/pb_vector.h"
#include "rfc/rfc_base.h"
#include "sipsn/text/sipsn_chars.h"
#include "sipsn/text/sipsn_host.h"

// In bytes before base64: requestFor() draws this many, and isKey() expects as many after
// decoding.
constexpr int64_t keySize = 16;

// Takes the text up to the separator, and the separator; or all of it when there is none.
static std::string_view takeUpTo(std::string_view& text, std::string_view separator) {
    std::string_view part = text.substr(0, text.find(separator));
    // When the separator is missing, part is the whole text and the sum runs past its end; the
    // minimum then empties the text. From "a,b" it takes "a" and leaves "b".
    text.remove_prefix(std::min(text.size(), part.size() + separator.size()));
    return part;
}

static std::string_view withoutBlanks(std::string_view text) {
    text.remove_prefix(std::min(text.size(), text.find_first_not_of(" \t")));
    // For text of blanks alone, the line above leaves nothing, find_last_not_of() returns npos,
    // and npos + 1 wraps to 0, which gives an empty result.
    return text.substr(0, text.find_last_not_of(" \t") + 1);
}

// Only the first argument is folded, so a capital letter in the second would never match.
static bool isWord(std::string_view text, std::string_view lowerCaseWord) {
    auto toLower = [](char ch) { return pb::isUpper(uint8_t(ch)) ? char(ch - 'A' + 'a') : ch; };
    return std::ranges::equal(text, lowerCaseWord, {}, toLower);
}

// A byte beyond ASCII becomes a character that passes none of the tests here.
static Ref<PbString> asciiString(std::string_view text) {
    return pbStringCreateFromAscii(text.data(), std::ssize(text));
}

namespace {
// The lines of a head. Names are looked up in lower case.
class Head {
    std::vector<std::pair<std::string_view, std::string_view>> headers;

public:
    std::string_view firstLine;

    bool read(std::string_view text) {
        firstLine = takeUpTo(text, "\r\n");
        // Ends at the empty line, or where the text ends.
        for (std::string_view line; !(line = takeUpTo(text, "\r\n")).empty();) {
            // Without a colon, takeUpTo() would take the whole line as a name. A lone CR or LF is
            // refused because another reader might see a line end there and find different
            // headers.
            if (line.find(':') == line.npos || line.find_first_of("\r\n") != line.npos) return false;
            std::string_view name = takeUpTo(line, ":");
            if (!inws::isHttpToken(name)) return false;
            headers.emplace_back(name, withoutBlanks(line));
        }
        return true;
    }

    // Empty when the header is absent or there more than once.
    std::string_view onlyValue(std::string_view name) const {
        auto hasName = [name](const auto& header) { return isWord(header.first, name); };
        // A repeated header counts as absent, so that no choice between two Host or key values has
        // to be made. The empty result then fails the caller's check.
        if (std::ranges::count_if(headers, hasName) != 1) return "";
        return std::ranges::find_if(headers, hasName)->second;
    }

    // What stands between the commas in all lines of a header, without empty entries.
    std::vector<std::string_view> entries(std::string_view name) const {
        std::vector<std::string_view> result;
        // The pair is copied, because takeUpTo() eats the value and the stored header must stay
        // readable for the next lookup.
        for (auto [headerName, value] : headers) {
            if (!isWord(headerName, name)) continue;
            while (!value.empty()) result.push_back(withoutBlanks(takeUpTo(value, ",")));
        }
        std::erase(result, "");
        return result;
    }

    bool lists(std::string_view name, std::string_view word) const {
        return std::ranges::any_of(entries(name), [word](std::string_view entry) { return isWord(entry, word); });
    }

    bool upgradesToWebSocket() const { return lists("upgrade", "websocket") && lists("connection", "upgrade"); }
};
}  // namespace

constexpr std::string_view upgradeHeaders = "Upgrade: websocket\r\nConnection: Upgrade\r\n";

static std::string base64(PbBuffer* bytes) { return pb::text(Ref(rfcBaseEncodeToString(bytes, RFC_BASE_64))); }

// Empty when the library has no SHA-1.
static std::string proofFor(std::string_view key) {
    Ref<CryHash> hash = cryHashTryCreate(CRY_HASH_ALGORITHM_SHA1);
    if (!hash) return "";
    // The key is hashed as the base64 text that stood in the header, not as its 16 decoded bytes.
    // The constant is the one that RFC 6455 sets for all peers.
    cryHashUpdate(hash, Ref(pb::buffer(std::string(key) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11")));
    return base64(Ref(cryHashFinal(hash)));
}

static int64_t defaultPort(int64_t protocol) { return protocol == INWS_PROTOCOL_WSS ? 443 : 80; }

// Null when the value of the Host header is no host with an optional port.
static New<InwsParameters> parametersForHost(std::string_view value, int64_t protocol) {
    Ref<PbString> text = asciiString(value);
    const uint32_t* chars = pbStringBacking(text);
    int64_t length = pbStringLength(text);
    int64_t hostLength = sipsn___SkipHost(chars, length);
    Ref<PbString> host = sipsn___HostTryDecode(chars, hostLength);
    if (!host) return nullptr;
    // Past this return at least one character follows the host, so reading chars[hostLength] below
    // stays in range.
    if (hostLength == length) return inwsParametersCreate(protocol, host, defaultPort(protocol));

    // For "example.org:8080" the host takes 11 of 16 characters, and the port is read from the 4
    // after the colon. That the skipped character is a colon is checked on the next line.
    int64_t port = sipsn___PortTryDecode(chars + hostLength + 1, length - hostLength - 1);
    if (chars[hostLength] != ':' || !sipsnPortOk(port)) return nullptr;
    return inwsParametersCreate(protocol, host, port);
}

static bool readRequestLine(std::string_view line, Ref<InwsParameters>* parameters) {
    if (takeUpTo(line, " ") != "GET") return false;
    std::string_view target = takeUpTo(line, " ");
    // Both calls above have eaten their part, so the rest must be exactly the version; a further
    // space or word fails here.
    if (line != "HTTP/1.1") return false;

    Ref<PbString> path = asciiString(takeUpTo(target, "?"));
    Ref<PbString> query = asciiString(target);
    if (!inwsValidatePath(path) || !inwsValidateQuery(query)) return false;
    inwsParametersSetPath(parameters, path);
    // The path was taken off above, so target now holds the query alone. "/chat?" leaves it empty
    // and counts as having no query.
    if (!target.empty()) inwsParametersSetQuery(parameters, query);
    return true;
}

static bool readSubprotocols(const Head& head, Ref<InwsParameters>* parameters) {
    for (std::string_view subprotocol : head.entries("sec-websocket-protocol")) {
        if (!inws::isHttpToken(subprotocol)) return false;
        inwsParametersAppendSubprotocolCstr(parameters, subprotocol.data(), std::ssize(subprotocol));
    }
    return true;
}

static bool isKey(std::string_view key) {
    // The result is null when the text does not decode, so the length is asked only after that
    // test.
    Ref<PbBuffer> bytes = rfcBaseTryDecodeString(asciiString(key), RFC_BASE_64);
    return bytes && pbBufferLength(bytes) == keySize;
}

int64_t inws___HandshakeReadRequest(std::string_view text, int64_t protocol, Ref<InwsParameters>* parameters,
                                    std::string* proof) {
    Head head;
    if (!head.read(text) || !head.upgradesToWebSocket()) return INWS_HTTP_BAD_REQUEST;
    // The host is read before the request line, since the parameters are created from it and the
    // path and query are then set on them.
    Ref<InwsParameters> asked = parametersForHost(head.onlyValue("host"), protocol);
    if (!asked || !readRequestLine(head.firstLine, &asked)) return INWS_HTTP_BAD_REQUEST;
    std::string_view key = head.onlyValue("sec-websocket-key");
    if (!isKey(key) || !readSubprotocols(head, &asked)) return INWS_HTTP_BAD_REQUEST;
    // Checked after the rest, so 426 goes only to a request that is otherwise in order. A missing
    // or repeated version ends here too, as onlyValue() is then empty.
    if (head.onlyValue("sec-websocket-version") != "13") return INWS_HTTP_UPGRADE_REQUIRED;

    *proof = proofFor(key);
    // With 503 the caller's proof has been overwritten with an empty one, while the parameters are
    // untouched.
    if (proof->empty()) return INWS_HTTP_UNAVAILABLE;
    pb::replace(*parameters, asked);
    return INWS_HTTP_SWITCHING_PROTOCOLS;
}

int inws___HandshakeReadAnswer(std::string_view text, InwsParameters* parameters, std::string_view proof,
                               Ref<PbString>* subprotocol) {
    Head head;
    if (!head.read(text) || !head.upgradesToWebSocket()) return false;
    std::string_view statusLine = head.firstLine;
    // The reason phrase after 101 is left unread, so its wording does not matter.
    if (takeUpTo(statusLine, " ") != "HTTP/1.1" || takeUpTo(statusLine, " ") != "101") return false;
    // The empty proof must be ruled out first: it would equal the empty value that onlyValue()
    // gives for an absent header, and an answer without proof would pass.
    if (proof.empty() || head.onlyValue("sec-websocket-accept") != proof) return false;
    if (!head.entries("sec-websocket-extensions").empty()) return false;  // none was offered

    std::vector<std::string_view> chosen = head.entries("sec-websocket-protocol");
    // A server may choose none of the subprotocols; the caller's string then keeps its value.
    if (chosen.empty()) return true;
    Ref<PbString> name = asciiString(chosen[0]);
    // Two names, or one that the request did not offer, make the answer invalid.
    if (chosen.size() > 1 || !inws::offers(parameters, name)) return false;
    pb::replace(*subprotocol, name);
    return true;
}

static std::string targetOf(InwsParameters* parameters) {
    Ref<PbString> path = inwsParametersPath(parameters);
    std::string target = path ? pb::text(path) : "/";
    if (Ref<PbString> query = inwsParametersQuery(parameters)) target += "?" + pb::text(query);
    return target;
}

static std::string hostAndPortOf(InwsParameters* parameters) {
    std::string host = pb::text(Ref(sipsn___HostEncode(Ref(inwsParametersHost(parameters)))));
    int64_t port = inwsParametersPort(parameters);
    // The port is left out when it is the protocol's default: wss on 443 gives "example.org", and
    // on 8443 "example.org:8443".
    return port == defaultPort(inwsParametersProtocol(parameters)) ? host : host + ":" + std::to_string(port);
}

std::string inws::requestFor(InwsParameters* parameters, std::string* proof) {
    Ref<PbBuffer> randomBytes = pbBufferCreate();
    pbRandom(&randomBytes, keySize);
    // A new key for each request ties the answer to it, because the expected proof is derived from
    // the key.
    std::string key = base64(randomBytes);
    *proof = proofFor(key);

    std::string subprotocols;
    for (PbString* subprotocol : pb::elements<PbString>(inwsParametersSubprotocolsVector(parameters)))
        subprotocols += (subprotocols.empty() ? "" : ", ") + pb::text(subprotocol);

    std::string request = "GET " + targetOf(parameters) + " HTTP/1.1\r\n";
    request += "Host: " + hostAndPortOf(parameters) + "\r\n";
    request += upgradeHeaders;
    request += "Sec-WebSocket-Key: " + key + "\r\n";
    request += "Sec-WebSocket-Version: 13\r\n";
    if (!subprotocols.empty()) request += "Sec-WebSocket-Protocol: " + subprotocols + "\r\n";
    return request + "\r\n";
}

std::string inws::acceptingAnswer(std::string_view proof, PbString* optionalSubprotocol) {
    std::string answer = "HTTP/1.1 101 Switching Protocols\r\n";
    answer += upgradeHeaders;
    answer += "Sec-WebSocket-Accept: " + std::string(proof) + "\r\n";
    if (optionalSubprotocol) answer += "Sec-WebSocket-Protocol: " + pb::text(optionalSubprotocol) + "\r\n";
    return answer + "\r\n";
}

static std::string statusLinesOf(int64_t status) {
    switch (status) {
        case INWS_HTTP_UPGRADE_REQUIRED:
            // Naming the version tells the client which one to try again with.
            return "HTTP/1.1 426 Upgrade Required\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\n";
        case INWS_HTTP_HEADERS_TOO_LARGE: return "HTTP/1.1 431 Request Header Fields Too Large\r\n";
        case INWS_HTTP_UNAVAILABLE: return "HTTP/1.1 503 Service Unavailable\r\n";
        // Also serves any status without a case of its own.
        default: return "HTTP/1.1 400 Bad Request\r\n";
    }
}

std::string inws::refusingAnswer(int64_t status) {
    // Each status text ends with a line break, so these headers can follow directly. The zero
    // length tells the client not to wait for a body.
    return statusLinesOf(status) + "Connection: close\r\nContent-Length: 0\r\n\r\n";
}
