/*
 * Gives callers a handle on a WebSocket connection and opens the client's side of one.
 * inwsChannelTryCreate builds the TCP channel, puts TLS on it for wss, and then starts the
 * connection; nearly all other functions check the handle through connectionOf and pass the call
 * on. The connection holds the state, the trace and the monitor, and it is counted separately from
 * the handle.
 */
#include "inws/channel/inws_channel.h"
#include "cry/cry.h"
#include "in/name/in_dns_idna.h"
#include "ins/base/ins_policy.h"
#include "inws/connection/inws_connection.h"
#include "inws/stack/inws_port.h"
#include "tr/tr_anchor.h"

struct InwsChannel : pb::Object<InwsChannel, inws___sort_INWS_CHANNEL> {
    Ref<InwsConnection> connection;

    explicit InwsChannel(InwsConnection* connection) : connection(connection) {}

    // The connection may have other holders, so the end of the handle must be told to it. This
    // also happens after a failed creation, when the connection was never started.
    ~InwsChannel() { connection->drop(); }
};

PB_DEFINE_TYPE(InwsChannel, inwsChannel, inws, INWS_CHANNEL);

New<InwsChannel> inws::createChannel(InwsConnection* connection) { return pb::make<InwsChannel>(connection); }

// What a client asks of the server. Null when there is no name that its certificate could show.
static New<InsPolicy> policyFor(InwsParameters* parameters) {
    Ref<PbString> host = inwsParametersHost(parameters);
    Ref<InAddress> address = inAddressTryCreateFromHost(host);
    bool isDomainName = !address && inDnsIdnaDomainNameOk(host);

    Ref<CryX509Sans> sans = inwsParametersSans(parameters);
    // Names set by the caller replace the host entirely. Only without them is the host itself the
    // name to show, as an IP address or as a DNS name.
    if (!sans || cryX509SansLength(sans) == 0) {
        if (!address && !isDomainName) return nullptr;
        sans = cryX509SansCreate();
        cryX509SansSet(&sans, Ref(address ? cryX509SanCreateIpAddress(address) : cryX509SanCreateDnsName(host)));
    }
    Ref<InsPolicy> policy = insPolicyCreate();
    insPolicySetAcceptableSans(&policy, sans);
    // The server name extension of TLS carries only DNS names, so nothing is sent for an IP
    // address. It is the host even when the caller has set other names.
    if (isDomainName) insPolicySetSniServerName(&policy, host);
    return policy;
}

// Returns the reason of a failure, or null.
static const char* openTransport(InwsStack* stack, InwsParameters* parameters, InTcpAddress* remoteAddress,
                                 TrAnchor* anchor, inws::Transport& transport) {
    bool isSecure = inwsParametersProtocol(parameters) == INWS_PROTOCOL_WSS;
    Ref<InStack> inStack = inws::inStackOf(stack);
    Ref<InsStack> insStack = inws::insStackOf(stack);
    // Null has a meaning only for wss, so it is tested together with isSecure below.
    Ref<InsPolicy> policy = isSecure ? policyFor(parameters) : nullptr;
    if (!inStack) return "inStack: null";
    if (isSecure && !insStack) return "insStack: null";
    if (isSecure && !policy) return "The host is no name that a certificate can show";

    // No local address or port is asked for.
    transport.tcp = inTcpChannelTryCreate(inStack, nullptr, nullptr, nullptr, IN_TCP_PORT_INVALID, remoteAddress,
                                          inws::tcpFlags, anchor);
    if (!transport.tcp) return "inTcpChannelTryCreate(): null";
    if (!isSecure) return nullptr;
    // TLS runs over the TCP channel just made, as the client. If this fails, the caller gives up
    // the TCP channel with the whole transport.
    transport.tls = insTlsChannelTryCreateWithTcpChannel(insStack, INS_MODE_CLIENT, policy, transport.tcp, anchor);
    return transport.tls ? nullptr : "insTlsChannelTryCreateWithTcpChannel(): null";
}

New<InwsChannel> inwsChannelTryCreate(InwsStack* stack, InwsParameters* parameters, InTcpAddress* remoteAddress,
                                      TrAnchor* optionalAnchor) {
    PB_CHECK( remoteAddress );
    Ref<InwsConnection> connection = pb::make<InwsConnection>();
    // Made before anything can fail, so that every way out destroys the channel and thereby drops
    // the connection.
    Ref<InwsChannel> channel = inws::createChannel(connection);
    // The caller's anchor gets the connection's trace first, so even a failed attempt can be found
    // from there.
    trAnchorComplete(optionalAnchor, connection->trace);
    Ref<TrAnchor> anchor = tr::anchor(connection->trace, TR_ANCHOR_USES);
    inwsStackTraceCompleteAnchor(stack, anchor);

    inws::Transport transport;
    if (const char* failure = openTransport(stack, parameters, remoteAddress, anchor, transport)) {
        tr::fail(connection->trace, "[inwsChannelTryCreate()] %lc", failure);
        return nullptr;
    }
    // Started only with a complete transport; the handshake and the outcome show later in the
    // state.
    connection->startAsClient(transport, parameters);
    return channel;
}

