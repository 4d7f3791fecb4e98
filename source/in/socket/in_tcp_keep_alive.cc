#include "in/socket/in_tcp_keep_alive.h"
#include <netinet/tcp.h>
#include <algorithm>
#include "in/endpoint/in_tcp_flags.h"
#include "in/endpoint/in_tcp_options.h"
#include "in/socket/in_socket.h"

namespace in {
// For how many milliseconds a peer that was connected to may acknowledge nothing, or make no room for what is to be
// sent. No SIP transaction waits longer. The system alone would take a quarter of an hour to notice that a server has
// vanished, and for so long everything would still be sent there.
constexpr int timeToAcknowledge = 32'000;

// The same for a peer that has connected to us, while it is watched. Our own network may be down, and then everybody
// seems to be gone.
constexpr int timeToReturn = 5 * 60'000;

// 0 when it is off.
static int keepAliveSeconds(InOptions* options, int64_t flags) {
    constexpr int64_t maxSeconds = 32767;  // the system refuses more, and would keep its two hours
    Ref<InTcpOptions> tcpOptions = inOptionsTcpOptions(options);
    if (!(flags & IN_TCP_FLAG_KEEP_ALIVE) && !inTcpOptionsKeepAliveEnabled(tcpOptions)) return 0;
    int64_t milliseconds = std::min(inTcpOptionsKeepAliveTime(tcpOptions), maxSeconds * 1000);
    return int((milliseconds + 999) / 1000);
}

// Where the peer has been silent for longer already, setting TCP_KEEPIDLE asks it at once, and the next question comes
// after the interval that holds by then. So the interval is set first.
static void ask(int descriptor, int silentSeconds, int intervalSeconds) {
    setOption(descriptor, SOL_SOCKET, SO_KEEPALIVE, 1);
    setOption(descriptor, IPPROTO_TCP, TCP_KEEPINTVL, intervalSeconds);
    setOption(descriptor, IPPROTO_TCP, TCP_KEEPIDLE, silentSeconds);
}

void setKeepAlive(int descriptor, InOptions* options, int64_t flags, bool isOutgoing) {
    if (isOutgoing) limitSilence(descriptor, options, flags, isOutgoing);
    if (int seconds = keepAliveSeconds(options, flags); seconds > 0) ask(descriptor, seconds, seconds);
}

void limitSilence(int descriptor, InOptions* options, int64_t flags, bool isOutgoing, int64_t excused) {
    // This also ends a connection whose keep-alive probes are not answered. One of them may get lost.
    int64_t timeout = isOutgoing ? std::max(timeToAcknowledge, 3'000 * keepAliveSeconds(options, flags)) : timeToReturn;
    setOption(descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, int(std::min<int64_t>(timeout + excused, INT32_MAX)));
}

static tcp_info infoOf(int descriptor) {
    tcp_info info = {};
    socklen_t length = sizeof info;
    getsockopt(descriptor, IPPROTO_TCP, TCP_INFO, &info, &length);
    return info;
}

static int64_t silenceOf(const tcp_info& info) { return std::min(info.tcpi_last_ack_recv, info.tcpi_last_data_recv); }

void askOften(int descriptor, InOptions* options, int64_t flags, bool isOutgoing) {
    limitSilence(descriptor, options, flags, isOutgoing, silenceOf(infoOf(descriptor)));
    ask(descriptor, 2, 1);
}

void askAsConfigured(int descriptor, InOptions* options, int64_t flags, bool isOutgoing) {
    setOption(descriptor, SOL_SOCKET, SO_KEEPALIVE, 0);
    setOption(descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, 0);
    setKeepAlive(descriptor, options, flags, isOutgoing);
}

bool hasDataUnderWay(int descriptor) { return infoOf(descriptor).tcpi_unacked > 0; }

int64_t timeWithoutAnswer(int descriptor) {
    constexpr int64_t leastTime = 5000;
    constexpr int64_t longTime = 4 * 60'000;
    tcp_info info = infoOf(descriptor);

    // While data waits, the system sends that in place of questions, or asks for room, and either ever more rarely, in
    // the end every two minutes. So a short silence alone says nothing. On a bad link, two questions in a row often get
    // lost, and the last may have left just now. After 256 questions, the system begins to count anew.
    int64_t silence = silenceOf(info);
    bool wasAsked = info.tcpi_probes >= 4 || info.tcpi_retransmits >= 2 || silence >= longTime;
    return wasAsked && silence >= leastTime ? silence : 0;
}
}  // namespace in
