/*
 * Reads SIP and tel IRIs into objects, asks for their parts and writes them back as text.
 * Accessors give decoded text, and writing escapes again what would be mistaken for a delimiter.
 * Malformed text gives null, but some unusable parts are merely dropped or kept among the other
 * parameters. Setters work on a Ref and leave other holders of the same IRI unchanged. Trunk group
 * parameters are kept apart from a SIP IRI and join it only when it is encoded.
 */
#include "sipbn/fixtures.h"

static Ref<SipbnSipIri> sipIri(std::string_view iri) { return sipbnSipIriTryDecode(text(iri)); }

static Ref<SipbnTelIri> telIri(std::string_view iri) { return sipbnTelIriTryDecode(text(iri)); }

TEST(SipIri, IsTakenApart) {
    // Scheme and parameter names come in mixed case and in an unusual order, to show that reading
    // depends on neither.
    Ref<SipbnSipIri> iri = sipIri(
        "SIPS:j%C3%BCrgen%40home:p%3Aw@[2001:db8::1]:5071;SG;x=1;bnc;LR=ON;maddr=239.255.255.1;ttl=15;method=REFER;"
        "opaque=app:voicemail;cpc=payphone;user=phone;transport=TLS?s=a%20b");
    ASSERT_TRUE(iri);
    EXPECT_EQ(sipbnSipIriScheme(iri), SIPBN_SCHEME_SIPS);
    EXPECT_EQ(printed(sipbnSipIriUser(iri)), "jürgen@home");
    EXPECT_EQ(printed(sipbnSipIriPassword(iri)), "p:w");
    EXPECT_EQ(printed(sipbnSipIriHost(iri)), "[2001:db8::1]");
    EXPECT_EQ(sipbnSipIriPort(iri), 5071);
    EXPECT_EQ(sipbnSipIriTransportParameter(iri), SIPBN_TRANSPORT_TLS);
    EXPECT_EQ(sipbnSipIriUserParameter(iri), SIPBN_USER_PHONE);
    EXPECT_EQ(sipbnSipIriCpcParameter(iri), SIPBN_CPC_PAYPHONE);
    EXPECT_EQ(sipbnSipIriOpaqueParameter(iri), SIPBN_OPAQUE_APP_VOICEMAIL);
    EXPECT_EQ(sipbnSipIriMethodParameter(iri), SIPBN_METHOD_REFER);
    EXPECT_EQ(sipbnSipIriTtlParameter(iri), 15);
    EXPECT_EQ(printed(sipbnSipIriMaddrParameter(iri)), "239.255.255.1");
    EXPECT_TRUE(sipbnSipIriHasLrParameter(iri));
    // SG and x have no accessor of their own and count as other parameters.
    EXPECT_TRUE(sipbnSipIriHasOtherParameters(iri));
    // The IRI has the short name "s", yet the header is found as SUBJECT; both are names of
    // Subject.
    EXPECT_EQ(printed(sipsnMessageHeaderLineAt(Ref(sipbnSipIriHeaderCstr(iri, "SUBJECT", -1)), 0)), "a b");
    // Known parameters come first in a fixed order, then the others in lower case and sorted. The
    // ü is written plainly, but the "@" of the user stays escaped because it would end the user
    // part.
    EXPECT_EQ(printed(iri),
              "sips:jürgen%40home:p%3Aw@[2001:db8::1]:5071;transport=tls;user=phone;cpc=payphone;opaque=app:voicemail;"
              "method=REFER;ttl=15;maddr=239.255.255.1;lr;bnc;sg;x=1?Subject=a%20b");
}

TEST(SipIri, IsWrittenBackAsItWasRead) {
    // A semicolon before the "@" belongs to the user, so day=tuesday is no parameter. An escaped
    // name such as %6C%72 is not taken for lr, and an address with two "::" is no maddr.
    for (const char* iri : {
             // RFC 3261, 19.1.3
             "sip:alice@atlanta.com",
             "sip:alice:secretword@atlanta.com;transport=tcp",
             "sip:+1-212-555-1212:1234@gateway.com;user=phone",
             "sips:1212@gateway.com",
             "sip:alice@192.0.2.4",
             "sip:atlanta.com;method=REGISTER?To=alice%40atlanta.com",
             "sip:alice;day=tuesday@atlanta.com",
             // RFC 4475
             "sip:1_unusual.URI~(to-be!sure)&isn't+it$/crazy?,/"
             ";;*:&it+has=1,weird!*pas$wo~d_too.(doesn't-it)@example.com",
             "sip:null-%00-null@example.com",
             // Without "@" there is no user.
             "sip:host:5060",
             // What only resembles a known parameter stays as it is.
             "sip:h;lr=yes;lrx;LR=once;Bnc=1;transport;ttl=x;maddr=[1::2::3];%6C%72",
         })
        EXPECT_EQ(printed(sipIri(iri)), iri);
}