// The one place that refuses a null channel. The pointer is borrowed and holds for as long as the
// channel does.
static InwsConnection* connectionOf(InwsChannel* chan) {
    PB_CHECK( chan );
    return chan->connection;
}

void inwsChannelTraceCompleteAnchor(InwsChannel* chan, TrAnchor* anchor) {
    trAnchorComplete(anchor, connectionOf(chan)->trace);
}

New<InwsChannelState> inwsChannelState(InwsChannel* chan) {
    InwsConnection* connection = connectionOf(chan);
    // The monitor guards the reference while it is copied. The state it leads to never changes, so
    // the caller needs no lock.
    pb::Guard guard(connection->monitor);
    return connection->state;
}

PB_UPDATE(inwsChannel, chan, Update, connection->updateSignal, connection->monitor);

int inwsChannelCheckSans(InwsChannel* chan, CryX509Sans* sans) {
    PB_CHECK( sans );
    // Null for a plain ws connection, which therefore never passes the check.
    Ref<InsTlsChannel> tls = connectionOf(chan)->tlsChannel();
    return tls && insTlsChannelCheckSans(tls, sans);
}

int inws___ChannelIsAnonymousClient(InwsChannel* chan) {
    Ref<InsTlsChannel> tls = connectionOf(chan)->tlsChannel();
    // In server mode the peer is the client. Zero does not prove that a client has shown a
    // certificate, as it is also the answer for plain ws and for a channel that is itself the
    // client.
    return tls && insTlsChannelMode(tls) == INS_MODE_SERVER && !insTlsChannelHasPeerCertificate(tls);
}

New<InTcpChannel> inws___ChannelTcpChannel(InwsChannel* chan) { return connectionOf(chan)->tcpChannel(); }

int inwsChannelSend(InwsChannel* chan, InwsDataFrame* frame) {
    // Held here so that the bytes stay valid while send reads them.
    Ref<PbBuffer> payload = inwsDataFramePayload(frame);
    return connectionOf(chan)->send(pb::bytes(payload), inwsDataFrameFlags(frame) & INWS_DATA_FRAME_FLAG_FINAL);
}

New<InwsDataFrame> inwsChannelReceive(InwsChannel* chan) {
    Ref<PbBuffer> message;
    // The bytes are copied inside the call, since they are only lent to the function. If it is not
    // called, there is no message and the result is null.
    inws___ChannelReceiveMessage(chan, -1, [&](std::string_view bytes) { message = pb::buffer(bytes); });
    if (!message) return nullptr;
    Ref<InwsDataFrame> frame = inwsDataFrameCreate();
    // The connection delivers whole messages, so a received frame is always the last of its
    // message.
    inwsDataFrameSetFlags(&frame, INWS_DATA_FRAME_FLAG_FINAL);
    inwsDataFrameSetPayload(&frame, message);
    return frame;
}

int64_t inws___ChannelTrySendMessage(InwsChannel* chan, std::string_view message) {
    return connectionOf(chan)->trySend(message);
}

void inws___ChannelSendAddAlertable(InwsChannel* chan, PbAlertable* alertable) {
    PB_CHECK( alertable );
    connectionOf(chan)->sendAddAlertable(alertable);
}

int inws___ChannelReceiveMessage(InwsChannel* chan, int64_t maxMessageSize,
                                 const std::function<void(std::string_view message)>& func) {
    uint64_t limit = inws::largestMessageSize;
    // A caller can lower the module's limit but not raise it; -1 leaves it as it is.
    if (maxMessageSize != -1) limit = std::min(limit, uint64_t(maxMessageSize));
    return connectionOf(chan)->receive(limit, func);
}

void inwsChannelReceiveAddAlertable(InwsChannel* chan, PbAlertable* alertable) {
    PB_CHECK( alertable );
    connectionOf(chan)->receiveAddAlertable(alertable);
}

void inwsChannelReceiveDelAlertable(InwsChannel* chan, PbAlertable* alertable) {
    PB_CHECK( alertable );
    connectionOf(chan)->receiveDelAlertable(alertable);
}

// The handle stays valid afterwards, and the state can still be read.
void inwsChannelTerminate(InwsChannel* chan) { connectionOf(chan)->terminate(); }
