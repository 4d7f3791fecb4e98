/*
 * Checks how a TLS and DTLS stack gets its OpenSSL contexts and when it replaces them. The tests
 * change a stack's options, or the X.509 stack that it refers to by name, and then look into the
 * context that the stack hands out at that moment. Such changes take effect some time later, so
 * the tests ask again through eventually() and fetch the context anew each time. Settings are
 * checked in the OpenSSL context itself or by the lines that its making leaves in the trace.
 */
#include "cs/cs.h"
#include "ins/far_end.h"
#include "support/trace.h"

using Stack = Certified;

// Returns null while the stack has no context, so callers can use it to see whether the stack is
// ready.
static Ref<CryX509Session> sessionOf(InsStack* stack) {
    Ref<InsTlsOpensslCtx> context = ins___StackTlsOpensslCtx(stack);
    return context ? ins___TlsOpensslCtxCryX509Session(context) : nullptr;
}

TEST_F(Stack, MakesItsOwnX509StackWhenNoneIsNamed) {
    Ref<PbObj> configured = csObjectTryCreateBySort(insStackSort(), store("handshakeTimeout 5"), nullptr);
    EXPECT_EQ(shown(Ref(csObjectConfig(configured, false, false))), shown(store("handshakeTimeout 5")));
    EXPECT_FALSE(cryX509SessionHasIdentity(sessionOf(insStackFrom(configured))));
    EXPECT_TRUE(cryX509SessionHasIdentity(sessionOf(Ref(ins___StackBuiltinDtlsSrtp()))));
}

// A key takes a good part of a second, and connections wait for the workers.
TEST_F(Stack, MakesItsKeysWithoutTheWorkers) {
    Ref<InsStack> changed = insStackCreate(Ref(insStackOptionsCreate()), nullptr);  // has no key
    Ref<PbSignal> release = pbSignalCreate();
    auto waitForRelease = [](PbObj* signal) { pbSignalWait(pbSignalFrom(signal)); };
    Ref<PbProcessDomain> workers = pb___ProcessSystemDomainForPriority(PB_PROCESS_PRIORITY_LOW);
    std::vector<Ref<PbProcess>> busy;
    // One process is bound to each thread and blocks there until the signal is asserted. With a
    // thread left free, the test could pass although the key was made by a worker.
    for (int64_t idx = 0; idx < pbProcessDomainThreadCount(workers); ++idx) {
        busy.emplace_back(pb___ProcessCreateOnThread(workers, idx, waitForRelease, pbSignalObj(release), "testBusy"));
        pbProcessSchedule(busy.back());
    }

    Ref<PbStore> generating = store("cryX509StackFallbackMode INS_STACK_CRY_X509_STACK_FALLBACK_MODE_DTLS_SRTP");
    insStackSetOptions(changed, Ref(insStackOptionsRestore(generating)));
    EXPECT_TRUE(eventually([&] { return cryX509SessionHasIdentity(sessionOf(changed)); }));

    pbSignalAssert(release);
    for (PbProcess* process : busy) pbProcessHalt(process);
}

TEST_F(Stack, FollowsTheX509StackThatItNames) {
    Ref<InsStack> stack = insStackCreate(Ref(insStackOptionsRestore(store("cryX509StackName keys"))), nullptr);
    // No object has the name "keys" yet, so neither protocol gets a context.
    EXPECT_FALSE(sessionOf(stack));
    EXPECT_TRUE(isNull(ins___StackDtlsOpensslCtx(stack)));

    Ref<CryX509Stack> keys = x509Stack(ours, {authority.own});
    csObjectTableSet(Ref(csObjectRecordCreate(text("keys"), cryX509StackObj(keys))));
    ASSERT_TRUE(eventually([&] { return sessionOf(stack); }));

    cryX509StackSetOptions(keys, x509Options(theirs, {authority.own}));
    EXPECT_TRUE(eventually([&] {
        Ref<CryX509Identity> identity = cryX509SessionIdentity(sessionOf(stack));
        return cryX509CertificateEquals(Ref(cryX509IdentityCertificate(identity)), certificateOf(theirs));
    }));

    // The name stays the same and only the timeout differs, so new options alone must lead to a
    // new context.
    insStackSetOptions(stack, Ref(insStackOptionsRestore(store("cryX509StackName keys; handshakeTimeout 7"))));
    EXPECT_TRUE(eventually([&] {
        Ref<InsTlsOpensslCtx> context = ins___StackTlsOpensslCtx(stack);
        return insStackOptionsHandshakeTimeout(Ref(ins___TlsOpensslCtxOptions(context))) == 7;
    }));

    csObjectTableDelByName(text("keys"));
    EXPECT_TRUE(eventually([&] { return !sessionOf(stack); }));
}

TEST_F(Stack, PassesItsOptionsToOpenssl) {
    TraceRecord trace;
    Ref<InsStack> strict = stack(
        "opensslSecurityLevel INS_STACK_OPENSSL_SECURITY_LEVEL_0; flags INS_STACK_FLAG_DISABLE_DTLS_V1|"
        "INS_STACK_FLAG_DISABLE_DH_ECDH|INS_STACK_FLAG_INCLUDE_INSECURE_CIPHER_SUITES");
    Ref<InsDtlsOpensslCtx> context = ins___StackDtlsOpensslCtx(strict);
    SSL_CTX* sslCtx = ins___DtlsOpensslCtxPeekOpensslSslCtx(context);
    EXPECT_EQ(SSL_CTX_get_security_level(sslCtx), 0);
    // The mask covers the bits of both DTLS versions. Equality therefore also demands that DTLS
    // 1.2 has stayed enabled.
    EXPECT_EQ(SSL_CTX_get_options(sslCtx) & SSL_OP_NO_DTLS_MASK, SSL_OP_NO_DTLSv1);
    EXPECT_TRUE(trace.has("[ins___DtlsOpensslCtxTryCreate()] ciphers: HIGH:MEDIUM:!DH:!ECDH:!aNULL:!eNULL:@STRENGTH"));
}

TEST_F(Stack, TellsOfSettingsThatCanNotWork) {
    TraceRecord trace;
    stack();
    EXPECT_FALSE(trace.has("(): false"));
    // The key of one identity is paired with the certificate of the other. Both this and the
    // cipher list must be reported, so the first failure may not end the configuring.
    Ref<InsStack> wrong = tlsStack({theirs.keyFile, ours.certificateFile}, authority, "opensslCipherList nonsense");
    EXPECT_TRUE(trace.has("! [ins___TlsOpensslCtxTryCreate()] SSL_CTX_check_private_key(): false"));
    EXPECT_TRUE(trace.has("! [ins___TlsOpensslCtxTryCreate()] SSL_CTX_set_cipher_list(): false"));

    Ref<InsTlsOpensslCtx> context = ins___StackTlsOpensslCtx(wrong);
    STACK_OF(SSL_CIPHER)* suites = SSL_CTX_get_ciphers(ins___TlsOpensslCtxPeekOpensslSslCtx(context));
    FarEnd untouched(TLS_client_method());
    EXPECT_EQ(sk_SSL_CIPHER_num(suites), sk_SSL_CIPHER_num(SSL_get_ciphers(untouched.ssl())));
}
