/*
 * Runs TLS channels against OpenSSL on loopback connections, through handshake, transfer and
 * close. A test configures a FarEnd, lets meet() or establish() connect a channel in the opposite
 * role, and then drives both sides. The far end moves only when a test calls it, while the channel
 * works by itself and reports through signals and alerts. The far end therefore has to shake hands
 * before a test waits for the channel, and it needs a thread of its own where the test blocks in
 * the channel meanwhile. Outcomes are read from the channel's error and end states, from what the
 * far end receives, and from the trace.
 */
#include <openssl/provider.h>
#include <list>
#include "ins/far_end.h"
#include "ins/wall_clock.h"
#include "support/network.h"
#include "support/probe.h"
#include "support/trace.h"

using namespace std::literals;

namespace {
// The helpers pass the channel as a plain pointer, and the caller's Ref keeps it alive. Dropping
// the last Ref gives up the connection, so a test holds on to the channel as long as it needs the
// far end to be served.
struct Tls : Certified {
    Ref<InsTlsChannelListener> listen(InsStack* stack) {
        return insTlsChannelListenerTryCreate(stack, network, nullptr, nullptr, nullptr, -1, 0, nullptr);
    }

    // The tests ask the listener for its port after it has been made, so none of them has to agree
    // on a fixed number.
    static int portOf(InsTlsChannelListener* listener) {
        return int(inTcpAddressPort(Ref(insTlsChannelListenerLocalAddress(listener))));
    }

    static Ref<InsTlsChannelProposal> nextProposal(InsTlsChannelListener* listener) {
        Ref<InsTlsChannelProposal> proposal;
        // The assignment is meant: each round stores what the listener has, and null lets the
        // waiting go on. A caller gets null if no connection arrives in time.
        EXPECT_TRUE(eventually([&] { return proposal = insTlsChannelListenerListen(listener); }));
        return proposal;
    }

    // Gives null when the stack has no context. The policy and the address mapping may be left
    // out.
    Ref<InsTlsChannel> connect(InsStack* stack, int port, InsPolicy* policy = nullptr, InMapStack* nat = nullptr) {
        Ref<InTcpAddress> address = tcpAddress("127.0.0.1", port);
        return insTlsChannelTryCreate(stack, policy, network, nullptr, nat, nullptr, -1, address, 0, nullptr);
    }

    // A channel in the role that the far end leaves to it. The handshake has yet to be made.
    Ref<InsTlsChannel> meet(FarEnd& farEnd, InsStack* stack, InsPolicy* policy = nullptr) {
        // The channel connects before the far end accepts, which works because the kernel
        // completes a TCP connection to a listening socket without waiting for accept.
        if (SSL_is_server(farEnd.ssl())) {
            Socket listener = Socket::listen();
            Ref<InsTlsChannel> channel = connect(stack, listener.port(), policy);
            farEnd.attach(listener.accept());
            return channel;
        }
        Ref<InsTlsChannelListener> listener = listen(stack);
        farEnd.attach(Socket::connect(portOf(listener)));
        return insTlsChannelProposalAccept(nextProposal(listener), policy);
    }

    // Waits for the outcome of the handshake.
    static bool isAccepted(InsTlsChannel* channel) {
        // The channel becomes active after a failed handshake too, so the signal only says that
        // the outcome is known. The error state then tells which outcome it is.
        Watch active;
        insTlsChannelActiveAddSignalable(channel, active);
        EXPECT_TRUE(active.wait());
        return !insTlsChannelError(channel);
    }

    // The far end shakes hands first because nothing else drives it. Waiting for the channel
    // before that would wait for an answer that is never sent.
    Ref<InsTlsChannel> establish(FarEnd& farEnd) {
        farEnd.present(theirs);
        Ref<InsTlsChannel> channel = meet(farEnd, stack());
        EXPECT_TRUE(farEnd.shakeHands());
        EXPECT_TRUE(isAccepted(channel));
        return channel;
    }

    // The server's request leaves with the next bytes that it sends.
    Ref<InsTlsChannel> establishAndAskForNewKeys(FarEnd& server) {
        // TLS 1.3 has no renegotiation, so the version has to be limited before the first
        // handshake. SSL_renegotiate() itself sends nothing here: a test must still call send() or
        // poll() on the server.
        SSL_set_max_proto_version(server.ssl(), TLS1_2_VERSION);
        Ref<InsTlsChannel> channel = establish(server);
        SSL_renegotiate(server.ssl());
        return channel;
    }

    static int64_t send(InsTlsChannel* channel, std::string_view bytes) {
        return insTlsChannelSend(channel, Ref(pb::buffer(bytes)), 0, int64_t(bytes.size()));
    }

    // Calls only when the alert says so. Returns fewer bytes when the channel ends.
    static std::string receive(InsTlsChannel* channel, int64_t count = PB_INT_MAX >> 4) {
        Ref<PbBuffer> buffer = pbBufferCreate();
        while (pbBufferLength(buffer) < count && !insTlsChannelEnd(channel)) {
            // A fresh Watch in each round shows that the alert is set for this round. An alert
            // that fails to come gives a text that no test expects, instead of a loop without end.
            Watch readable;
            insTlsChannelReceiveAddAlertable(channel, readable);
            if (!readable.wait()) return "(no wake-up)";
            insTlsChannelReceive(channel, &buffer, count - pbBufferLength(buffer));
        }
        return std::string(pb::bytes(buffer));
    }

    // Sends until the socket is full and the channel holds bytes itself. Returns what it has taken.
    static std::string fill(InsTlsChannel* channel) {
        const std::string block = pattern(INS_TLS_CHANNEL_BLOCK_SIZE);
        std::string taken;
        for (int i = 0; i < 10000; ++i) {
            if (send(channel, block) > 0) {
                taken += block;
                continue;
            }
            Watch writable;
            insTlsChannelSendAddAlertable(channel, writable);
            // A silent alert for 100 ms is not yet proof that the channel is full, so one more
            // attempt follows. Only when that takes nothing does the function return.
            if (writable.wait(100ms)) continue;

            // The socket may have room before it says so.
            if (send(channel, block) == 0) return taken;
            taken += block;
        }
        ADD_FAILURE() << "the channel takes everything, or its send alert stays set";
        return taken;
    }

