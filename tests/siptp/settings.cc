// Whoever judges a configuration learns from the readers which settings were not taken. Here they read all settings of
// all sorts that can be configured: a good one must never count as a mistake, and no other may be dropped in silence.
#include <gtest/gtest.h>
#include <functional>
#include "cs/cs.h"
#include "siptp/siptp.h"
#include "support/certificates.h"
#include "support/values.h"

// Settings without a default. The others come from the sorts themselves.
constexpr const char* withoutDefault = R"(
CS_CONDITION {
    ruleset { rules [ { operandA { moduleName cs
                                   objectName net
                                   statusItemName csMaintenanceModeActive
                                   defaultValue 1 }
                        operandB { defaultValue 2 } } ] }
    hysteresisRuleset { operator CS_CONDITION_RULESET_OPERATOR_OR }
}
CRY_X509_STACK {
    identity { privateKey KEY
               certificate CERTIFICATE
               extraCertificates [ CERTIFICATE CERTIFICATE ] }
    identityVaultIdentifier "00000000000000000000000000000001"
    trustedCertificates [ CERTIFICATE ]
    synchronizedTrustedCertificates [ CERTIFICATE ]
    trustedSans [ { type CRY_X509_SAN_TYPE_DNS_NAME
                    dnsName a.test }
                  { type CRY_X509_SAN_TYPE_IP_ADDRESS
                    ipAddress "2001:db8::1" } ]
}
INS_STACK { cryX509StackName x509
            opensslCipherList "HIGH:!aNULL" }
INWS_STACK { inStackName net
             insStackName tls
             host a.test }
IN_FILTER { stackName net
            entries [ { host a.test
                        flags IN_FILTER_ENTRY_FLAG_DNS_QUERY_ADDRESSES
                        addressVersion IN_ADDRESS_VERSION_6
                        addressMatchingBits 24
                        dnsSrvPrefixes [ "_sip._udp" ] } ] }
IN_MAP_STACK { backendStackName map }
IN_MAP_STATIC_STACK { host a.test
                      tcpPortMappings [ { portRange { firstPort 5060
                                                      count 2 }
                                          offset -10 } ]
                      udpPortMappings [ { portRange { firstPort 5060
                                                      count 2 } } ] }
IN_NW_STACK { interfaceIdentifier lo
              csConditionName when
              layer3UnicastAddress "127.0.0.1"
              layer3Network "127.0.0.0/8" }
IN_STACK { interface lo
           network "127.0.0.0/8"
           addressVersion IN_ADDRESS_VERSION_4
           address "127.0.0.1"
           tcpOptions { portRange { firstPort 1024
                                    count 9 } }
           udpOptions { portRange { firstPort 1024
                                    count 9 } } }
SIPTP_COMPONENT { inStackName net
                  inQosStackName qos
                  inMapStackName map
                  inFilterName peers
                  insStackName tls
                  inwsStackName ws
                  overrideHost a.test }
)";

static std::string replacedAll(std::string text, const std::string& part, const std::string& replacement) {
    for (size_t at = 0; (at = text.find(part, at)) != text.npos; at += replacement.size())
        text.replace(at, part.size(), replacement);
    return text;
}

// PEM lines as a list of strings.
static std::string listed(const std::string& pem) { return "[ \"" + replacedAll(pem, "\n", "\" \"") + "\" ]"; }

struct Settings : testing::Test {
    static constexpr cs::Configurable<SiptpComponent, SiptpOptions> configurable = {
        .create = siptpComponentCreate,
        .options = siptpComponentOptions,
        .setOptions = siptpComponentSetOptions,
        .defaultOptions = siptpOptionsCreate,
        .restore = siptpOptionsRestore,
        .store = siptpOptionsStore,
        .traceCompleteAnchor = siptpComponentTraceCompleteAnchor,
    };
    const Ref<CsSortBackend> backend = cs::createSortBackend<configurable>();
    Ref<PbStore> given;

    void SetUp() override {
        CertificateAuthority authority;
        std::string all = replacedAll(withoutDefault, "KEY", listed(authority.own.key()));
        given = store(replacedAll(all, "CERTIFICATE", listed(authority.own.certificate())));
        ASSERT_TRUE(given);
    }

    static New<PbStore> kept(PbSort* sort, PbStore* settings, bool withDefaults = false) {
        return csSortNormalizeConfig(sort, settings, withDefaults, PB_TRUE);
    }

    static std::string mistakes(PbSort* sort, PbStore* settings) {
        pb___StoreReadingBegin();
        Ref(kept(sort, settings));
        std::string all;
        for (PbMessage* message : pb::elements<PbMessage>(pb___StoreReadingEnd(settings)))
            all += pb::text(Ref(pbMessageText(message))) + '\n';
        return all;
    }