TEST(SipIri, HoldsADomainInItsAsciiForm) {
    // Only host and maddr change to the ASCII form; the user keeps its ö.
    EXPECT_EQ(printed(sipIri("sip:jörg@bücher.example:5070;maddr=ü.example")),
              "sip:jörg@xn--bcher-kva.example:5070;maddr=xn--tda.example");
    EXPECT_TRUE(sipbnSipIriEquals(sipIri("sip:bücher.example"), sipIri("sip:xn--bcher-kva.example")));
    EXPECT_FALSE(sipIri("sip:a@x\uFF20evil.example")) << "it stands for an \"@\"";
}

TEST(SipIri, LosesWhatItCanNotHold) {
    // Of a repeated parameter the last usable value wins, so tcp survives the later foo. A ttl
    // ends at 255. A password that is empty or not UTF-8 goes, but the user stays. Headers are
    // sorted, and those of one name are gathered. A header is dropped if its name is no token or
    // its value holds a line break, which could otherwise begin another header; %C0%8D is not
    // valid UTF-8 either.
    const std::pair<const char*, const char*> cases[] = {
        {"sip:h;transport=foo;user=dialstring;cpc=x;opaque=y;method=invite", "sip:h"},
        {"sip:h;transport=udp;transport=tcp;transport=foo", "sip:h;transport=tcp"},
        {"sip:h;ttl=256", "sip:h"},
        {"sip:alice:@h", "sip:alice@h"},
        {"sip:%61lice:%FF@h", "sip:alice@h"},
        {"sip:h?", "sip:h"},
        {"sip:h?to=1&subject&TO=2&", "sip:h?Subject=&To=1&To=2"},
        {"sip:h?Subject=x%0D%0AEvil:%201&a%20b=1&Alert=%C0%8D%C0%8A&Good=1", "sip:h?Good=1"},
    };
    for (auto [read, expected] : cases) EXPECT_EQ(printed(sipIri(read)), expected) << read;
}

TEST(SipIri, MalformedTextGivesNull) {
    // A user that is not valid UTF-8 spoils the whole IRI, unlike such a password. Ports run from
    // 1 to 65535. An incomplete escape is refused in any part, even in a parameter that would
    // otherwise be dropped, such as cpc=%test.
    for (const char* iri : {"",
                            "sip",
                            "sip:",
                            "tel:+1",
                            "sipx:h",
                            "sip:@h",
                            "sip:a@",
                            "sip:a@b@c",
                            "sip:a%4@h",
                            "sip:J%FCrgen@h",
                            "sip:%C0%8D%C0%8A:secret@h",
                            "sip:h:",
                            "sip:h:0",
                            "sip:h:65536",
                            "sip:h:99999999999999999999",
                            "sip:[::g]",
                            "sip:h;",
                            "sip:h;=1",
                            "sip:h;a=",
                            "sip:h;a=1=2",
                            "sip:h;transport=tcp/x",
                            "sip:h?=1",
                            "sip:h?a=1;b",
                            "sip:h?&",
                            "sip:h;note=100%",
                            "sip:h;%4g=1",
                            "sip:h;cpc=%test",
                            "sip:h?a=%4",
                            "sip:h?%=1",
                            "sip:h "})
        EXPECT_FALSE(sipIri(iri)) << iri;
}

TEST(SipIri, EveryFieldTakesPartInTheOrder) {
    // Each step lets a weightier field outvote the lighter ones: bob@a follows alice@h because the
    // user counts before the host, and sips:a comes last because the scheme counts most. Other
    // parameters weigh more than headers, and lr more than both.
    const char* ascending[] = {"sip:H",         "sip:h",      "sip:h?a=1",   "sip:h?a=2", "sip:h;x", "sip:h;lr",
                               "sip:h;ttl=256", "sip:h:5060", "sip:alice@h", "sip:bob@a", "sips:a"};
    for (size_t i = 1; i < std::size(ascending); ++i) {
        EXPECT_LT(sipbnSipIriCompare(sipIri(ascending[i - 1]), sipIri(ascending[i])), 0) << ascending[i];
        // The text is read twice, so equality here concerns the contents and not one shared
        // object.
        EXPECT_TRUE(sipbnSipIriEquals(sipIri(ascending[i]), sipIri(ascending[i]))) << ascending[i];
    }
    // No ttl is reported for 256, yet the list above ranks this IRI over the one with lr.
    EXPECT_FALSE(sipbnSipIriHasTtlParameter(sipIri("sip:h;ttl=256")));
}