    // Has each worker prepare many connections of the stack. Returns how many workers then use a context of their own.
    static int64_t keepWorkersBusy(InsStack* stack) {
        Ref<InsTlsOpensslCtx> context = ins___StackTlsOpensslCtx(stack);
        SSL_CTX* shared = ins___TlsOpensslCtxPeekOpensslSslCtx(context);
        Ref<PbProcessDomain> workers = pb___ProcessSystemDomainForPriority(PB_PROCESS_PRIORITY_LOW);
        int64_t twinCount = 0;
        for (int64_t worker = 0; worker < pbProcessDomainThreadCount(workers); ++worker) {
            // Declared before the work because the work halts its own process through this
            // variable. It is assigned before the process is scheduled, so the work never sees it
            // empty.
            Ref<PbProcess> process;
            Ref<PbObj> work = probe([&] {
                for (int left = 100; left-- > 0;) {
                    SSL* ssl = SSL_new(shared);
                    ins___TlsOpensslCtxMoveToThisWorker(context, ssl);
                    // Inside the loop, left runs from 99 down to 0, so only the hundredth
                    // connection is counted. By then the worker has had 99 occasions to get its
                    // own context, and it adds at most one to the count.
                    if (left == 0 && SSL_get_SSL_CTX(ssl) != shared) ++twinCount;
                    SSL_free(ssl);
                }
                pbProcessHalt(process);
            });
            process = pb___ProcessCreateOnThread(workers, worker, call, work, "busy");
            pbProcessSchedule(process);
            pb___ProcessEndWait(process);
        }
        return twinCount;
    }
};
}  // namespace

TEST_F(Tls, CarriesDataInBothRolesAndVersions) {
    for (const SSL_METHOD* role : {TLS_client_method(), TLS_server_method()}) {
        for (int version : {TLS1_2_VERSION, TLS1_3_VERSION}) {
            FarEnd farEnd(role);
            SCOPED_TRACE(testing::Message() << version << (SSL_is_server(farEnd.ssl()) ? " client" : " server"));
            SSL_set_max_proto_version(farEnd.ssl(), version);
            Ref<InsTlsChannel> channel = establish(farEnd);
            EXPECT_TRUE(cryX509CertificateEquals(Ref(insTlsChannelPeerCertificate(channel)), certificateOf(theirs)));
            // The far end presents only its own certificate. The second one in the verified chain
            // is the authority's, which comes from the trust of the stack.
            EXPECT_EQ(cryX509CertificatesCertificatesLength(Ref(insTlsChannelVerifiedCertificateChain(channel))), 2);
            EXPECT_TRUE(insTlsChannelCheckSans(channel, sansOf({"theirs.test"})));
            EXPECT_FALSE(insTlsChannelCheckSans(channel, sansOf({"ours.test"})));
            EXPECT_TRUE(insTlsChannelMapped(channel));

            // One call takes at most one block: of 40000 bytes offered, 16384 are sent and the
            // caller keeps the other 23616. The far end must see exactly the first part.
            EXPECT_EQ(send(channel, pattern(40000)), 16384);
            EXPECT_EQ(farEnd.receive(16384), pattern(16384));
            // These 20000 bytes need two records, since a record carries at most 16384. Reading 10
            // bytes first leaves a partly used record in the channel, and the next read has to go
            // on within it and across into the second.
            farEnd.send(pattern(20000));
            EXPECT_EQ(receive(channel, 10), pattern(10));
            EXPECT_EQ(receive(channel, 19990), pattern(20000).substr(10));

            insTlsChannelTerminate(channel);
            EXPECT_TRUE(farEnd.waitForCloseNotify());
            EXPECT_EQ(send(channel, "late"), 0);
            // The far end closes its sending side without a close_notify of its own. That is no
            // error here, because the channel has already sent its close_notify. Without that, the
            // same end of the stream counts as broken off.
            farEnd.socket.finishSending();
            EXPECT_EQ(receive(channel), "");
            EXPECT_FALSE(insTlsChannelError(channel));
            EXPECT_FALSE(insTlsChannelMapped(channel));
        }
    }
}

TEST_F(Tls, SendsEverythingToACommandLineClientThatWantsSmallRecords) {
    Ref<InsTlsChannelListener> listener = listen(stack(withoutClientCertificates));
    // The client checks the server's path and name and breaks off if they do not hold. It presents
    // no certificate, which is why the listener's stack must not ask for one.
    Program client(
        "exec openssl s_client -quiet -maxfraglen 512 -verify_return_error -verify_hostname ours.test -CAfile " +
        authority.own.certificateFile + " -connect 127.0.0.1:" + std::to_string(portOf(listener)));
    client.write("hello");
    Ref<InsTlsChannel> channel = insTlsChannelProposalAccept(nextProposal(listener), nullptr);
    ASSERT_TRUE(isAccepted(channel));
    EXPECT_EQ(receive(channel, 5), "hello");
    // With at most 512 bytes in a record, 5000 bytes take ten records. The call must still report
    // the full 5000, not just what fits into the first record.
    EXPECT_EQ(send(channel, pattern(5000)), 5000);
    EXPECT_TRUE(client.waitForOutput(pattern(5000)));
}

TEST_F(Tls, LetsInAPeerOnlyWhenPathAndNamesHold) {
    CertificateAuthority otherAuthority("other");
    const Credentials stranger = otherAuthority.issue("stranger", "DNS:theirs.test");
    const Credentials serverOnly = authority.issue("s", "DNS:theirs.test", "-addext extendedKeyUsage=serverAuth");
    const Credentials expired = authority.issue("expired", "DNS:theirs.test", "-days 1");
    // The certificate made for one day has run out when the clock is 25 hours ahead. The clock is
    // restored when the test ends, so later tests see the usual time.
    WallClock clock(25h);
    const SSL_METHOD* client = TLS_client_method();
    const SSL_METHOD* server = TLS_server_method();

    // The role is that of the far end, so the channel has the other one. A flag about servers
    // therefore matters in the rows with a server, and a flag about clients must not help there.
    // Where validation is turned off, the name "other.test" passes as well, since names are not
    // compared either.
    const struct {
        const SSL_METHOD* role;
        const Credentials* presented;
        std::string configuration, acceptableName;
        bool isAccepted;
    } cases[] = {
        {server, &theirs, "", "theirs.test", true},
        {server, &theirs, "", "other.test", false},
        {server, &theirs, certificateFlag("DISABLE_SUBJECT_CHECKS"), "other.test", true},
        {server, &theirs, "", "127.0.0.1", false},
        {server, &theirs, certificateFlag("LENIENT_IP_ADDRESS_SUBJECT_CHECKS"), "127.0.0.1", true},
        {server, &stranger, certificateFlag("DONT_VALIDATE_CLIENT"), "theirs.test", false},
        {server, &stranger, certificateFlag("DONT_VALIDATE_SERVER"), "other.test", true},
        {client, &theirs, "", "other.test", false},
        {client, &stranger, certificateFlag("DONT_DEMAND_CLIENT"), "theirs.test", false},
        {client, &stranger, certificateFlag("DONT_VALIDATE_CLIENT"), "other.test", true},
        {client, &expired, "", "theirs.test", false},
        {client, &expired, certificateFlag("DONT_VALIDATE_CLIENT"), "other.test", true},
        {client, &serverOnly, "", "theirs.test", true},
        {client, &serverOnly, "disablePurposeVerification false", "theirs.test", false},
        {client, nullptr, "", "theirs.test", false},
        {client, nullptr, certificateFlag("DONT_DEMAND_CLIENT"), "other.test", true},
        {client, nullptr, certificateFlag("DONT_REQUEST_CLIENT"), "other.test", true},
    };

    TraceRecord trace;
    for (const auto& one : cases) {
        SCOPED_TRACE(testing::Message() << "case " << &one - cases);
        FarEnd farEnd(one.role);
        if (one.presented) farEnd.present(*one.presented);
        Ref<InsTlsChannel> channel = meet(farEnd, stack(one.configuration), policyAccepting(one.acceptableName));
        // The result is ignored on purpose. In TLS 1.3 a client completes its handshake before the
        // server has judged its certificate, so it can succeed although the channel then refuses
        // it.
        farEnd.shakeHands();
        EXPECT_EQ(isAccepted(channel), one.isAccepted);
        // The later check of names follows the same rules as the handshake: it accepts
        // "other.test" where the flags have turned the comparison off, and accepts nothing for a
        // peer that was refused.
        EXPECT_EQ(insTlsChannelCheckSans(channel, sansOf({one.acceptableName})), one.isAccepted);
        // A presented certificate stays available after it has been refused, so that it can still
        // be looked at.
        EXPECT_EQ(insTlsChannelHasPeerCertificate(channel), one.presented != nullptr);
        if (one.isAccepted) continue;
        EXPECT_TRUE(farEnd.socket.waitForClose());
    }
    EXPECT_TRUE(trace.has("certificate has expired"));
}