    // Calls func with the name of each sort and all settings that it knows.
    template <class Func> void forEachSort(Func func) const {
        for (PbSort* sort : pb::elements<PbSort>(csSortTableSortsVector())) {
            if (sort == csStubSort() || sort == csWrappedSort()) continue;  // they keep whatever they get
            SCOPED_TRACE(pb::text(Ref(pbSortName(sort))));
            Ref<PbStore> own = pb::orEmpty(pbStoreStore(given, Ref(pbSortName(sort))));
            EXPECT_EQ(mistakes(sort, own), "");
            func(sort, Ref(kept(sort, own, true)));
        }
    }
};

// Calls func with the name of each value at any depth, and the store with the other value in its place.
using Visitor = std::function<void(const std::string& name, PbStore* changed)>;

static void forEachValue(PbStore* store, const std::string& other, const Visitor& func) {
    for (int64_t i = 0; i < pbStoreLength(store); ++i) {
        std::string name = pb::text(Ref(pbStoreAddressAt(store, i)));
        Ref<PbStore> changed = store;
        if (Ref<PbStore> part = pbStoreStoreAt(store, i)) {
            forEachValue(part, other, [&](const std::string& inner, PbStore* changedPart) {
                pbStoreSetStoreAt(&changed, i, changedPart);
                func(name + '.' + inner, changed);
            });
        } else {
            pbStoreSetValueAt(&changed, i, text(other));
            func(name, changed);
        }
    }
}

TEST_F(Settings, AreGoodInEachEncoding) {
    forEachSort([](PbSort* sort, PbStore* all) {
        EXPECT_GT(pbStoreLength(all), 0);
        for (int64_t encoding = PB_STORE_ENCODING_HEADERLESS_STANDARD; PB_STORE_ENCODING_OK(encoding); ++encoding) {
            Ref<PbBuffer> bytes = pbStoreEncodeHeaderless(all, encoding);
            Ref<PbStore> read = pbStoreDecodeResultStore(Ref(pbStoreDecodeHeaderless(bytes, nullptr, encoding)));
            EXPECT_EQ(mistakes(sort, read), "") << "encoding " << encoding;
        }
    });
}

// A file that was written by hand names no versions, so that all updates take it for an old one.
TEST_F(Settings, AreGoodAloneAndAfterAllUpdates) {
    forEachSort([](PbSort* sort, PbStore* all) {
        for (const auto& member : pb::members(all)) {
            Ref<PbStore> settings = pbStoreCreate();
            if (member.store) pbStoreSetStore(&settings, member.address, member.store);
            else pbStoreSetValue(&settings, member.address, member.value);

            Ref<CsUpdateObject> object = csUpdateObjectCreate(Ref(pbSortName(sort)));
            csUpdateObjectSetConfig(&object, settings);
            Ref<CsUpdate> update = csUpdateCreate(Ref(pbStoreCreate()));
            csUpdateSetObject(&update, Ref(text("x")), object);
            csUpdateTableUpdate(&update);
            Ref<PbStore> updated = csUpdateObjectConfig(Ref(csUpdateObject(update, Ref(text("x")))));
            EXPECT_EQ(mistakes(sort, updated), "") << pb::text(member.address);
        }
    });
}

// Numbers try all flags and the values of all enumerations.
TEST_F(Settings, AreKeptWhenTheyAreGood) {
    int goodCount = 0;
    std::vector<std::string> others = {"-1", "true", "FALSE", "0x1F", "?"};
    for (int bit = 4; bit < 24; ++bit) others.push_back(std::to_string(1 << bit));
    for (int i = 0; i < 10; ++i) others.push_back(std::to_string(i));
    forEachSort([&](PbSort* sort, PbStore* all) {
        for (const std::string& other : others) {
            forEachValue(all, other, [&](const std::string& name, PbStore* changed) {
                if (!mistakes(sort, changed).empty()) return;
                ++goodCount;
                Ref<PbStore> result = kept(sort, changed, true);
                EXPECT_EQ(mistakes(sort, result), "") << name << ' ' << other;
                EXPECT_EQ(shown(Ref(kept(sort, result, true))), shown(result)) << name << ' ' << other;
                bool isDropped = other == "?" && shown(result).find(other) == std::string::npos;
                EXPECT_FALSE(isDropped) << name;
            });
        }
    });
    EXPECT_GT(goodCount, 1000);
}

TEST_F(Settings, AreMistakesWhenTheirNamesAreUnknown) {
    forEachSort([](PbSort* sort, PbStore* all) {
        for (const auto& member : pb::members(all)) {
            Ref<PbStore> renamed = all;
            pbStoreDel(&renamed, member.address);
            std::string name = pb::text(member.address) + 's';
            if (member.store) pb::put(&renamed, name.c_str(), member.store);
            else pb::put(&renamed, name.c_str(), member.value);
            EXPECT_EQ(mistakes(sort, renamed), name + " is unknown\n");
        }
    });
}
