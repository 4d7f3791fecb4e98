// A network of the test's own. Each test program enters one when it starts: all ports are free, nothing gets out, and
// its interfaces, addresses and resolver are the test's to change. CTest starts the program anew for each test.
#pragma once
#include <gtest/gtest.h>
#include <string>
#include "support/program.h"

// To be called before the first thread is made. Afterwards the interface "lo" is up with 127.0.0.1/8 and ::1, and the
// resolver asks 127.0.0.1, once, with a time-out of 2 s. Without the rights for it, nothing changes.
void enterOwnNetwork();
bool hasOwnNetwork();

// The first line of a test, or of its SetUp, that uses fixed ports, changes interfaces or asks the resolver.
#define NEEDS_OWN_NETWORK() \
    if (!hasOwnNetwork()) GTEST_SKIP() << "this user may not make namespaces"

// The first line of a test that uses an address of IPv6, which a machine may have switched off.
bool hasIpV6();
#define NEEDS_IPV6() \
    if (!hasIpV6()) GTEST_SKIP() << "this machine has no IPv6"

// A real name server (dnsmasq) on 127.0.0.1, which answers as soon as it is constructed. Names that the options don't
// give are answered with "no such name":
//     NameServer server("--host-record=two.test,192.0.2.9 --srv-host=_sip._udp.test,two.test,5060,10,5");
class NameServer {
    Program program;

public:
    explicit NameServer(const std::string& options);

    // How often it was asked: questions("A", "two.test")
    int questions(const std::string& type, const std::string& name) const;
};
