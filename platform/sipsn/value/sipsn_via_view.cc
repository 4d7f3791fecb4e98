/*
 * Reads a Via entry in one pass: protocol, then host and port, then parameters. The steps share
 * one scanner, each starting where the one before stopped, so their order is fixed and the first
 * failure ends the scan. A received, rport or maddr value that can't be used leaves its field at
 * the absent value, but a bad port after the host refuses the entry. receivedValue goes the other
 * way and turns address bytes into parameter text.
 */
#include "sipsn/value/sipsn_via_view.h"
#include <charconv>
#include "in/address/in_address.h"
#include "in/endpoint/in_endpoint.h"
#include "sipsn/text/sipsn_params.h"

namespace sipsn {
// Zero is no usable port and becomes -1, so "host:0" is refused, while "rport=0" only reads as an
// rport without a number.
static int64_t parsePort(std::string_view text) {
    int64_t port = parseNumber(text, 65535);
    return port == 0 ? -1 : port;
}

static bool scanProtocol(Scanner& scanner, SipsnViaView* via) {
    via->protocolName = scanner.take(tokenChars);
    if (via->protocolName.empty() || !scanner.acceptSeparator('/')) return false;
    via->protocolVersion = scanner.take(tokenChars);
    if (via->protocolVersion.empty() || !scanner.acceptSeparator('/')) return false;
    // Another protocol does not fail the scan; it only leaves this false.
    via->isSip = equalsWithoutCase(via->protocolName, "SIP") && isVersionNumber(via->protocolVersion);
    via->transport = scanner.take(tokenChars);
    return !via->transport.empty();
}

static bool scanSentBy(Scanner& scanner, SipsnViaView* via) {
    via->host = scanner.takeHost();
    if (via->host.empty()) return false;
    if (!scanner.acceptSeparator(':')) return true;
    via->port = parsePort(scanner.take(digitChars));
    return via->port != -1;
}

// IPv6 belongs there without brackets, but some peers write them (RFC 5118).
static void readReceived(std::string_view value, SipsnViaView* via) {
    // "[::1]" has 5 characters, so 3 are taken from index 1, giving "::1". For a lone bracket the
    // count wraps round, and substr cuts it down to an empty text.
    if (value.starts_with('[')) value = value.substr(1, value.size() - 2);
    if (parseIpv4(value, via->receivedBytes.data())) via->receivedLength = 4;
    else if (parseIpv6(value, via->receivedBytes.data())) via->receivedLength = 16;
}

// A second parameter of these names is refused: whoever rewrites the first could be led to answer to the second.
static bool scanParams(Scanner& scanner, SipsnViaView* via) {
    // Taken before the loop moves the scanner on. changeParam in sipsn_via.cc relies on this piece
    // reaching to the end of the entry.
    via->params = scanner.rest();
    bool hasMaddr = false;
    while (std::optional<Param> param = takeParam(scanner)) {
        if (equalsWithoutCase(param->name, "received")) {
            // The stored piece has at least its ";" and name, so it doubles as the sign that the
            // parameter was seen. An unusable maddr leaves its field empty, hence the separate
            // flag for that one.
            if (!via->receivedParam.empty()) return false;
            via->receivedParam = param->text;
            readReceived(param->value, via);
        } else if (equalsWithoutCase(param->name, "rport")) {
            if (via->hasRport) return false;
            via->hasRport = true;
            via->rportParam = param->text;
            via->rport = parsePort(param->value);
        } else if (equalsWithoutCase(param->name, "maddr")) {
            if (hasMaddr) return false;
            hasMaddr = true;
            if (isHost(param->value)) via->maddr = param->value;
        }
    }
    // The loop ends as soon as no parameter can be taken, so anything left over is malformed.
    return scanner.atEnd();
}

bool scanVia(std::string_view text, SipsnViaView* via) {
    PB_CHECK( via->text.empty() );
    via->text = text;
    Scanner scanner(text);
    return scanProtocol(scanner, via) && scanner.skipBlanks() && scanSentBy(scanner, via) && scanParams(scanner, via);
}

std::string receivedValue(std::span<const uint8_t> address) {
    if (address.size() != 4) return pb::text(Ref(inAddressToStringShrink(Ref(InEndpoint(address, 0).address()))));
    // Room for four times three digits and a dot, as in "255.255.255.255." with 16 characters. The
    // last dot is cut off on return, and no final zero is needed.
    char text[16];
    char* end = text;
    for (uint8_t byte : address) {
        end = std::to_chars(end, end + 3, byte).ptr;
        *end++ = '.';
    }
    return std::string(text, end - 1);
}
}  // namespace sipsn