TEST_F(Tls, FollowsAPathThroughIntermediateCertificates) {
    // The issuer's certificate and key are passed as additional arguments, so that it signs
    // instead of the authority itself.
    auto issuedBy = [&](const Credentials& issuer) {
        return authority.issue("leaf", "DNS:leaf.test", "-CA " + issuer.certificateFile + " -CAkey " + issuer.keyFile);
    };
    const Credentials intermediate = authority.issue("intermediate", "", "-addext basicConstraints=critical,CA:TRUE");
    const Credentials leaf = issuedBy(intermediate);
    const Credentials forged = issuedBy(theirs);  // which is no authority

    // The extras are what the far end sends beside its own certificate. An unrelated one among
    // them does no harm, and a trusted intermediate certificate suffices without the root above
    // it. A complete path is worth nothing when it leads to a root that is not trusted, and a
    // certificate without the right to issue can not extend a path.
    const struct {
        Credentials presented;
        std::vector<Credentials> extras;
        Credentials trusted;
        bool isAccepted;
    } cases[] = {
        {leaf, {theirs, intermediate}, authority.own, true},
        {leaf, {}, intermediate, true},
        {leaf, {}, authority.own, false},
        {leaf, {intermediate, authority.own}, ours, false},
        {forged, {theirs}, authority.own, false},
    };

    for (const auto& one : cases) {
        SCOPED_TRACE(testing::Message() << "case " << &one - cases);
        for (const SSL_METHOD* role : {TLS_client_method(), TLS_server_method()}) {
            FarEnd farEnd(role);
            farEnd.present(one.presented);
            // SSL_add1_chain_cert() takes a reference of its own, so the certificate object made
            // for the call may go afterwards.
            for (const Credentials& extra : one.extras)
                SSL_add1_chain_cert(farEnd.ssl(), cry___X509CertificatePeekOpensslX509(certificateOf(extra)));
            Ref<InsTlsChannel> channel =
                meet(farEnd, tlsStack(x509Stack(ours, {one.trusted})), policyAccepting("leaf.test"));
            farEnd.shakeHands();
            EXPECT_EQ(isAccepted(channel), one.isAccepted);
        }
    }

    // Of our own extra certificates, those on the path are sent.
    Ref<CryX509StackOptions> keys = x509OptionsTrusting({authority.own});
    cryX509StackOptionsSetIdentity(&keys, identityOf(leaf, {theirs, intermediate}));
    FarEnd farEnd(TLS_client_method());
    farEnd.present(theirs);
    Ref<InsTlsChannel> channel = meet(farEnd, tlsStack(Ref(cryX509StackCreate(keys, nullptr))));
    ASSERT_TRUE(farEnd.shakeHands());
    // On the side of a client this chain starts with the server's own certificate, so the leaf is
    // expected too. The unrelated certificate must be missing from it, and so must the root, which
    // nobody had added to the identity.
    Ref sent = cry___X509CertificatesTryCreateFromOpensslStackOfX509(SSL_get_peer_cert_chain(farEnd.ssl()));
    EXPECT_TRUE(cryX509CertificatesEquals(sent, certificatesOf({leaf, intermediate})));
}

TEST_F(Tls, RefusesVersionsThatAreDisabled) {
    FarEnd farEnd(TLS_client_method());
    farEnd.present(theirs);
    // The far end goes no higher than TLS 1.2 and the stack refuses exactly that version, so they
    // have none in common.
    SSL_set_max_proto_version(farEnd.ssl(), TLS1_2_VERSION);
    Ref<InsTlsChannel> channel = meet(farEnd, stack("flags INS_STACK_FLAG_DISABLE_TLS_V1_2"));
    EXPECT_FALSE(farEnd.shakeHands());
    EXPECT_FALSE(isAccepted(channel));
}

TEST_F(Tls, ChecksTheNamesOfAResumedSessionToo) {
    // The second row is resumed and refused at once. Names belong to the policy of a single
    // channel, while the session was made without a policy, so an earlier success must not stand
    // in for the comparison.
    const struct {
        const char* configuration;
        const char* acceptableName;
        bool isResumed, isAccepted;
    } cases[] = {
        {"", "theirs.test", true, true},
        {"", "other.test", true, false},
        {"flags INS_STACK_FLAG_DISABLE_SESSION_REUSE", "theirs.test", false, true},
    };

    for (int version : {TLS1_2_VERSION, TLS1_3_VERSION}) {
        for (const auto& one : cases) {
            SCOPED_TRACE(testing::Message() << version << ", case " << &one - cases);
            Ref<InsStack> server = stack(one.configuration);
            FarEnd first(TLS_client_method());
            first.present(theirs);
            SSL_set_max_proto_version(first.ssl(), version);
            Ref<InsTlsChannel> channel = meet(first, server);
            first.shakeHands();
            ASSERT_TRUE(isAccepted(channel));
            send(channel, "x");
            first.receive(1);  // the tickets come before it

            FarEnd second(TLS_client_method());
            second.present(theirs);
            SSL_set_max_proto_version(second.ssl(), version);
            // The session has to be offered before the handshake. It is taken from the first
            // client only after that one has read a byte, because a session of TLS 1.3 can be
            // resumed only once its ticket has been received.
            SSL_set_session(second.ssl(), SSL_get0_session(first.ssl()));
            Ref<InsTlsChannel> again = meet(second, server, policyAccepting(one.acceptableName));
            second.shakeHands();
            EXPECT_EQ(isAccepted(again), one.isAccepted);
            EXPECT_EQ(insTlsChannelSessionReused(again), one.isResumed);
        }
    }
}

