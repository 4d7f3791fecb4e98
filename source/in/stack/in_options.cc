#include "in/stack/in_options.h"
#include "in/dns/in_dns_options.h"
#include "in/endpoint/in_tcp_options.h"
#include "in/endpoint/in_udp_options.h"
#include "pb/base/store/pb_store_fields.h"

struct InOptions : pb::Object<InOptions, in___sort_IN_OPTIONS> {
    int64_t flags = 0;
    Ref<PbString> interface;
    Ref<InNetwork> network;
    int64_t addressVersion = -1;
    Ref<InAddress> address;
    pb::Setting<Ref<InDnsOptions>> dnsOptions{inDnsOptionsCreate()};
    pb::Setting<Ref<InTcpOptions>> tcpOptions{inTcpOptionsCreate()};
    pb::Setting<Ref<InUdpOptions>> udpOptions{inUdpOptionsCreate()};

    void eachField(auto with) {
        with("flags", flags, inFlagsToString, inFlagsFromString);
        with("interface", interface);
        with("network", network, inNetworkToString, inNetworkTryCreateFromString);
        with("addressVersion", addressVersion, inAddressVersionToString, inAddressVersionFromString);
        with("address", address, inAddressToString, inAddressTryCreateFromString);
    }

    auto operator<=>(const InOptions&) const = default;
};

PB_DEFINE_TYPE(InOptions, inOptions, in, IN_OPTIONS);

New<InOptions> inOptionsCreate() { return pb::make<InOptions>(); }

New<InOptions> inOptionsCreateFrom(InOptions* source) {
    PB_CHECK( source );
    return pb::make<InOptions>(*source);
}

New<PbStore> inOptionsStore(InOptions* opt, int includeDefaults) {
    PB_CHECK( opt );
    Ref<PbStore> store = pb::storeFields(opt, includeDefaults);
    if (includeDefaults || !opt->dnsOptions.isDefault)
        pb::put(&store, "dnsOptions", Ref(inDnsOptionsStore(opt->dnsOptions.value, includeDefaults)));
    if (includeDefaults || !opt->tcpOptions.isDefault)
        pb::put(&store, "tcpOptions", Ref(inTcpOptionsStore(opt->tcpOptions.value, includeDefaults)));
    if (includeDefaults || !opt->udpOptions.isDefault)
        pb::put(&store, "udpOptions", Ref(inUdpOptionsStore(opt->udpOptions.value)));
    return store;
}

New<InOptions> inOptionsRestore(PbStore* store) {
    Ref<InOptions> opt = pb::restoreFields<InOptions>(store);
    pb::restore(store, "dnsOptions", opt->dnsOptions, inDnsOptionsRestore);
    pb::restore(store, "tcpOptions", opt->tcpOptions, inTcpOptionsRestore);
    pb::restore(store, "udpOptions", opt->udpOptions, inUdpOptionsRestore);
    return opt;
}

PB_GET(inOptions, opt, Flags, flags);

void inOptionsSetFlags(Ref<InOptions>* opt, int64_t flags) { PB_EDIT( opt ).flags = inFlagsNormalize(flags); }

PB_OPTIONAL(inOptions, opt, Interface, interface, interface, interface);
PB_OPTIONAL(inOptions, opt, Network, network, network, network);
PB_OPTIONAL(inOptions, opt, AddressVersion, addressVersion, version, IN_ADDRESS_VERSION_OK( version ));
PB_OPTIONAL(inOptions, opt, Address, address, address, address);
PB_SETTING(inOptions, opt, DnsOptions, dnsOptions, dnsOptions, dnsOptions);
PB_SETTING(inOptions, opt, TcpOptions, tcpOptions, tcpOptions, tcpOptions);
PB_SETTING(inOptions, opt, UdpOptions, udpOptions, udpOptions, udpOptions);
