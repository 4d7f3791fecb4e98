/*
 * Tests, decodes and encodes hosts, ports and times to live. All host functions go through
 * asciiFormOf, so the test and the encoder agree on what a host is. Numbers are decoded by
 * parseNumber, whose limits are wider than those of the tests.
 */
#include "sipsn/text/sipsn_host.h"
#include "in/name/in_dns_idna.h"
#include "sipsn/text/sipsn_grammar.h"

static bool isAscii(std::span<const uint32_t> text) {
    return std::ranges::all_of(text, [](uint32_t ch) { return ch < 0x80; });
}

static bool isAsciiHost(std::span<const uint32_t> text) {
    return isAscii(text) && sipsn::isHost(std::string(text.begin(), text.end()));
}

// Null when the text is no host.
static Ref<PbString> asciiFormOf(PbString* host) {
    PB_CHECK( host );
    // ASCII names skip the IDNA test, which is for domain names, while a host here may have empty
    // labels.
    if (isAscii(pb::chars(host))) return isAsciiHost(pb::chars(host)) ? host : nullptr;
    if (!inDnsIdnaDomainNameOk(host)) return nullptr;
    Ref<PbString> name = inDnsIdnaDomainNameToAscii(host);
    return sipsn::hostnameChars.spells(pb::chars(name)) ? name : nullptr;
}

int sipsnHostOk(PbString* host) { return asciiFormOf(host) != nullptr; }

int sipsnPortOk(int64_t port) { return port >= 1 && port <= 65535; }

int sipsnTtlOk(int64_t ttl) { return ttl >= 0 && ttl <= 255; }

New<PbString> sipsn___HostTryDecode(const uint32_t* chars, int64_t length) {
    return asciiFormOf(Ref(pbStringCreateFromCharsCopy(chars, length)));
}

New<PbString> sipsn___HostEncode(PbString* host) {
    Ref<PbString> encoded = asciiFormOf(host);
    PB_CHECK_AS("sipsnHostOk( host )", encoded);
    return encoded;
}

int64_t sipsn___PortTryDecode(const uint32_t* chars, int64_t length) {
    // Port 0 is decoded, though sipsnPortOk refuses it.
    return sipsn::parseNumber(sipsn::textOfChars(chars, length), 65535);
}

int64_t sipsn___TtlTryDecode(const uint32_t* chars, int64_t length) {
    // A result such as 300 fails sipsnTtlOk, so test it before passing it to sipsn___TtlEncode.
    return sipsn::parseNumber(sipsn::textOfChars(chars, length), 999);
}

New<PbString> sipsn___TtlEncode(int64_t ttl) {
    PB_CHECK( sipsnTtlOk( ttl ) );
    return pb::string(std::to_string(ttl));
}