TEST_F(Tls, ResumesNoSessionOfACertificateThatHasExpired) {
    const Credentials shortLived = authority.issue("short-lived", "DNS:theirs.test", "-days 1");

    // The rows stand for three ways to keep a session: tickets of TLS 1.3, tickets of TLS 1.2, and
    // the server's own cache, which is used when the client declines tickets.
    const struct {
        int version;
        uint64_t options;
    } cases[] = {{TLS1_3_VERSION, 0}, {TLS1_2_VERSION, 0}, {TLS1_2_VERSION, SSL_OP_NO_TICKET}};

    for (const auto& one : cases) {
        SCOPED_TRACE(testing::Message() << "case " << &one - cases);
        // The certificate is valid for 24 hours, so ten minutes are left at this point. Sessions
        // made now are good at first and outlive their certificate once the clock is moved.
        WallClock clock(23h + 50min);
        Ref<InsStack> server = stack();
        std::list<FarEnd> clients;
        auto comeBackAs = [&](const Credentials& credentials) {
            // The session of the last client has to be fetched before a new one is appended. A
            // list keeps its elements in place, so the pointer remains valid while the new client
            // is added.
            SSL_SESSION* session = clients.empty() ? nullptr : SSL_get0_session(clients.back().ssl());
            FarEnd& client = clients.emplace_back(TLS_client_method());
            client.present(credentials);
            SSL_set_max_proto_version(client.ssl(), one.version);
            SSL_set_options(client.ssl(), one.options);
            SSL_set_session(client.ssl(), session);
            Ref<InsTlsChannel> channel = meet(client, server);
            client.shakeHands();
            // A refused client gets no byte. Its receive() then returns as soon as the connection
            // has failed or closed.
            if (isAccepted(channel)) send(channel, "x");
            client.receive(1);  // the tickets come before it
            return channel;
        };

        EXPECT_FALSE(insTlsChannelError(comeBackAs(shortLived)));
        EXPECT_TRUE(insTlsChannelSessionReused(comeBackAs(shortLived)));
        clock.move(24h + 10min);
        // The old session is offered together with a good certificate. The server must turn to a
        // full handshake instead of failing, and then accepts the new certificate.
        Ref<InsTlsChannel> renewed = comeBackAs(theirs);
        EXPECT_FALSE(insTlsChannelError(renewed));
        EXPECT_FALSE(insTlsChannelSessionReused(renewed));
        // Without this, the next client would offer the renewed session. Now the expired one is
        // last again, and its owner must fail with the old certificate as well.
        clients.pop_back();
        EXPECT_TRUE(insTlsChannelError(comeBackAs(shortLived)));
    }
}

TEST_F(Tls, BusyWorkersUseContextsOfTheirOwnAndStillShareSessions) {
    Ref<InsStack> busy = stack();
    // The rest of the test says nothing about separate contexts unless some worker has one, so it
    // stops here if none does.
    ASSERT_GT(keepWorkersBusy(busy), 0);

    const struct {
        int version;
        uint64_t options;
    } cases[] = {{TLS1_3_VERSION, 0}, {TLS1_2_VERSION, 0}, {TLS1_2_VERSION, SSL_OP_NO_TICKET}};

    for (const auto& one : cases) {
        std::list<FarEnd> clients;
        std::vector<Ref<InsTlsChannel>> channels;  // they stay, so that each handshake goes to another worker
        for (int i = 0; i < 6; ++i) {
            SCOPED_TRACE(testing::Message() << "case " << &one - cases << ", connection " << i);
            SSL_SESSION* session = i > 0 ? SSL_get0_session(clients.back().ssl()) : nullptr;
            FarEnd& client = clients.emplace_back(TLS_client_method());
            client.present(theirs);
            SSL_set_max_proto_version(client.ssl(), one.version);
            SSL_set_options(client.ssl(), one.options);
            SSL_set_session(client.ssl(), session);
            InsTlsChannel* channel = channels.emplace_back(meet(client, busy, policyAccepting("theirs.test")));
            EXPECT_TRUE(client.shakeHands());
            ASSERT_TRUE(isAccepted(channel));
            // Each connection offers the session of the one before it. The first of the six makes
            // a new session and the other five resume, also when the worker that made the session
            // is a different one.
            EXPECT_EQ(insTlsChannelSessionReused(channel), i > 0);
            send(channel, "x");
            EXPECT_EQ(client.receive(1), "x");  // the tickets come before it
        }
    }

    CertificateAuthority otherAuthority("other");
    const Credentials stranger = otherAuthority.issue("stranger", "DNS:theirs.test");
    // A context of a worker must also judge peers as the shared one does. Each role is tried with
    // a certificate that is vouched for and with one that is not.
    for (const SSL_METHOD* role : {TLS_client_method(), TLS_server_method()}) {
        for (bool isKnown : {true, false}) {
            FarEnd farEnd(role);
            farEnd.present(isKnown ? theirs : stranger);
            Ref<InsTlsChannel> channel = meet(farEnd, busy);
            farEnd.shakeHands();
            EXPECT_EQ(isAccepted(channel), isKnown);
        }
    }
    Ref<InsTlsOpensslCtx> shared = ins___StackTlsOpensslCtx(busy);
    // OpenSSL counts completed handshakes for each context. Zero on the shared one proves that the
    // connections above, in which the channel was the server, were moved away from it.
    EXPECT_EQ(SSL_CTX_sess_accept_good(ins___TlsOpensslCtxPeekOpensslSslCtx(shared)), 0) << "all were made on twins";
}

TEST_F(Tls, StaysWithTheProvidersThatTheProgramHasChosen) {
    Ref<InsStack> busy = stack();
    // The last argument keeps the fallback providers in use, so that loading this one does not
    // take the usual algorithms away. While it is loaded, the workers must stay with the shared
    // context, and the same load as in the test above gives no twin.
    OSSL_PROVIDER* chosen = OSSL_PROVIDER_try_load(nullptr, "base", true);
    ASSERT_TRUE(chosen);
    EXPECT_EQ(keepWorkersBusy(busy), 0);
    OSSL_PROVIDER_unload(chosen);
}

