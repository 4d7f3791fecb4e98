/*
 * Runs old configurations through the update and compares what comes out. The Updated constructor
 * writes a single object s as text, updates it and looks up the results, which the tests then read
 * back as sort, config, comment and visibility. A stack may come out as two objects, itself and a
 * certificate stack split off from it, while a newer configuration has to pass through untouched.
 */
#include "cs/cs.h"
#include "ins/fixtures.h"

namespace {
// A configuration with one object "s", after both updates.
struct Updated {
    Ref<CsUpdate> update;
    Ref<CsUpdateObject> stack;
    Ref<CsUpdateObject> x509Stack;  // the one that the stack names
    Ref<PbStore> config;            // of the stack, without that name

    // The default version 14.0 of module in is old enough for both the rename and the split; a
    // test passes other modules to hold one of them back.
    Updated(const std::string& sort, const std::string& given, const std::string& modules = "in { version 14.0; };") {
        update = csUpdateCreate(store("modules {" + modules + "}; objects { s { sort " + sort +
                                      "; comment note; config {" + given + "; }; }; }"));
        csUpdateTableUpdate(&update);
        stack = csUpdateObject(update, text("s"));
        config = csUpdateObjectConfig(stack);
        if (Ref<PbString> name = pbStoreValueCstr(config, "cryX509StackName", -1))
            x509Stack = csUpdateObject(update, name);
        // The name is taken out only when it leads to an object in the update, so the expected
        // configs need not spell it. A name like other, which leads nowhere, stays and is
        // compared.
        if (x509Stack) pbStoreDelCstr(&config, "cryX509StackName", -1);
    }
};
}  // namespace

TEST(Updates, RenameAndSplitOldStacks) {
    const std::string identity = "privateKey { a 1; }; certificate { b 2; }; extraCertificates { c 3; }";

    // An empty x509Stack means that nothing is split off. In the first case the flag OTHER is
    // dropped while defaults OTHER stays as given. Ad hoc generation becomes an identityMode and
    // its flag stays too, but under the SRTP defaults the flag goes and a fallback mode takes its
    // place.
    const struct {
        std::string given, stack, x509Stack;
    } cases[] = {
        {"flags IN_TLS_FLAG_INCLUDE_INSECURE_CIPHER_SUITES|OTHER|IN_TLS_FLAG_DISABLE_TLS_V1; defaults OTHER;"
         "opensslSecurityLevel IN_TLS_OPENSSL_SECURITY_LEVEL_112; certificateStore { trustedCertificates { d 4; }; };" +
             identity,
         "flags INS_STACK_FLAG_DISABLE_TLS_V1|INS_STACK_FLAG_INCLUDE_INSECURE_CIPHER_SUITES; defaults OTHER;"
         "opensslSecurityLevel INS_STACK_OPENSSL_SECURITY_LEVEL_112",
         "identity {" + identity + "; }; trustedCertificates { d 4; }"},
        {"certificateFlags IN_TLS_CERTIFICATE_FLAG_GENERATE_AD_HOC",
         "certificateFlags INS_STACK_CERTIFICATE_FLAG_GENERATE_AD_HOC",
         "identity {}; identityMode CRY_X509_STACK_IDENTITY_MODE_GENERATE"},
        {"subjectAltNames { a { type IN_TLS_SUBJECT_ALT_NAME_TYPE_DNS_NAME; }; b 1;"
         "c { type INS_TLS_SUBJECT_ALT_NAME_TYPE_IP_ADDRESS; }; }",
         "",
         "identity {}; trustedSans { a { type CRY_X509_SAN_TYPE_DNS_NAME; }; b 1; c { type "
         "CRY_X509_SAN_TYPE_IP_ADDRESS; }; }"},
        {"defaults IN_TLS_DEFAULTS_DTLS_SRTP; certificateFlags IN_TLS_CERTIFICATE_FLAG_GENERATE_AD_HOC",
         "defaults INS_STACK_DEFAULTS_DTLS_SRTP; certificateFlags \"\";"
         "cryX509StackFallbackMode INS_STACK_CRY_X509_STACK_FALLBACK_MODE_DTLS_SRTP",
         ""},
        // A stack for SRTP keeps a key of its own.
        {"defaults IN_TLS_DEFAULTS_DTLS_SRTP;" + identity, "defaults INS_STACK_DEFAULTS_DTLS_SRTP",
         "identity {" + identity + "; }"},
        {"cryX509StackName other; privateKey { a 1; }", "cryX509StackName other; privateKey { a 1; }", ""},
    };

    for (const auto& [given, stack, x509Stack] : cases) {
        SCOPED_TRACE(given);
        Updated updated("IN_TLS_STACK", given);
        EXPECT_EQ(printed(csUpdateObjectSortName(updated.stack)), "INS_STACK");
        EXPECT_EQ(shown(updated.config), shown(store(stack)));
        EXPECT_EQ(printed(csUpdateModuleVersion(updated.update, insModule())), "1.0");
        // Comes before the skip, so that a missing object fails here instead of passing unseen.
        ASSERT_EQ(bool(updated.x509Stack), !x509Stack.empty());
        if (!updated.x509Stack) continue;
        EXPECT_EQ(printed(csUpdateObjectSortName(updated.x509Stack)), "CRY_X509_STACK");
        EXPECT_EQ(shown(Ref(csUpdateObjectConfig(updated.x509Stack))), shown(store(x509Stack)));
        EXPECT_EQ(printed(csUpdateObjectComment(updated.x509Stack)), "note");
        EXPECT_FALSE(csUpdateObjectVisible(updated.x509Stack));
    }
}

TEST(Updates, LeaveNewerConfigurationsAlone) {
    Updated renamed("IN_TLS_STACK", "a 1", "in { version 15.0; };");
    EXPECT_EQ(printed(csUpdateObjectSortName(renamed.stack)), "IN_TLS_STACK");
    // 1.0 is the version that the update itself writes for ins, so a configuration that went
    // through once is not split again.
    Updated split("INS_STACK", "privateKey { a 1; }", "ins { version 1.0; };");
    EXPECT_EQ(shown(split.config), shown(store("privateKey { a 1; }")));
}
