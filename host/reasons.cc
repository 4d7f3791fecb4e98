/*
 * Checks one possible cause after another and stops at the first that holds: no free descriptors,
 * a port that can't be opened and, for secure transports, a bad certificate. Each check returns
 * its reason as text, empty when it finds nothing. The order matters, as the port check opens
 * descriptors itself and would blame the port for a shortage.
 */
#include "reasons.h"
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>
#include <cstring>
#include <filesystem>
#include <vector>
#include "cry/cry.h"
#include "in/in.h"
#include "sipbn/sipbn.h"
#include "siptp/siptp.h"

// Must come right after the call that failed, before another one changes errno. The first letter
// is lowered, as in "address already in use".
static std::string errorText() {
    std::string text = strerror(errno);
    text[0] = char(tolower(text[0]));
    return text;
}

// All round trips are made at once, and each connection has two ends here. Empty when there is room for them.
static std::string whyNoDescriptorIsFree() {
    std::string reason;
    std::vector<int> taken;
    // They are held together, since opening and closing one at a time would prove only one free.
    // If the tenth fails, its error is the reason, and the nine before it are closed.
    while (reason.empty() && taken.size() < 16) {
        int descriptor = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
        if (descriptor < 0) reason = errorText();
        else taken.push_back(descriptor);
    }
    for (int descriptor : taken) close(descriptor);
    return reason;
}

static int optionOf(int descriptor, int name) {
    // Stays 0 when the call fails, as for a descriptor that is no socket. 0 is no socket type, and
    // for SO_ACCEPTCONN it means not listening.
    int value = 0;
    socklen_t length = sizeof value;
    getsockopt(descriptor, SOL_SOCKET, name, &value, &length);
    return value;
}

// Whether this process receives datagrams or connections there.
static bool isOpenHere(const addrinfo& place) {
    std::error_code ignored;  // perhaps no descriptor is left to list the others with
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd", ignored)) {
        int descriptor = std::stoi(entry.path().filename());
        sockaddr_storage bound = {};
        socklen_t length = sizeof bound;
        if (getsockname(descriptor, reinterpret_cast<sockaddr*>(&bound), &length) || length != place.ai_addrlen ||
            memcmp(&bound, place.ai_addr, length) != 0 || optionOf(descriptor, SO_TYPE) != place.ai_socktype)
            continue;
        // An accepted connection has the same local address as its listener, so a stream socket
        // counts only when it listens.
        if (place.ai_socktype == SOCK_DGRAM || optionOf(descriptor, SO_ACCEPTCONN)) return true;
    }
    return false;
}

static std::string whyNotBound(const addrinfo& place) {
    int descriptor = socket(place.ai_family, place.ai_socktype | SOCK_CLOEXEC, 0);
    // Linux lets two datagram sockets share a port when both set this, which could hide that it is
    // taken, so it is 0 for UDP.
    const int reuse = place.ai_socktype == SOCK_STREAM;  // connections that have ended are in nobody's way
    bool isBound = descriptor >= 0 && setsockopt(descriptor, SOL_SOCKET, SO_REUSEADDR, &reuse, sizeof reuse) == 0 &&
                   bind(descriptor, place.ai_addr, place.ai_addrlen) == 0;
    // Read before close, which may change errno.
    std::string reason = isBound ? "" : errorText();
    close(descriptor);
    return reason;
}

// What the kernel has against opening the port, such as "address already in use". Empty when it is open.
static std::string whyPortIsClosed(SiptpAddress* address) {
    addrinfo hints = {};
    hints.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV;
    hints.ai_socktype = siptpAddressTransport(address) == SIPBN_TRANSPORT_UDP ? SOCK_DGRAM : SOCK_STREAM;
    std::string host = pb::text(Ref(inAddressToString(Ref(siptpAddressInAddress(address)))));
    addrinfo* place;
    // Without a place there is nothing to test and nothing to free.
    if (getaddrinfo(host.c_str(), std::to_string(siptpAddressPort(address)).c_str(), &hints, &place)) return "";
    // isOpenHere goes first, because binding a port that this process holds would fail and blame
    // the host's own socket.
    std::string reason = isOpenHere(*place) ? "" : whyNotBound(*place);
    freeaddrinfo(place);
    return reason;
}

static bool isValidNow(CryX509Certificate* certificate) {
    Ref<CryX509Info> info = cryX509CertificateInfo(certificate);
    Ref<PbTime> now = pbTimeNow();
    return Ref(cryX509InfoValidFrom(info)) <= now && now <= Ref(cryX509InfoValidUntil(info));
}

// What a client has against the server's certificate. Empty when it is good.
static std::string whyNotTrusted(SiptpLocation* location, CryX509Stack* optionalStack) {
    if (!optionalStack) return "no certificate";
    Ref<CryX509Session> session = cryX509SessionCreate(optionalStack, nullptr);
    Ref<CryX509Identity> identity = cryX509SessionIdentity(session);
    Ref<CryX509Certificate> certificate = identity ? cryX509IdentityCertificate(identity) : nullptr;
    Ref<CryPkeyPrivate> key = identity ? cryX509IdentityPrivateKey(identity) : nullptr;
    if (!certificate) return "no certificate";
    if (!key) return "no private key";
    if (!cryX509CertificateCheckPrivateKey(certificate, key)) return "key and certificate don't match";
    // Checked apart from the validator, so that an expired certificate gets its own reason and not
    // just "not trusted".
    if (!isValidNow(certificate)) return "the certificate is not valid now";

    Ref<CryX509Validator> validator = cryX509ValidatorCreate(session, Ref(cryX509PolicyCreate()), certificate,
                                                             Ref(cryX509IdentityExtraCertificates(identity)), nullptr);
    Ref<PbSignal> end = pbSignalCreate();
    Ref<PbSignalable> signalable = pbSignalableCreateWithSignal(end);
    cryX509ValidatorEndAddSignalable(validator, signalable);
    // The validator's error is read only after it has ended.
    pbSignalWait(end);
    if (cryX509ValidatorError(validator)) return "the certificate is not trusted here";
    // Trust doesn't tell whose certificate it is: one for localhost may be trusted and still not
    // fit the host that was asked.
    if (!cryX509ValidatorCheckSans(validator, Ref(siptpLocationSans(location))))
        return "the certificate doesn't name " + pb::text(Ref(siptpLocationHost(location)));
    return "";
}

std::string whyUnreachable(SiptpLocation* location, CryX509Stack* optionalStack) {
    Ref<SiptpAddress> address = siptpLocationAddress(location);
    std::string reason = whyNoDescriptorIsFree();
    if (reason.empty()) reason = whyPortIsClosed(address);
    if (reason.empty() && sipbnTransportIsSecure(siptpAddressTransport(address)))
        reason = whyNotTrusted(location, optionalStack);
    return reason.empty() ? "no answer" : reason;
}