TEST_F(Tls, KeepsAServerOnlyWhileItsPathAndNamesHold) {
    CertificateAuthority otherAuthority("other");
    const Credentials stranger = otherAuthority.issue("stranger", "DNS:theirs.test");
    const Credentials renewed = authority.issue("renewed", "DNS:theirs.test");
    const Credentials nameless = authority.issue("nameless", "");

    // The presented certificate is the one for the second handshake. The first is always made with
    // "theirs", which is accepted in each row, so the result depends on the renewed check alone.
    const struct {
        const Credentials& presented;
        std::string flag;
        bool isKept;
    } cases[] = {
        {renewed, "", true},
        {stranger, "", false},
        {ours, "", false},
        {nameless, "", false},
        {stranger, "DONT_VALIDATE_SERVER", true},
        {ours, "DONT_VALIDATE_SERVER", false},  // the trusted names of a stack count even then
    };

    for (const auto& one : cases) {
        SCOPED_TRACE(testing::Message() << "case " << &one - cases);
        FarEnd farEnd(TLS_server_method());
        SSL_set_max_proto_version(farEnd.ssl(), TLS1_2_VERSION);
        // A resumed renegotiation would not send a certificate, and the changed one would go
        // unnoticed. This option forces a full handshake.
        SSL_set_options(farEnd.ssl(), SSL_OP_NO_SESSION_RESUMPTION_ON_RENEGOTIATION);
        farEnd.present(theirs);
        Ref<InsTlsChannel> channel = meet(farEnd, stack(certificateFlag(one.flag)), policyAccepting("theirs.test"));
        farEnd.shakeHands();
        ASSERT_TRUE(isAccepted(channel));

        farEnd.present(one.presented);
        SSL_renegotiate(farEnd.ssl());
        // The far end needs its own thread because receive() blocks this one until data or the end
        // has come. The thread is declared after the channel and the far end, so it is joined
        // before either of them goes away, and it has ended before the next row begins.
        std::jthread server([&] {
            eventually([&] {
                farEnd.poll();
                return farEnd.hasFailed || !SSL_renegotiate_pending(farEnd.ssl());
            });
            // Sent only after the new handshake is over, so receiving it shows that the channel
            // has accepted the certificate. A refusal ends the channel, and receive() then returns
            // nothing.
            if (!farEnd.hasFailed) farEnd.send("data");
        });
        EXPECT_EQ(receive(channel, 4), one.isKept ? "data" : "");
        EXPECT_EQ(insTlsChannelError(channel), !one.isKept);
    }
}

TEST_F(Tls, AsksForTheServerNameUnlessItIsAnAddress) {
    // A name with a letter outside ASCII goes out in its encoded form, since the extension carries
    // ASCII names. It does not allow literal IP addresses, so for an address nothing is sent.
    for (auto [name, sent] : {std::pair("bücher.test", "xn--bcher-kva.test"), {"192.0.2.1", "(none)"}}) {
        Ref<InsPolicy> policy = insPolicyCreate();
        insPolicySetSniServerName(&policy, text(name));
        FarEnd farEnd(TLS_server_method());
        farEnd.present(theirs);
        Ref<InsTlsChannel> channel = meet(farEnd, stack(), policy);
        ASSERT_TRUE(farEnd.shakeHands());
        const char* asked = SSL_get_servername(farEnd.ssl(), TLSEXT_NAMETYPE_host_name);
        EXPECT_STREQ(asked ? asked : "(none)", sent);
    }
}

TEST_F(Tls, FailsAHandshakeThatGetsNowhere) {
    // The largest timeout keeps the timer out of the other rows, so that only their own cause can
    // end the handshake. It also shows that adding such a time to the present one does not make
    // the timer expire at once.
    const std::string forEver = "handshakeTimeout " + std::to_string(PB_INT_MAX);

    const struct {
        std::string configuration;
        void (*act)(Socket& socket, InsTlsChannel* channel);
        std::string line;
    } cases[] = {
        {"handshakeTimeout 50", [](Socket&, InsTlsChannel*) {}, "pbTimerScheduled(): false"},
        {forEver, [](Socket& socket, InsTlsChannel*) { socket.send("GET / HTTP/1.1\r\n\r\n"); }, "error: 0a"},
        {forEver, [](Socket& socket, InsTlsChannel*) { socket.finishSending(); }, "inTcpChannelEnd(): true"},
        {forEver, [](Socket&, InsTlsChannel* channel) { insTlsChannelTerminate(channel); },
         "extTerminateRequested: true"},
    };

    // The far end lends only its socket here and never starts a handshake, so what is sent on it
    // goes out raw. Each row has its own trace, because a line left by an earlier row could
    // otherwise make a later one pass.
    for (const auto& [configuration, act, line] : cases) {
        SCOPED_TRACE(line);
        TraceRecord trace;
        FarEnd farEnd(TLS_client_method());
        Ref<InsTlsChannel> channel = meet(farEnd, stack(configuration));
        // Before the handshake is complete the channel takes nothing, and the caller keeps its
        // bytes.
        EXPECT_EQ(send(channel, "early"), 0);
        act(farEnd.socket, channel);
        EXPECT_FALSE(isAccepted(channel));
        EXPECT_TRUE(insTlsChannelEnd(channel));
        EXPECT_TRUE(trace.has("! [ins___TlsChannelImpHandshakeInitial()] " + line));
        EXPECT_TRUE(trace.has("insTlsHandshakePcap"));
    }
}

// What a client sends first. Its only key is for a group that no server knows, so it is asked for another hello.
static std::string helloWithUselessKey() {
    FarEnd client(TLS_client_method());
    // A client sends a key for the first group of the list. The second group stays usable, which
    // leaves the server something to ask for once the first has been made unknown.
    SSL_set1_groups_list(client.ssl(), "P-521:X25519");
    BIO* bytes = BIO_new(BIO_s_mem());
    // The connection takes over both memory buffers and frees them with the client. As the one for
    // reading is empty, the handshake writes its hello and then stops to wait for an answer.
    SSL_set_bio(client.ssl(), BIO_new(BIO_s_mem()), bytes);
    SSL_do_handshake(client.ssl());
    char* data;
    long size = BIO_get_mem_data(bytes, &data);
    std::string hello(data, size_t(size));
    for (const std::string& place : {"\0\x0A\0\x06\0\x04"s, "\0\x33\0\x8B\0\x89"s}) {  // the groups, and the key
        size_t at = hello.find(place + "\0\x19"s);
        EXPECT_NE(at, hello.npos);
        // Two bytes replace two bytes, so the lengths written in the hello remain right. Both
        // places need the change, because a key for a group that is missing from the list would
        // make the hello invalid.
        hello.replace(at + place.size(), 2, "\x1A\x1A");
    }
    return hello;
}

TEST_F(Tls, ReservesNoRoomThatAClientOnlyAnnounces) {
    // Puts bytes into a handshake record. The upper byte of the length is fixed at zero, so this
    // holds for at most 255 bytes.
    auto record = [](std::string_view bytes) { return "\x16\x03\x01\0"s + char(bytes.size()) + std::string(bytes); };
    std::string announced = "\x01\0\x90\x01"s, inPieces;
    // The same start of a message, one byte to a record. A check that looks at a single record
    // would never see the announced size as a whole.
    for (char byte : announced) inPieces += record({&byte, 1});
    std::string unencrypted = "\x14\x03\x03\0\x01\x01"s + record(announced);

    for (const auto& [firstHello, bytes] : std::initializer_list<std::pair<std::string, std::string>>{
             {"", record(announced)}, {"", inPieces}, {helloWithUselessKey(), unencrypted}}) {
        TraceRecord trace;
        FarEnd client(TLS_client_method());
        Ref<InsTlsChannel> channel = meet(client, stack());
        if (!firstHello.empty()) {
            // In this row the announcement comes after the server's request for another hello,
            // where the handshake is under way but the client's messages are still readable. The
            // limit has to hold in that state too.
            client.socket.send(firstHello);
            EXPECT_TRUE(client.socket.receiveSome().starts_with("\x16\x03\x03")) << "another hello is asked for";
        }
        client.socket.send(bytes);
        EXPECT_FALSE(isAccepted(channel));
        EXPECT_TRUE(trace.has("excessive message size"));
    }
}

