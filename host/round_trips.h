// Shows that the system carries SIP: a component sends an OPTIONS request to its own address, through real sockets, and
// gets the answer back.
#pragma once
#include <optional>
#include <string>
#include <vector>
#include "receiver.h"

struct RoundTrip {
    std::string transport;               // "udp"
    std::string address;                 // "127.0.0.1:5060"
    std::optional<double> milliseconds;  // none when no answer came in time
    std::string failure;                 // then, its reason
};

// One for each transport that the options of each receiver's component leave on. All are under way at once, and are
// tried again for 3 s at most: listeners open a moment after the options are applied.
std::vector<RoundTrip> makeRoundTrips(const std::vector<Receiver*>& receivers);
