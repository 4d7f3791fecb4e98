// What the tests of module in, and of the modules above it, need of addresses and stacks.
#pragma once
#include <gtest/gtest.h>
#include "in/in.h"
#include "support/values.h"
#include "support/waiting.h"

// Null for a text that is none.
inline Ref<InAddress> ipAddress(std::string_view written) { return inAddressTryCreateFromString(text(written)); }

inline Ref<InNetwork> ipNetwork(std::string_view written) { return inNetworkTryCreateFromString(text(written)); }

// A stack from the text of its configuration, as store() reads it. It has chosen its address when this returns.
inline Ref<InStack> stackWith(const std::string& configuration) {
    return inStackCreate(Ref(inOptionsRestore(store(configuration))), nullptr);
}

// A stack that is up on "127.0.0.1" or "::1". More of its configuration may follow.
inline Ref<InStack> loopbackStack(std::string_view address = "127.0.0.1", const std::string& configuration = "") {
    Ref<InOptions> options = inOptionsRestore(store(configuration));
    inOptionsSetAddress(&options, ipAddress(address));
    return inStackCreate(options, nullptr);
}

// Has the module read the host's interfaces now, which it otherwise does every five seconds. A test calls it after it
// has set up its interfaces with `ip`, and before it creates any stack.
inline void rereadInterfaces() {
    for (PbSort* user : {in___StackImpSort(), in___NwStackImpSort()})
        ASSERT_TRUE(eventually([user] { return pbSortObjects(user) == 0; })) << "a stack still uses the list";
    in___NwInterfacesShutdown();
    in___NwInterfacesShutdownWait();
    in___NwInterfacesStartup();
}

// An address and a port. The text must be an address.
inline Ref<InTcpAddress> tcpAddress(std::string_view address, int64_t port) {
    return inTcpAddressCreate(ipAddress(address), port);
}

inline Ref<InUdpAddress> udpAddress(std::string_view address, int64_t port) {
    return inUdpAddressCreate(ipAddress(address), port);
}