TEST_F(Tls, ResumesTheSessionOfAClientWithALargeCertificate) {
    std::string names = "DNS:theirs.test";
    // Adds 950 names of 25 characters each, which makes almost 24000 characters of names alone.
    for (int i = 1000; i < 1950; ++i) names += ",DNS:customer-" + std::to_string(i) + ".trunks.test";
    const Credentials large = authority.issue("large", names);  // of 30 KB, and so is the ticket

    Ref<InsStack> server = stack();
    FarEnd first(TLS_client_method()), second(TLS_client_method());
    for (FarEnd* client : {&first, &second}) {
        client->present(large);
        // Only the second client offers a session, and by then the first has read its byte and so
        // has received the ticket. A full handshake would also be accepted, so the check for reuse
        // is what tells the two apart.
        if (client == &second) SSL_set_session(client->ssl(), SSL_get0_session(first.ssl()));
        Ref<InsTlsChannel> channel = meet(*client, server);
        client->shakeHands();
        ASSERT_TRUE(isAccepted(channel));
        EXPECT_EQ(insTlsChannelSessionReused(channel), client == &second);
        send(channel, "x");
        client->receive(1);  // the tickets come before it
    }
}

TEST_F(Tls, ReservesRoomForNoMoreCertificatesThanAnybodyHas) {
    for (auto [chainSize, isAdmitted] : {std::pair(30'000, true), {40'000, false}}) {
        FarEnd client(TLS_client_method());
        client.present(theirs);
        X509* certificate = SSL_get_certificate(client.ssl());
        // Without a buffer, i2d_X509() only returns the encoded size.
        int size = i2d_X509(certificate, nullptr);
        // The certificate itself counts first, then copies follow until the wanted size is reached
        // or just passed. With 800 bytes, for example, 29200 of 30000 remain, which takes 37
        // copies and makes 30400 in total.
        for (int rest = chainSize - size; rest > 0; rest -= size) SSL_add1_chain_cert(client.ssl(), certificate);

        TraceRecord trace;
        Ref<InsTlsChannel> channel = meet(client, stack());
        client.shakeHands();
        EXPECT_EQ(isAccepted(channel), isAdmitted);
        EXPECT_EQ(trace.has("excessive message size"), !isAdmitted);
    }
}

TEST_F(Tls, HandsOutTheLastBytesBeforeItEnds) {
    for (bool isOrderly : {true, false}) {
        FarEnd farEnd(TLS_client_method());
        Ref<InsTlsChannel> channel = establish(farEnd);
        farEnd.send(pattern(100));
        if (isOrderly) SSL_shutdown(farEnd.ssl());
        // In both rounds the connection ends behind the data. Only in the orderly one does a
        // close_notify come before that end.
        farEnd.socket.finishSending();
        EXPECT_EQ(receive(channel, 99), pattern(99));
        // One of the 100 bytes is still to be fetched, so the channel may not report its end yet,
        // even if it already knows that the peer has closed.
        EXPECT_FALSE(insTlsChannelEnd(channel));
        EXPECT_EQ(receive(channel), pattern(100).substr(99));
        // An end without close_notify could mean that data was cut off, so it counts as an error,
        // though the last byte is handed out all the same.
        EXPECT_EQ(insTlsChannelError(channel), !isOrderly);
        EXPECT_EQ(farEnd.waitForCloseNotify(), isOrderly);
    }
}

TEST_F(Tls, HandsOutWhatHadArrivedWhenAWriteFails) {
    FarEnd farEnd(TLS_client_method());
    Ref<InsTlsChannel> channel = establish(farEnd);
    const std::string bytes = pattern(4000);
    for (char byte : bytes) farEnd.send({&byte, 1});  // each in a record, so that one turn does not read them all
    // The bytes must have reached the channel's side before the reset, since a reset discards what
    // is still on its way.
    EXPECT_TRUE(eventually([&] { return farEnd.socket.unacknowledgedCount() == 0; }));
    farEnd.socket.reset();
    // A write may still be taken before the reset is noticed, so it is repeated until the channel
    // takes nothing.
    EXPECT_TRUE(eventually([&] { return send(channel, "x") == 0; }));
    EXPECT_EQ(receive(channel), bytes);
    EXPECT_TRUE(insTlsChannelError(channel));
}

TEST_F(Tls, FailsOnADamagedRecord) {
    FarEnd farEnd(TLS_client_method());
    Ref<InsTlsChannel> channel = establish(farEnd);
    // The length is passed because the literal contains a zero byte. The header announces 0x20, or
    // 32, bytes and 32 follow, so the record is complete and fails only when it is decrypted.
    farEnd.socket.send(std::string("\x17\x03\x03\x00\x20", 5) + pattern(32));
    EXPECT_EQ(receive(channel), "");
    EXPECT_TRUE(insTlsChannelError(channel));
    EXPECT_TRUE(insTlsChannelCheckSans(channel, sansOf({"theirs.test"}))) << "the peer had been accepted";
}

TEST_F(Tls, WaitsForASlowReaderAndLosesNothingInClosing) {
    FarEnd farEnd(TLS_client_method());
    Ref<InsTlsChannel> channel = establish(farEnd);
    std::string taken = fill(channel);
    // The channel's own sending is stuck at this point, and receiving must go on regardless.
    farEnd.send("still heard");
    EXPECT_EQ(receive(channel, 11), "still heard");

    taken += fill(channel);  // the far end's segment may have opened its window further
    insTlsChannelTerminate(channel);
    // The channel still holds bytes that the socket has not taken, so it has to stay until they
    // are gone.
    EXPECT_FALSE(insTlsChannelEnd(channel));
    std::jthread reader([&] { farEnd.waitForCloseNotify(); });
    EXPECT_EQ(receive(channel), "");
    // The far end's fields are filled by the reader, so they may be looked at only after it has
    // ended.
    reader.join();
    EXPECT_FALSE(insTlsChannelError(channel));
    EXPECT_TRUE(farEnd.hasGotCloseNotify);
    EXPECT_TRUE(farEnd.received == taken);
}

