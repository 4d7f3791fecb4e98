/*
 * Tests DTLS sessions and channels in three settings: against the openssl command line tools,
 * against an OpenSSL end driven by the test, and against each other over in-memory pipes. The
 * fixture opens sessions, brings peers together and waits for channel events with a time limit.
 * Where loss, delay or disorder matter, two paths carry the packets between a client and a server,
 * and the test itself has to keep them moving. The tests cover keys, certificates and names,
 * repeated handshakes, closing, and the lifetime of sessions.
 */
#include <arpa/inet.h>
#include <map>
#include <set>
#include "ins/far_end.h"
#include "ins/wall_clock.h"
#include "rfc/rfc_base.h"
#include "support/network.h"
#include "support/trace.h"

using namespace std::chrono_literals;

namespace {
// The two profiles use the same key and salt lengths and differ in the authentication tag, so a
// peer that offers just one of them has nothing in common with a session that offers just the
// other.
constexpr int64_t cm80 = INS_DTLS_SRTP_PROFILE_AES_CM_128_HMAC_SHA1_80;
constexpr int64_t cm32 = INS_DTLS_SRTP_PROFILE_AES_CM_128_HMAC_SHA1_32;

Ref<InUdpAddress> localPort(int port) { return udpAddress("127.0.0.1", port); }

Ref<InsDtlsSrtpOptions> offering(int64_t profiles) {
    Ref<InsDtlsSrtpOptions> options = insDtlsSrtpOptionsCreate();
    insDtlsSrtpOptionsSetProfiles(&options, profiles);
    return options;
}

struct Dtls : Certified {
    // Each session gets a UDP channel of its own on a port that the stack chooses. By default it
    // takes the server's part.
    Ref<InsDtlsSession> session(InsStack* stack, InsDtlsSrtpOptions* srtp = nullptr,
                                int64_t flags = INS_DTLS_FLAG_SERVER) {
        Ref<InUdpChannel> udp = inUdpChannelTryCreate(network, nullptr, nullptr, nullptr, -1, 0, nullptr);
        return insDtlsSessionTryCreateWithUdpChannel(stack, flags, udp, srtp, nullptr);
    }

    static int portOf(InsDtlsSession* session) {
        return int(inUdpAddressPort(Ref(inUdpChannelLocalAddress(Ref(insDtlsSessionUdpChannel(session))))));
    }

    // Waits for a peer before asking, since listening itself does not block and gives null when
    // nobody is there.
    static Ref<InsDtlsChannel> nextChannel(InsDtlsSession* session) {
        Watch pending;
        insDtlsSessionListenAddAlertable(session, pending);
        EXPECT_TRUE(pending.wait());
        return insDtlsSessionListen(session);
    }