TEST(SipIri, IsBuiltWithoutChangingItsCopies) {
    Ref<SipbnSipIri> original = sipIri("sip:h;other?i=1&Subject=x");
    // Both names share one object until the first setter, which must give iri a copy of its own.
    Ref<SipbnSipIri> iri = original;
    sipbnSipIriSetHost(&iri, text("bücher.example"));
    // The setter accepts any characters; those with a meaning in an IRI are escaped on writing,
    // the line break as %0D%0A.
    sipbnSipIriSetUser(&iri, text("a b\r\n@"));
    sipbnSipIriSetPort(&iri, 5080);
    // Any number but zero sets the flag.
    sipbnSipIriSetBncParameter(&iri, 2);
    sipbnSipIriDelOtherParameters(&iri);
    // The header was read as "i", the short form of Call-ID, and is found in any case.
    EXPECT_TRUE(sipbnSipIriHasHeaderWcstr(iri, L"CALL-ID", -1));
    sipbnSipIriDelHeaderCstr(&iri, "call-id", -1);
    // "s" is short for Subject, so setting this header replaces Subject=x instead of adding a
    // second one. The "&" in its value must be escaped, or it would begin another header.
    Ref<SipsnMessageHeader> header = sipsnMessageHeaderCreateCstr("s", -1);
    sipsnMessageHeaderAppendLine(&header, text("y&z"));
    sipbnSipIriSetHeader(&iri, header);
    EXPECT_EQ(printed(iri), "sip:a%20b%0D%0A%40@xn--bcher-kva.example:5080;bnc?Subject=y%26z");
    EXPECT_EQ(printed(original), "sip:h;other?Call-Id=1&Subject=x");

    sipbnSipIriClearHeaders(&iri);
    EXPECT_EQ(pbVectorLength(Ref(sipbnSipIriHeadersVector(iri))), 0);
    // Setters end the process on values the type can not hold. An empty password is such a value
    // here, while the reader just drops it.
    EXPECT_DEATH(sipbnSipIriSetScheme(&iri, SIPBN_SCHEME_TEL), "scheme == SIPBN_SCHEME_SIP");
    EXPECT_DEATH(sipbnSipIriSetPassword(&iri, text("")), "pbStringLength\\( password \\)");
}

TEST(TrunkGroup, StandsBehindTheUserAndBeforeThePassword) {
    Ref<SipbnTrunkGroupParameters> group = sipbnTrunkGroupParametersCreate();
    auto with = [&](const char* iri) { return printed(sipbnSipIriEncodeWithTrunkGroupParameters(sipIri(iri), group)); };
    // An empty group leaves the IRI as it is.
    EXPECT_EQ(with("sip:+1@h"), "sip:+1@h");
    sipbnTrunkGroupParametersSetTrunkContext(&group, text("+1-630"));
    EXPECT_EQ(with("sip:+1@h"), "sip:+1;trunk-context=+1-630@h");

    sipbnTrunkGroupParametersSetTgrp(&group, text("TG/1:@"));
    sipbnTrunkGroupParametersSetTrunkContext(&group, text("bücher.example"));
    // In the group name ":" and "@" are escaped, since they would end the user part, while "/" may
    // stay. The domain is written in ASCII form.
    EXPECT_EQ(with("sip:+1:1234@h"), "sip:+1;tgrp=TG/1%3A%40;trunk-context=xn--bcher-kva.example:1234@h");
    // Without a user there is nothing for the parameters to follow, so they are left out.
    EXPECT_EQ(with("sip:h"), "sip:h");

    Ref<PbStore> stored = sipbnTrunkGroupParametersStore(group);
    EXPECT_TRUE(sipbnTrunkGroupParametersEquals(Ref(sipbnTrunkGroupParametersRestore(stored)), group));
    // The store keeps the readable domain; the ASCII form appears only in the IRI.
    EXPECT_EQ(printed(pbStoreValueCstr(stored, "trunkContext", -1)), "bücher.example");
}