TEST_F(Tls, LosesNothingWhenThePeerStillSendsAfterTheClose) {
    FarEnd farEnd(TLS_client_method());
    Ref<InsTlsChannel> channel = establish(farEnd);
    const std::string block = pattern(INS_TLS_CHANNEL_BLOCK_SIZE);
    std::string taken;
    while (taken.size() < 600'000 && send(channel, block) > 0) taken += block;
    EXPECT_GE(taken.size(), 600'000) << "the kernel has less room than the far end's window leaves over";

    insTlsChannelTerminate(channel);
    farEnd.send("still heard");
    EXPECT_EQ(receive(channel, 11), "still heard");
    // This asks the channel to change its own sending keys in return, and the next send() carries
    // the request. It arrives when the channel has been told to close but has much left to
    // deliver, and the answer must not disturb those bytes.
    SSL_key_update(farEnd.ssl(), SSL_KEY_UPDATE_REQUESTED);
    farEnd.send("this, too");
    EXPECT_EQ(receive(channel, 9), "this, too");
    EXPECT_FALSE(insTlsChannelEnd(channel));

    EXPECT_TRUE(farEnd.waitForCloseNotify());
    EXPECT_TRUE(farEnd.received == taken) << farEnd.received.size() << " bytes of " << taken.size();
    EXPECT_EQ(receive(channel), "") << "the channel must not wait for ever for the far end to close";
    EXPECT_FALSE(insTlsChannelError(channel));
}

TEST_F(Tls, SendsNothingBehindItsCloseNotify) {
    for (const SSL_METHOD* role : {TLS_client_method(), TLS_server_method()}) {
        FarEnd farEnd(role);
        Ref<InsTlsChannel> channel = establish(farEnd);
        // Each round asks for a change of keys, to which the channel would answer when it reads
        // the request. The three texts of 11 bytes make up the 33 that are received below.
        for (int i = 0; i < 3; ++i) {
            SSL_key_update(farEnd.ssl(), SSL_KEY_UPDATE_REQUESTED);
            farEnd.send("still heard");
        }
        // The requests have arrived but nobody has called receive() yet. They can therefore be
        // read after the close_notify has left, and an answer then would come behind it.
        ASSERT_TRUE(eventually([&] { return farEnd.socket.unacknowledgedCount() == 0; }));

        insTlsChannelTerminate(channel);
        EXPECT_TRUE(farEnd.waitForCloseNotify());
        EXPECT_EQ(receive(channel, 33), "still heardstill heardstill heard");
        // This reads the raw socket past OpenSSL, so it would show any further record. An empty
        // result means that the stream ends right after the close_notify.
        EXPECT_EQ(farEnd.socket.receiveSome(), "") << "nobody reads it, so the peer's close would be a reset";
    }
}

TEST_F(Tls, TellsWhenThePeerBreaksOffBeforeItHasReadAll) {
    FarEnd farEnd(TLS_client_method());
    Ref<InsTlsChannel> channel = establish(farEnd);
    send(channel, "unread");
    insTlsChannelTerminate(channel);
    // The bytes were sent but not read, and the reset means that the peer will not read them. The
    // channel had begun an orderly close, yet it must report an error.
    farEnd.socket.reset();
    EXPECT_EQ(receive(channel), "");
    EXPECT_TRUE(insTlsChannelError(channel));
}

TEST_F(Tls, GivesOthersATurnWhileAPeerKeepsChangingItsKeys) {
    FarEnd farEnd(TLS_client_method());
    Ref<InsTlsChannel> channel = establish(farEnd);
    for (int i = 0; i < 5000; ++i) {
        // SSL_key_update() only marks the change, and the handshake call sends it. So 5000
        // messages lie before the single byte, and none of them gives the receiver anything to
        // return.
        SSL_key_update(farEnd.ssl(), SSL_KEY_UPDATE_NOT_REQUESTED);
        ASSERT_TRUE(farEnd.shakeHands());
    }
    farEnd.send("x");

    Ref<PbBuffer> buffer = pbBufferCreate();
    int callCount = 0;
    for (; pbBufferLength(buffer) == 0 && !insTlsChannelEnd(channel); ++callCount) {
        Watch readable;
        insTlsChannelReceiveAddAlertable(channel, readable);
        ASSERT_TRUE(readable.wait());
        insTlsChannelReceive(channel, &buffer, 1);
    }
    // More than one call means that at least one has returned without a byte before the queue was
    // worked off. The alert had to be set again after each of these, or the wait above would have
    // failed.
    EXPECT_GT(callCount, 1);
    EXPECT_EQ(pb::bytes(buffer), "x");
}

TEST_F(Tls, WakesABlockedSenderWhenTheConnectionBreaks) {
    FarEnd farEnd(TLS_client_method());
    Ref<InsTlsChannel> channel = establish(farEnd);
    fill(channel);
    Watch writable;
    insTlsChannelSendAddAlertable(channel, writable);
    // The sender waits for room that can no longer appear. The alert must come nevertheless, so
    // that the sender tries again and learns of the error.
    farEnd.socket.reset();
    ASSERT_TRUE(writable.wait());
    EXPECT_EQ(send(channel, "x"), 0);
    EXPECT_TRUE(insTlsChannelError(channel));
}

TEST_F(Tls, RestsWhileAServerDragsOutANewHandshake) {
    FarEnd farEnd(TLS_server_method());
    Ref<InsTlsChannel> channel = establishAndAskForNewKeys(farEnd);
    farEnd.send("after the request");
    EXPECT_EQ(receive(channel, 17), "after the request");

    EXPECT_EQ(send(channel, "x"), 0);
    Watch writable;
    insTlsChannelSendAddAlertable(channel, writable);
    // The new handshake waits for the server, which is not being driven yet. An alert set now
    // would make a caller try in vain over and over.
    EXPECT_FALSE(writable.isTold());
    // Each poll() lets the server go a step further. It must bring no data, as nothing has been
    // taken from the caller yet.
    EXPECT_TRUE(eventually([&] { return farEnd.poll().empty() && writable.isTold(); }));
    EXPECT_TRUE(eventually([&] { return farEnd.poll().empty() && send(channel, "x") == 1; }));
    EXPECT_EQ(farEnd.receive(1), "x");
}

TEST_F(Tls, SendsNothingBetweenTheRequestForANewHandshakeAndItsBeginning) {
    FarEnd farEnd(TLS_server_method());
    Ref<InsTlsChannel> channel = establishAndAskForNewKeys(farEnd);
    for (const char* bytes : {"one", "two"}) farEnd.send(bytes);
    EXPECT_TRUE(eventually([&] { return farEnd.socket.unacknowledgedCount() == 0; }));

    // Reads exactly the first text, which came with the request, and leaves "two" unread in front
    // of the new handshake.
    EXPECT_EQ(receive(channel, 3), "one");
    EXPECT_EQ(send(channel, "x"), 0) << "the handshake begins when everything before it has been received";
    EXPECT_EQ(receive(channel, 3), "two");
    // The "x" refused above was not kept by the channel, so it is offered again until it is taken
    // once. Exactly one may arrive.
    EXPECT_TRUE(eventually([&] { return farEnd.poll().empty() && send(channel, "x") == 1; }));
    EXPECT_EQ(farEnd.receive(1), "x");
}

TEST_F(Tls, ClosesWellInTheMidstOfANewHandshake) {
    FarEnd farEnd(TLS_server_method());
    Ref<InsTlsChannel> channel = establishAndAskForNewKeys(farEnd);
    farEnd.send("after the request");
    EXPECT_EQ(receive(channel, 17), "after the request");

    insTlsChannelTerminate(channel);
    // The channel can send its close_notify only when the far end carries on with the handshake,
    // which polling does. This needs a thread, as the test itself waits in receive().
    std::jthread peer([&] {
        EXPECT_TRUE(farEnd.waitForCloseNotify());
        SSL_shutdown(farEnd.ssl());
    });
    EXPECT_EQ(receive(channel), "");
    EXPECT_FALSE(insTlsChannelError(channel));
}

TEST_F(Tls, LetsGoOfItsConnectionWhenItIsDropped) {
    FarEnd silent(TLS_client_method());
    // The returned channel is not kept, so it is dropped in the middle of its handshake. The
    // timeout of an hour rules out that the timer closes the connection.
    meet(silent, stack("handshakeTimeout 3600000"));
    EXPECT_TRUE(silent.socket.waitForClose());

    FarEnd deaf(TLS_client_method());
    // This channel is dropped with bytes that it can not deliver, since the far end reads nothing
    // and stays open. The count of TCP channels covers the whole process, so zero means that
    // nothing keeps the connection for the sake of those bytes.
    fill(establish(deaf));
    EXPECT_TRUE(eventually([] { return pbSortObjects(inTcpChannelSort()) == 0; }));
}

TEST_F(Tls, IsActiveOnlyWhenItsAddressIsMapped) {
    NEEDS_OWN_NETWORK();
    // Takes the queries and never answers, so the name "nat.test" stays unresolved and its mapping
    // stays open, rather than failing at once.
    Socket silentNameServer = Socket::udp(53);
    for (auto [host, isMapped] : {std::pair("192.0.2.7", true), {"nat.test", false}}) {
        Ref<InMapStaticOptions> translation = inMapStaticOptionsRestore(store(std::string("host ") + host));
        Ref<InMapOptions> options = inMapOptionsCreate();
        inMapOptionsSetBackendStack(&options, inMapStaticStackObj(Ref(inMapStaticStackCreate(translation, nullptr))));
        Ref<InMapStack> nat = inMapStackCreate(options, nullptr);
        ASSERT_TRUE(eventually([&] { return !isNull(inMapStackPeer(nat)); }));

        TraceRecord trace;
        Socket listener = Socket::listen();
        Ref<InsTlsChannel> channel = connect(stack(), listener.port(), nullptr, nat);
        FarEnd farEnd(TLS_server_method());
        farEnd.present(theirs);
        farEnd.attach(listener.accept());
        ASSERT_TRUE(farEnd.shakeHands());
        if (isMapped) {
            ASSERT_TRUE(isAccepted(channel));
            EXPECT_EQ(printed(inTcpAddressAddress(Ref(insTlsChannelMappedLocalAddress(channel)))), host);
        } else {
            // The certificate has been accepted and only the mapping is missing. Dropping the
            // channel now shows that this last stage of waiting can be broken off too.
            ASSERT_TRUE(trace.waitFor("certificate validation succeeded"));
            channel = nullptr;
            EXPECT_TRUE(trace.waitFor("[ins___TlsChannelImpHandshakeMapped()] extTerminateRequested: true"));
            EXPECT_TRUE(farEnd.socket.waitForClose());
        }
    }
}

TEST_F(Tls, TellsOfANewIdentityAndGoesOn) {
    Ref<CryX509Stack> keys = x509Stack(ours, {authority.own});
    FarEnd farEnd(TLS_client_method());
    Ref<InsTlsChannel> channel = meet(farEnd, tlsStack(keys, withoutClientCertificates));
    farEnd.shakeHands();
    ASSERT_TRUE(isAccepted(channel));
    Watch changed;
    insTlsChannelIdentityChangedAddSignalable(channel, changed);
    // The new options change the identity but trust the same authority. So only the signal for the
    // identity may come, and the running connection keeps working.
    cryX509StackSetOptions(keys, x509Options(theirs, {authority.own}));
    EXPECT_TRUE(changed.wait());
    EXPECT_FALSE(insTlsChannelTrustChanged(channel));
    EXPECT_EQ(send(channel, "x"), 1);
}

TEST_F(Tls, KeepsSuppressedBytesOutOfTheTrace) {
    FarEnd farEnd(TLS_client_method());
    Ref<InsTlsChannel> channel = establish(farEnd);
    TraceRecord trace(true);
    send(channel, "public");
    // The last argument keeps these bytes from being traced. The first text goes the usual way and
    // must appear, which proves that the trace records contents and that the absence of the second
    // one means something.
    ins___TlsChannelSend(channel, Ref(pb::buffer("secret")), 0, 6, PB_TRUE);
    EXPECT_EQ(farEnd.receive(12), "publicsecret");
    EXPECT_TRUE(trace.has("public"));
    EXPECT_FALSE(trace.has("secret"));
}

TEST_F(Tls, AcceptsAProposalOnceAndOnlyWithAContext) {
    Ref<InsTlsChannelListener> listener = listen(stack());
    Watch pending;
    // The alert is requested before anybody connects, so it is the new connection that has to set
    // it.
    insTlsChannelListenerListenAddAlertable(listener, pending);
    Socket socket = Socket::connect(portOf(listener));
    EXPECT_TRUE(pending.wait());
    Ref<InsTlsChannelProposal> proposal = nextProposal(listener);
    EXPECT_EQ(inTcpAddressPort(Ref(insTlsChannelProposalRemoteAddress(proposal))), socket.port());
    EXPECT_FALSE(isNull(insTlsChannelProposalAccept(proposal, nullptr)));
    // The first call has taken the connection out of the proposal, and a second gets null instead
    // of another channel on the same socket.
    EXPECT_TRUE(isNull(insTlsChannelProposalAccept(proposal, nullptr)));

    // No X.509 stack has this name, so the stack has no context. Connecting fails at once, whereas
    // a listener still hands out proposals: there the failure shows in accepting, which also
    // closes the connection.
    Ref<InsStack> unready = insStackCreate(Ref(insStackOptionsRestore(store("cryX509StackName missing"))), nullptr);
    EXPECT_FALSE(connect(unready, portOf(listener)));
    listener = listen(unready);
    socket = Socket::connect(portOf(listener));
    EXPECT_TRUE(isNull(insTlsChannelProposalAccept(nextProposal(listener), nullptr)));
    EXPECT_TRUE(socket.waitForClose());
}