    // Lets the far end shake hands with the session, and returns the channel.
    static Ref<InsDtlsChannel> meet(FarEnd& farEnd, InsDtlsSession* session, InsPolicy* policy = nullptr) {
        farEnd.attach(Socket::udp());
        sockaddr_in address = {AF_INET, htons(uint16_t(portOf(session))), {htonl(INADDR_LOOPBACK)}, {}};
        // Connecting the far end's socket lets it send without naming a destination, and makes it
        // ignore datagrams from elsewhere.
        EXPECT_EQ(connect(farEnd.socket.descriptor(), reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        // Keeps OpenSSL from asking the socket for its MTU, which would replace the 1400 set next.
        SSL_set_options(farEnd.ssl(), SSL_OP_NO_QUERY_MTU);
        SSL_set_mtu(farEnd.ssl(), 1400);
        Ref<InsDtlsChannel> channel;
        // If the far end is a server, the handshake has to be begun here, so the channel must
        // exist before shakeHands(). Otherwise the far end's hello creates the channel, and it is
        // fetched from the session afterwards. In that case the policy is not used.
        if (SSL_is_server(farEnd.ssl()))
            channel = insDtlsChannelTryCreate(session, policy, localPort(farEnd.socket.port()), nullptr);
        farEnd.shakeHands();
        return channel ? channel : nextChannel(session);
    }

    // A channel becomes active when its handshake is over, whether it went well or not. The error
    // must therefore be looked at after the wait, and both together mean success.
    static bool isAccepted(InsDtlsChannel* channel) {
        Watch active;
        insDtlsChannelActiveAddSignalable(channel, active);
        EXPECT_TRUE(active.wait());
        return !insDtlsChannelError(channel);
    }

    // An end that comes with an error does not count, nor does one that takes too long.
    static bool endsWell(InsDtlsChannel* channel) {
        Watch end;
        insDtlsChannelEndAddSignalable(channel, end);
        return end.wait() && !insDtlsChannelError(channel);
    }

    static void send(InsDtlsChannel* channel, std::string_view bytes) {
        insDtlsChannelSend(channel, Ref(pb::buffer(bytes)));
    }

    static std::string receive(InsDtlsChannel* channel) {
        Watch readable;
        insDtlsChannelReceiveAddAlertable(channel, readable);
        // The text in place of a payload makes a comparison fail with a readable message when
        // nothing comes.
        return readable.wait() ? std::string(pb::bytes(Ref(insDtlsChannelReceive(channel)))) : "(nothing)";
    }

    // The keys and salts in the order in which OpenSSL exports them, in base 16.
    static std::string keyingMaterialOf(InsDtlsChannel* channel) {
        Ref<InsDtlsSrtpSetup> setup = insDtlsChannelDtlsSrtpSetup(channel);
        std::string client(pb::bytes(Ref(insDtlsSrtpSetupKeySaltSend(setup))));
        std::string server(pb::bytes(Ref(insDtlsSrtpSetupKeySaltReceive(setup))));
        // What a client sends with is the client's key, but a server sends with the server's.
        // Swapping makes both sides yield the same text.
        if (insDtlsChannelMode(channel) == INS_MODE_SERVER) std::swap(client, server);
        // Each part is a 16-byte key followed by a 14-byte salt. The export has both keys first
        // and then both salts, 16 + 16 + 14 + 14 = 60 bytes.
        std::string material = client.substr(0, 16) + server.substr(0, 16) + client.substr(16) + server.substr(16);
        return printed(rfcBaseEncodeToString(Ref(pb::buffer(material)), RFC_BASE_16));
    }
};

// The number of the handshake message that a datagram begins with, from 0. A message that is sent again keeps its
// number. -1 when the datagram begins with something else, or is encrypted.
int handshakeMessageIn(std::string_view datagram) {
    // A record header has 13 bytes: type, 2 of version, 2 of epoch, 6 of sequence number and 2 of
    // length. The handshake header follows with a type and a 3-byte length, so the message number
    // is at 17 and 18.
    constexpr size_t epochPlace = 3, numberPlace = DTLS1_RT_HEADER_LENGTH + 4;
    // Epoch 0 means that no keys are in use yet. The explicit length of 2 is needed, as a literal
    // of zero bytes would otherwise count as empty.
    bool isPlain = datagram.size() > numberPlace + 1 && datagram.substr(epochPlace, 2) == std::string_view("\0\0", 2);
    // Reads the low byte of the number, which is enough for the few messages of a handshake.
    return isPlain && datagram[0] == SSL3_RT_HANDSHAKE ? datagram[numberPlace + 1] : -1;
}

// Carries datagrams from one pipe to another. It holds each back for 20 ms, and may lose some or let some fall behind.
struct Path {
    InsDtlsIo* from;
    InsDtlsIo* to;
    // The address from which the receiving side believes the packets to come.
    Ref<InUdpAddress> sender;
    // Each entry costs one datagram, so {6, 6, 6} loses message 6 three times and lets the fourth
    // through.
    std::multiset<int> toLose = {};  // by the handshake message that they begin with
    int64_t dataDelay = 0;           // every other data record takes so many milliseconds more
    int dataCount = 0;
    // Packets with the same arrival time keep the order in which they were added.
    std::multimap<int64_t, Ref<InUdpPacket>> underWay = {};  // by the time of their arrival

    void carry() {
        while (Ref<InUdpPacket> packet = insDtlsIoSendRead(from)) {
            // On a packet being sent, the remote address is the destination. The receiver expects
            // the sender there, so it is replaced on the way.
            inUdpPacketSetRemoteAddress(&packet, sender);
            Ref<PbBuffer> payload = inUdpPacketPayload(packet);
            bool isData = pb::bytes(payload).front() == SSL3_RT_APPLICATION_DATA;
            // The count goes up for data records only, so handshake messages are never delayed and
            // do not shift which data record is late.
            bool isLate = isData && ++dataCount % 2 == 0;
            auto lost = toLose.find(handshakeMessageIn(pb::bytes(payload)));
            // Erasing by iterator removes a single entry, where erasing by number would remove the
            // repeated ones too. A datagram that is no plain handshake message gives -1, which no
            // test puts into toLose.
            if (lost != toLose.end()) toLose.erase(lost);
            else underWay.emplace(pbTimestamp() + 20 + (isLate ? dataDelay : 0), packet);
        }
        // Delivers what is due. The map is sorted by time, so the first packet that is not yet due
        // ends the loop.
        for (; !underWay.empty() && underWay.begin()->first <= pbTimestamp(); underWay.erase(underWay.begin()))
            insDtlsIoReceiveWrite(to, underWay.begin()->second);
    }
};

// A client and a server on one stack, and the paths between them.
struct Line {
    // The pipes must stay declared ahead of the sessions and paths, which use them when they are
    // initialized in the order of declaration.
    Ref<InsDtlsIo> clientPipe = insDtlsIoCreate();
    Ref<InsDtlsIo> serverPipe = insDtlsIoCreate();
    Ref<InsDtlsSession> client;
    Ref<InsDtlsSession> server;
    // The server sees its peer as port 1 and the client sees its own as port 2. No socket has
    // these ports; they only have to agree with the address that connect() uses.
    Path there = {clientPipe, serverPipe, localPort(1)};
    Path back = {serverPipe, clientPipe, localPort(2)};

    Line(InsStack* stack, InStack* network)
        : client(insDtlsSessionTryCreateWithIo(stack, 0, network, clientPipe, offering(cm80), nullptr)),
          server(insDtlsSessionTryCreateWithIo(stack, INS_DTLS_FLAG_SERVER, network, serverPipe, offering(cm80),
                                               nullptr)) {}

    Ref<InsDtlsChannel> connect() { return insDtlsChannelTryCreate(client, nullptr, localPort(2), nullptr); }

    // Packets move only when carry() is called, so waiting for anything that depends on the other
    // side has to go through here or keep another carrier running.
    bool carryUntil(auto isTrue, std::chrono::milliseconds limit = patience) {
        return eventually(
            [&] {
                there.carry();
                back.carry();
                return isTrue();
            },
            limit);
    }
};
}  // namespace

TEST_F(Dtls, DerivesTheSameKeysAsTheCommandLineTools) {
    NEEDS_OWN_NETWORK();
    const std::string options =
        " -dtls1_2 -use_srtp SRTP_AES128_CM_SHA1_32 -keymatexport EXTRACTOR-dtls_srtp"
        " -keymatexportlen 60 -cert " +
        theirs.certificateFile + " -key " + theirs.keyFile;
    TraceRecord trace;
    Ref<InsDtlsSession> builtin = session(Ref(ins___StackBuiltinDtlsSrtp()), offering(0xF));
    Program client("exec openssl s_client -connect 127.0.0.1:" + std::to_string(portOf(builtin)) + options);
    Program server("exec openssl s_server -accept 127.0.0.1:4433" + options);
    // The first hello should not be sent before the tool is listening.
    ASSERT_TRUE(server.waitForOutput("ACCEPT"));
    Ref<InsDtlsChannel> toServer = insDtlsChannelTryCreate(builtin, nullptr, localPort(4433), nullptr);

    // One session plays both parts: it is the server for the first program and the client of the
    // second. The keys are thus compared with the tool's in both directions.
    for (auto [program, channel] : {std::pair(&client, nextChannel(builtin)), {&server, toServer}}) {
        // The handshake may still be under way. The channel has to keep the data and send it once
        // there are keys.
        send(channel, "sent early");
        ASSERT_TRUE(isAccepted(channel));
        EXPECT_EQ(insDtlsSrtpSetupProfile(Ref(insDtlsChannelDtlsSrtpSetup(channel))), cm32);
        EXPECT_TRUE(program->waitForOutput("Keying material: " + keyingMaterialOf(channel))) << program->output();
        EXPECT_TRUE(program->waitForOutput("sent early"));
        program->write("an answer");
        EXPECT_EQ(receive(channel), "an answer");
    }
    // The setup is traced, but the keys in it must not appear there.
    EXPECT_TRUE(trace.has("insDtlsSrtpSetup"));
    EXPECT_FALSE(trace.has("keySalt"));
}

TEST_F(Dtls, LetsInAPeerOnlyWhenPathNamesAndProfileHold) {
    CertificateAuthority otherAuthority("other");
    const Credentials stranger = otherAuthority.issue("stranger", "DNS:theirs.test");
    const Credentials expired = authority.issue("expired", "DNS:theirs.test", "-days 1");
    // One day of validity and a clock set 25 hours ahead make the certificate expired.
    WallClock clock(25h);
    const SSL_METHOD* client = DTLS_client_method();
    const SSL_METHOD* server = DTLS_server_method();

    const struct {
        const SSL_METHOD* role;
        const Credentials* presented;
        // The flag switches off a part of the checking. The name is the one demanded of the peer.
        std::string flag, name;
        bool isAccepted;
        // The far end offers cm80 alone, so the case with cm32 leaves no common profile and must
        // fail although certificate and name are right.
        int64_t profile = cm80;
    } cases[] = {
        {server, &theirs, "", "theirs.test", true},
        {server, &theirs, "", "other.test", false},
        {server, &theirs, "", "theirs.test", false, cm32},
        {server, &stranger, "", "theirs.test", false},
        {server, &stranger, "DONT_VALIDATE_SERVER", "other.test", true},
        {client, &theirs, "", "theirs.test", true},
        {client, &stranger, "", "theirs.test", false},
        {client, &stranger, "DONT_VALIDATE_CLIENT", "other.test", true},
        {client, &expired, "", "theirs.test", false},
        {client, &expired, "DONT_VALIDATE_CLIENT", "other.test", true},
        {client, nullptr, "", "theirs.test", false},
        {client, nullptr, "DONT_DEMAND_CLIENT", "other.test", true},
    };

    for (const auto& one : cases) {
        SCOPED_TRACE(testing::Message() << "case " << &one - cases);
        FarEnd farEnd(one.role);
        SSL_set_tlsext_use_srtp(farEnd.ssl(), "SRTP_AES128_CM_SHA1_80");
        if (one.presented) farEnd.present(*one.presented);
        Ref<InsDtlsSession> local = session(stack(certificateFlag(one.flag)), offering(one.profile));
        // The policy reaches the channel only where the far end is the server. For the other cases
        // the name is tried by the check of the names below.
        Ref<InsDtlsChannel> channel = meet(farEnd, local, policyAccepting(one.name));
        EXPECT_EQ(isAccepted(channel), one.isAccepted);
        // The names must give the same answer as the channel. Where validation is off,
        // "other.test" passes although the peer does not have it, and on a failed channel even the
        // right name is refused.
        EXPECT_EQ(insDtlsChannelCheckSans(channel, sansOf({one.name})), one.isAccepted);
        if (one.isAccepted) continue;
        // A peer that is turned away should learn of it, by a close_notify or by a handshake that
        // fails on its side.
        EXPECT_TRUE(farEnd.waitForCloseNotify() || farEnd.hasFailed) << "the far end is not told";
    }
}

TEST_F(Dtls, ChecksTheNamesOfAResumedSessionToo) {
    for (auto [trustedName, isTrusted] : {std::pair("theirs.test", true), {"other.test", false}}) {
        Ref<CryX509StackOptions> keys = x509Options(ours, {authority.own});
        // The trusted names sit in the certificate options here, so they apply to peers that come
        // in without a policy.
        cryX509StackOptionsSetTrustedSans(&keys, sansOf({trustedName}));
        Ref<InsDtlsSession> server = session(tlsStack(Ref(cryX509StackCreate(keys, nullptr))), offering(cm80));
        FarEnd first(DTLS_client_method());
        FarEnd second(DTLS_client_method());
        first.present(theirs);
        for (FarEnd* farEnd : {&first, &second}) SSL_set_tlsext_use_srtp(farEnd->ssl(), "SRTP_AES128_CM_SHA1_80");
        Ref<InsDtlsChannel> channel = meet(first, server);
        EXPECT_EQ(isAccepted(channel), isTrusted);

        // Hands the first connection's session to the second far end, which presents no
        // certificate of its own. A resumed handshake does not transfer one either, so the names
        // must be checked from what the session remembers.
        SSL_set_session(second.ssl(), SSL_get0_session(first.ssl()));
        Ref<InsDtlsChannel> again = meet(second, server);
        EXPECT_EQ(isAccepted(again), isTrusted);
        // Makes sure that this was a resumption, as a full handshake would prove nothing here.
        EXPECT_TRUE(insDtlsChannelSessionReused(again));
    }
}

TEST_F(Dtls, ShowsNewPeersTheCertificateThatTheStackHasNow) {
    Ref<CryX509Stack> keys = x509Stack(ours, {authority.own});
    Ref<InsDtlsSession> local = session(tlsStack(keys, withoutClientCertificates));
    for (const Credentials* present : {&ours, &theirs}) {
        cryX509StackSetOptions(keys, x509Options(*present, {authority.own}));
        // New options take effect some time after the call, so the test waits until the session
        // shows the certificate.
        ASSERT_TRUE(eventually(
            [&] { return cryX509CertificateEquals(Ref(insDtlsSessionCertificate(local)), certificateOf(*present)); }));
        FarEnd farEnd(DTLS_client_method());
        Ref<InsDtlsChannel> channel = meet(farEnd, local);
        ASSERT_TRUE(isAccepted(channel));
        // Looks at what the peer was really shown, not at what the session reports.
        EXPECT_EQ(X509_cmp(SSL_get0_peer_certificate(farEnd.ssl()),
                           cry___X509CertificatePeekOpensslX509(certificateOf(*present))),
                  0);
    }
}

TEST_F(Dtls, ShowsThePeerOfACallTheCertificateThatWasAnnounced) {
    Ref<CryX509Stack> keys = x509Stack(ours, {authority.own});
    Ref<InsStack> renewed = tlsStack(keys, withoutClientCertificates);
    Ref<InsDtlsSession> ofCall = session(renewed, offering(cm80));
    // This session was created with SRTP options. Unlike the one in the previous test, it has to
    // keep the certificate it had at the start, since the other side may have been told of it
    // already.
    Ref<CryX509Certificate> announced = insDtlsSessionCertificate(ofCall);
    Ref<InsDtlsOpensslCtx> before = ins___StackDtlsOpensslCtx(renewed);
    cryX509StackSetOptions(keys, x509Options(theirs, {authority.own}));
    // Waits until the stack has built a new context. Without this the test could pass merely
    // because nothing had changed yet.
    ASSERT_TRUE(eventually([&] { return Ref(ins___StackDtlsOpensslCtx(renewed)) != before; }));

    FarEnd farEnd(DTLS_client_method());
    SSL_set_tlsext_use_srtp(farEnd.ssl(), "SRTP_AES128_CM_SHA1_80");
    EXPECT_TRUE(isAccepted(meet(farEnd, ofCall)));
    X509* shown = SSL_get0_peer_certificate(farEnd.ssl());
    EXPECT_EQ(X509_cmp(shown, cry___X509CertificatePeekOpensslX509(announced)), 0);
}

TEST_F(Dtls, RepeatsLostFlights) {
    // The client's second hello; the server's last flight; that one three times.
    using Messages = std::multiset<int>;
    for (auto [ofClient, ofServer] : {std::pair(Messages{1}, Messages{}), {{}, {6}}, {{}, {6, 6, 6}}}) {
        Line line(stack("dtlsMaxDatagram 100000; dtlsDebug true; dtlsRenegotiateInterval 1"), network);
        // Number 0 is the client's first hello and 1 the second, which carries the server's
        // cookie.
        line.there.toLose = ofClient;
        line.back.toLose = ofServer;
        Ref<InsDtlsChannel> channel = line.connect();
        ASSERT_TRUE(line.carryUntil([&] { return insDtlsChannelActive(channel); }));
        // Proves that the messages were met and lost. Otherwise the handshake would have had
        // nothing to repeat.
        EXPECT_TRUE(line.there.toLose.empty() && line.back.toLose.empty());
        ASSERT_FALSE(insDtlsChannelError(channel));
        Ref<InsDtlsChannel> accepted = nextChannel(line.server);
        ASSERT_TRUE(isAccepted(accepted));
        EXPECT_EQ(keyingMaterialOf(channel), keyingMaterialOf(accepted));
    }
}

TEST_F(Dtls, FailsAHandshakeThatAClockSetBackHasStopped) {
    Line line(stack(), network);
    line.there.toLose = {1};
    Ref<InsDtlsChannel> channel = line.connect();
    // The clock may move only after the hello has been lost, when the client is waiting to send it
    // again.
    ASSERT_TRUE(line.carryUntil([&] { return line.there.toLose.empty(); }));
    // With the clock an hour back, the moment for the repetition is an hour away. The handshake
    // must then fail and not hang.
    WallClock clock(-1h);
    ASSERT_TRUE(line.carryUntil([&] { return insDtlsChannelActive(channel); }));
    EXPECT_TRUE(insDtlsChannelError(channel));
}

TEST_F(Dtls, KeepsAPeerWhoseDataIsOvertakenByANewHandshake) {
    Line line(stack("dtlsRenegotiateInterval 1"), network);
    // Every other data record takes 30 ms and not 20, so a handshake message sent up to 10 ms
    // after it arrives first.
    line.there.dataDelay = line.back.dataDelay = 10;
    Ref<InsDtlsChannel> client = line.connect();
    ASSERT_TRUE(line.carryUntil([&] { return insDtlsChannelActive(client); }));
    Ref<InsDtlsChannel> server = nextChannel(line.server);
    for (int round = 0; round < 3; ++round) {
        Watch update;
        insDtlsChannelUpdateAddSignalable(server, update);
        // Sends from both sides at each turn until the server reports new keys, so that data is on
        // its way whenever the handshake begins.
        ASSERT_TRUE(line.carryUntil([&] {
            send(client, "from the client");
            send(server, "from the server");
            return update.isTold();
        }));
        ASSERT_FALSE(insDtlsChannelError(server));
        ASSERT_FALSE(insDtlsChannelError(client));
        EXPECT_EQ(receive(client), "from the server");
        EXPECT_EQ(receive(server), "from the client");
    }
}

TEST_F(Dtls, WorksOffMoreDatagramsThanOneRunTakes) {
    constexpr int many = 1000;
    Line line(stack(), network);
    Ref<InUdpPacket> rubbish = inUdpPacketCreateWithPayload(localPort(9), Ref(pb::buffer("rubbish")));
    // Fills the pipe before the hello is sent. The session must come back by itself for the rest,
    // since no further packet arrives to wake it.
    for (int i = 0; i < many; ++i) insDtlsIoReceiveWrite(line.serverPipe, rubbish);
    Ref<InsDtlsChannel> channel = line.connect();
    // Only the way to the server is carried. The answer stays in the server's pipe, where it can
    // be seen, until the carrier below takes it.
    auto isAnswered = [&] {
        line.there.carry();
        return insDtlsIoSendReadable(line.serverPipe);
    };
    ASSERT_TRUE(eventually(isAnswered)) << "the one hello gets no answer";

    // No handshake has ended yet, so the channel has to hold all of these and keep their order.
    for (int i = 0; i < many; ++i) send(channel, std::to_string(i));
    // Receiving blocks this thread, so another one keeps the packets moving. It is declared after
    // line and is therefore stopped and joined before the pipes go away.
    std::jthread carrier([&](std::stop_token stop) { line.carryUntil([&] { return stop.stop_requested(); }); });
    Ref<InsDtlsChannel> accepted = nextChannel(line.server);
    for (int i = 0; i < many; ++i) ASSERT_EQ(receive(accepted), std::to_string(i));
}

TEST_F(Dtls, GetsNewKeysWhenTheServerAsksForThem) {
    Ref<InsStack> both = stack("dtlsRenegotiateInterval 1");
    Ref<InsDtlsSession> server = session(both, offering(cm80));
    Ref<InsDtlsChannel> client =
        insDtlsChannelTryCreate(session(both, offering(cm80)), nullptr, localPort(portOf(server)), nullptr);
    Ref<InsDtlsChannel> accepted = nextChannel(server);
    ASSERT_TRUE(isAccepted(client));
    ASSERT_TRUE(isAccepted(accepted));
    send(client, "ready");  // shows the server that the first handshake has ended here, too
    EXPECT_EQ(receive(accepted), "ready");

    for (int round = 0; round < 2; ++round) {
        std::string before = keyingMaterialOf(accepted);
        Watch update;
        insDtlsChannelUpdateAddSignalable(accepted, update);
        ASSERT_TRUE(update.wait());
        EXPECT_NE(keyingMaterialOf(accepted), before);
        // The two sides do not change their keys at the same moment, so the client's are given
        // time to catch up.
        EXPECT_TRUE(eventually([&] { return keyingMaterialOf(client) == keyingMaterialOf(accepted); }));
        send(client, "still there");
        EXPECT_EQ(receive(accepted), "still there");
    }
}

TEST_F(Dtls, ChecksTheNamesAgainAfterANewHandshake) {
    // Has the name that the policy demands and a further one, by which the new certificate can be
    // told from the old.
    const Credentials renewed = authority.issue("renewed", "DNS:theirs.test,DNS:new.test");
    FarEnd farEnd(DTLS_server_method());
    farEnd.present(theirs);
    Ref<InsDtlsChannel> channel = meet(farEnd, session(stack()), policyAccepting("theirs.test"));
    ASSERT_TRUE(isAccepted(channel));
    // The watch is set up before the new handshake, so that its end cannot be missed. The result
    // is true for a failed handshake as well, because the channel reports that as an update too.
    auto comeBackAs = [&](const Credentials& credentials) {
        Watch update;
        insDtlsChannelUpdateAddSignalable(channel, update);
        farEnd.present(credentials);
        SSL_renegotiate(farEnd.ssl());
        EXPECT_TRUE(eventually([&] { return farEnd.poll().empty() && !SSL_renegotiate_pending(farEnd.ssl()); }));
        farEnd.send("data");
        return update.wait();
    };

    ASSERT_TRUE(comeBackAs(renewed));
    EXPECT_TRUE(insDtlsChannelCheckSans(channel, sansOf({"new.test"})));
    EXPECT_EQ(receive(channel), "data");
    // This certificate does not meet the policy that admitted the channel. The new handshake must
    // end the channel, and the data sent after it must not be handed out.
    ASSERT_TRUE(comeBackAs(ours));
    EXPECT_TRUE(insDtlsChannelError(channel));
    EXPECT_TRUE(isNull(insDtlsChannelReceive(channel)));
}

TEST_F(Dtls, SurvivesWhatDoesNoHarm) {
    Ref<InsDtlsSession> server = session(stack(withoutClientCertificates));
    Socket stranger = Socket::udp();
    // An empty datagram, and one that starts like a handshake record but goes on with nonsense.
    // Neither may create a channel, as the listening below shows.
    for (std::string rubbish : {"", "\x16\xfe\xfd rubbish that is longer than a header"})
        stranger.sendTo(rubbish, portOf(server));
    FarEnd farEnd(DTLS_client_method());
    Ref<InsDtlsChannel> channel = meet(farEnd, server);
    ASSERT_TRUE(isAccepted(channel));
    EXPECT_TRUE(isNull(insDtlsSessionListen(server)));

    // This time the rubbish comes from the address of a known peer and so reaches its channel,
    // which must drop it and stay alive.
    for (std::string rubbish : {"", "rubbish"}) farEnd.socket.sendTo(rubbish, portOf(server));
    farEnd.send("heard");
    EXPECT_EQ(receive(channel), "heard");
    // A record holds at most 16384 bytes. Neither the empty send nor the one that is a byte too
    // long goes out, and only the 3 bytes arrive.
    for (size_t length : {0, 16385, 3}) send(channel, pattern(length));
    // What was sent before is delivered ahead of the close_notify.
    insDtlsChannelTerminate(channel);
    ASSERT_TRUE(farEnd.waitForCloseNotify());
    EXPECT_EQ(farEnd.received, pattern(3));

    // Makes the far end forget the close_notify it received, so that it can send once more and
    // does not answer. The channel has to end without that answer.
    SSL_set_shutdown(farEnd.ssl(), 0);
    farEnd.send("was under way");
    EXPECT_TRUE(endsWell(channel)) << "after a second, without an answer";
}

TEST_F(Dtls, AnswersCloseNotify) {
    FarEnd farEnd(DTLS_client_method());
    Ref<InsDtlsChannel> channel = meet(farEnd, session(stack(withoutClientCertificates)));
    farEnd.send("last");
    SSL_shutdown(farEnd.ssl());
    EXPECT_TRUE(endsWell(channel));
    // Data that came before the close_notify can still be fetched after the channel has ended.
    EXPECT_EQ(receive(channel), "last");
    EXPECT_TRUE(farEnd.waitForCloseNotify());
}

TEST_F(Dtls, TakesACookieOnlyFromTheAddressThatGotIt) {
    Ref<InsDtlsSession> server = session(stack());
    Socket relay = Socket::udp();
    Ref<InsDtlsSession> client = session(stack());
    Ref<InsDtlsChannel> channel = insDtlsChannelTryCreate(client, nullptr, localPort(relay.port()), nullptr);
    Socket owner = Socket::udp();
    // The server sees the client's first hello come from owner and ties the cookie to that
    // address. The answer then goes back through relay, which draws the second hello, with the
    // cookie, from the client.
    owner.sendTo(relay.receiveFrom().bytes, portOf(server));
    relay.sendTo(owner.receiveFrom().bytes, portOf(client));
    std::string helloWithCookie = relay.receiveFrom().bytes;

    Socket thief = Socket::udp();
    // The thief goes first. If its cookie were accepted, its channel would be the first one that
    // the session hands out.
    thief.sendTo(helloWithCookie, portOf(server));
    owner.sendTo(helloWithCookie, portOf(server));
    EXPECT_EQ(inUdpAddressPort(Ref(insDtlsChannelRemoteAddress(nextChannel(server)))), owner.port());
}

TEST_F(Dtls, EndsASessionWhenItsLastChannelIsGone) {
    Ref<InsDtlsSession> local = session(stack(), nullptr, 0);
    EXPECT_TRUE(cryX509CertificateEquals(Ref(insDtlsSessionCertificate(local)), certificateOf(ours)));
    FarEnd farEnd(DTLS_server_method());
    farEnd.present(theirs);
    Ref<InsDtlsChannel> channel = meet(farEnd, local);
    ASSERT_TRUE(isAccepted(channel));
    // There can be one channel for each remote address, so a second one to the same peer is
    // refused.
    EXPECT_TRUE(isNull(insDtlsChannelTryCreate(local, nullptr, localPort(farEnd.socket.port()), nullptr)));
    // Waits until the refused channel is gone, leaving one. Its removal must not take away the
    // route to the first, which the next datagram checks.
    EXPECT_TRUE(eventually([] { return pbSortObjects(ins___DtlsChannelImpSort()) == 1; }));
    farEnd.send("still routed");
    EXPECT_EQ(receive(channel), "still routed");

    insDtlsSessionTerminate(local);
    EXPECT_TRUE(isNull(insDtlsChannelTryCreate(local, nullptr, localPort(9), nullptr)));
    EXPECT_TRUE(farEnd.waitForCloseNotify());
    SSL_shutdown(farEnd.ssl());
    EXPECT_TRUE(endsWell(channel));
    // The session stays until the last channel is released, not merely ended.
    EXPECT_FALSE(insDtlsSessionEnd(local));
    channel = nullptr;
    EXPECT_TRUE(eventually([&] { return insDtlsSessionEnd(local); }));
}

TEST_F(Dtls, TerminatesWaitingChannelsWithTheSessionsHandle) {
    Ref<InsDtlsSession> server = session(stack());
    // The handle of the client's session is gone after this line. Its channel keeps the session
    // alive.
    Ref<InsDtlsChannel> client = insDtlsChannelTryCreate(session(stack()), nullptr, localPort(portOf(server)), nullptr);
    ASSERT_TRUE(isAccepted(client));
    // The server's channel was never fetched, so nobody else could close it. Releasing the session
    // has to do that, or the client would not see an end.
    server = nullptr;
    EXPECT_TRUE(endsWell(client));
    client = nullptr;
    EXPECT_TRUE(eventually([] { return pbSortObjects(ins___DtlsSessionImpSort()) == 0; }));
}

TEST_F(Dtls, NeedsAContextButNoIdentity) {
    // The options name a certificate stack that does not exist, so there is no context to work
    // with. Default options do give one, only without a certificate.
    EXPECT_FALSE(session(Ref(insStackCreate(Ref(insStackOptionsRestore(store("cryX509StackName missing"))), nullptr))));
    EXPECT_FALSE(insDtlsSessionHasCertificate(session(Ref(insStackCreate(Ref(insStackOptionsCreate()), nullptr)))));
}