TEST(TrunkGroup, AContextCanNotChangeTheRestOfAnIri) {
    // A context is either a domain or "+" with digits. "+" alone has no digit and "+1x" is
    // neither.
    for (const char* context : {"x@evil.example", "example.com;lr?a=b", "x\uFF20evil.example", "a b", "", "+", "+1x"}) {
        EXPECT_FALSE(sipbnTelIriTrunkContextOk(text(context))) << context;
        EXPECT_FALSE(sipbnTelIriPhoneContextOk(text(context))) << context;
    }
    // Restoring drops unusable values and keeps going, so a damaged store yields a group without
    // them.
    Ref<SipbnTrunkGroupParameters> group =
        sipbnTrunkGroupParametersRestore(store("tgrp \"\";trunkContext \"x@evil.example\""));
    EXPECT_FALSE(sipbnTrunkGroupParametersHasTgrp(group));
    EXPECT_FALSE(sipbnTrunkGroupParametersHasTrunkContext(group));
}

TEST(TelIri, IsTakenApart) {
    // Names are read in any case, and the second ext replaces the first.
    Ref<SipbnTelIri> iri = telIri(
        "TEL:*7(04)2#;x;trunk-context=+1-630;TGRP=a%2fb%c3%a4;phone-context=xn--bcher-kva.example;ext=1;ext=2-3;isub=%"
        "40:");
    ASSERT_TRUE(iri);
    EXPECT_EQ(printed(sipbnTelIriNumber(iri)), "*7(04)2#");
    EXPECT_EQ(printed(sipbnTelIriIsubParameter(iri)), "@:");
    EXPECT_EQ(printed(sipbnTelIriExtParameter(iri)), "2-3");
    // The context is handed out in readable form but written below in ASCII form again.
    EXPECT_EQ(printed(sipbnTelIriPhoneContextParameter(iri)), "bücher.example");
    EXPECT_EQ(printed(sipbnTelIriTgrpParameter(iri)), "a/bä");
    EXPECT_EQ(printed(sipbnTelIriTrunkContextParameter(iri)), "+1-630");
    EXPECT_EQ(
        printed(iri),
        "tel:*7(04)2#;isub=%40:;ext=2-3;phone-context=xn--bcher-kva.example;tgrp=a/b%C3%A4;trunk-context=+1-630;x");
    // Hyphens, brackets and dots go; the "+" is part of the number and stays.
    EXPECT_EQ(printed(sipbnTelIriRemoveVisualSeparators(text("+1-(201).555"))), "+1201555");
    // Equality minds the case of the domain in a phone-context.
    EXPECT_FALSE(sipbnTelIriEquals(telIri("tel:1;phone-context=a.example"), telIri("tel:1;phone-context=A.example")));
}

TEST(TelIri, IsWrittenBackAsItWasRead) {
    // RFC 3966, 6, and RFC 4904, 5
    for (const char* iri :
         {"tel:+1-201-555-0123", "tel:7042;phone-context=example.com", "tel:863-1234;phone-context=+1-914-555",
          "tel:5550100;phone-context=+1-630;tgrp=TG-1;trunk-context=example.com", "tel:*#"}) {
        EXPECT_EQ(printed(telIri(iri)), iri);
        EXPECT_FALSE(sipbnTelIriHasOtherParameters(telIri(iri))) << iri;
    }
    // Unlike a SIP IRI, which drops transport=foo, a tel IRI keeps a known parameter with an
    // unusable value word for word among the others. Deleting the others therefore removes it.
    for (std::string unusable :
         {"isub=%FF", "tgrp=%C0%8D%C0%8A", "isub", "ext=x", "phone-context=a..b", "trunk-context=/"}) {
        Ref<SipbnTelIri> iri = telIri("tel:1;" + unusable);
        EXPECT_EQ(printed(iri), "tel:1;" + unusable);
        sipbnTelIriDelOtherParameters(&iri);
        EXPECT_EQ(printed(iri), "tel:1") << unusable;
    }
}

TEST(TelIri, MalformedTextGivesNull) {
    // A number needs at least one digit, so "+-" and "-" fail.
    for (const char* iri : {"", "sip:1", "tel:", "tel:+", "tel:+-", "tel:-", "tel:+1a", "tel:1x", "tel:1;", "tel:1;a=",
                            "tel:1;ext=1x", "tel:1;phone-context=+1x", "tel:1?a=b", "tel:1;a=100%", "tel:1;tgrp=%4"})
        EXPECT_FALSE(telIri(iri)) << iri;
    // An extension may consist of separators alone, which a number may not.
    EXPECT_TRUE(sipbnTelIriExtOk(text("-")));
    // What the reader answers with null ends the process when passed to the constructor.
    EXPECT_DEATH(Ref(sipbnTelIriCreate(text("+"))), "sipbnTelIriNumberOk\\( number \\)");
}
