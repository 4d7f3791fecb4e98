// The part of the SIP stack above the transport layer: it makes transport components configurable, and takes and
// answers their messages. Module siptp must be loaded. For the main thread.
#pragma once
#include <memory>
#include <vector>
#include "cs/cs.h"
#include "receiver.h"

class SipService {
    Ref<CsSortBackend> backend;
    std::vector<std::unique_ptr<Receiver>> receivers;  // one for each configured component

public:
    SipService();
    ~SipService();  // ends all flows, whatever their peers do

    // To be called when a configuration has been applied.
    void followConfiguration();

    // Has each component send itself a request over each of its transports, and prints a row for each. Takes 3 s at
    // most. False when a row has failed.
    bool showRoundTrips();
};
