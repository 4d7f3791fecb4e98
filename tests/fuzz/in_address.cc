// The texts of IP addresses, networks and MAC addresses.
#include <arpa/inet.h>
#include "fuzz.h"
#include "in/in.h"
#include "pb/pb.h"

// What the C library takes for an address, we take for the same one.
static void compareWithLibc(std::string_view data, InAddress* address) {
    // inet_pton needs a NUL at the end, which a view does not promise.
    std::string text(data);
    // The C library would stop at a NUL inside the text and judge just the part before it, while
    // our reader gets the whole.
    if (text.find('\0') != std::string::npos) return;
    uint8_t bytes[16];
    bool isV4 = inet_pton(AF_INET, text.c_str(), bytes) == 1;
    // The comparison goes one way: what inet_pton refuses ends here, so our reader may take more
    // forms than the C library.
    if (!isV4 && inet_pton(AF_INET6, text.c_str(), bytes) != 1) return;
    Ref<InAddress> expected = isV4 ? inAddressCreateV4(bytes) : inAddressCreateV6(bytes);
    if (!address || !inAddressEquals(address, expected)) fuzz::fail("inet_pton reads another address", data);
}

static void tryAll(std::string_view data) {
    Ref<PbString> text = pb::string(data);
    compareWithLibc(data, Ref(inAddressTryCreateFromString(text)));
    // The networks are compared and not the texts, since the input may spell a network differently
    // from inNetworkToString.
    if (Ref<InNetwork> network = inNetworkTryCreateFromString(text)) {
        Ref<InNetwork> again = inNetworkTryCreateFromString(Ref(inNetworkToString(network)));
        if (!again || !inNetworkEquals(again, network)) fuzz::fail("a network's text gives another network", data);
    }
    // Nothing is asked of this result or the two after it: null is as good as a value.
    Ref<InAddress> host = inAddressTryCreateFromHost(text);
    Ref<InNwMacAddress> mac = inNwMacAddressTryCreateFromString(text);
    Ref<InEui48Address> eui48 = inEui48AddressTryCreateFromString(text);
}

static const bool isAdded = fuzz::add({
    .name = "in-address",
    .samples =
        [] {
            return fuzz::split(
                "192.0.2.1|10.1.2.3/8|2001:db8::1/64|1:2:3:4:5:6:7:8|::ffff:192.0.2.1|[::1]|"
                "00:1a:2b:3c:4d:5e");
        },
    .tokens = fuzz::split(":|::|.|/|-|+| |[|]|0|1|255|ffff|0:|1."),
    .beginnings = {"", "::", "1.2.3.4/"},
    .feed = tryAll,
});
