// What the tests of interfaces and stacks need: a cable to work on, and the trace to read.
#pragma once
#include "in/fixtures.h"
#include "support/network.h"
#include "support/trace.h"

// The host has the interfaces a0 and b0 beside lo. They are the two ends of a cable, down and without addresses.
struct HostWithCable : testing::Test {
    void SetUp() override {
        NEEDS_OWN_NETWORK();
        outputOf(
            "ip link add a0 address 02:00:00:00:00:0a type veth peer name b0 && "
            "ip link set a0 addrgenmode none && ip link set b0 addrgenmode none");
        rereadInterfaces();
    }

    void TearDown() override {
        if (!hasOwnNetwork()) return;
        outputOf("ip link del a0; ip link del c0; true");
        rereadInterfaces();
    }

    // Runs commands of `ip`, separated by semicolons, and has the module see the outcome. No stack may be alive.
    static void arrange(std::string commands) {
        std::ranges::replace(commands, ';', '\n');
        outputOf("echo '" + commands + "' | ip -batch -");
        rereadInterfaces();
    }

    static Ref<InNwInterface> interface(const char* name) { return inNwInterfacesInterfaceByIdentifier(text(name)); }

    // What the kernel says. Each address is followed by a blank: "192.0.2.1/24 2001:db8::1/64 "
    static std::string addressesOf(const std::string& name) {
        return outputOf("ip -o addr show " + name + " | awk '{ printf \"%s \", $4 }'");
    }

    static bool isUp(const std::string& name) { return !outputOf("ip link show " + name + " up").empty(); }
};

// The identifiers of interfaces, each followed by a blank.
inline std::string identifiersOf(Ref<PbVector> interfaces) {
    std::string identifiers;
    for (InNwInterface* interface : pb::elements<InNwInterface>(interfaces))
        identifiers += printed(inNwInterfaceIdentifier(interface)) + ' ';
    return identifiers;
}
