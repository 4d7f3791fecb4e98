/*
 * Describes module siptp to the runtime and brings its parts up and down. One table pairs the
 * start function of each part with the function that undoes it, and both module entry points hand
 * that table to the runtime.
 */
#include "siptp/base/siptp_workers.h"
#include "siptp/flow/siptp_connection_sender.h"
#include "siptp/siptp.h"

// The connection senders come last, behind the workers and the names of the send results.
static constexpr pb::Step steps[] = {
    {siptp___DefaultsStartup, siptp___DefaultsShutdown},
    {siptp___FlagsStartup, siptp___FlagsShutdown},
    {siptp___LocateFlagsStartup, siptp___LocateFlagsShutdown},
    {siptp___FlowTypeStartup, siptp___FlowTypeShutdown},
    {siptp___FlowFlagsStartup, siptp___FlowFlagsShutdown},
    {siptp___FlowChangeResponseStartup, siptp___FlowChangeResponseShutdown},
    {siptp___FlowSendResultStartup, siptp___FlowSendResultShutdown},
    {siptp___ComponentFlowsAcquireErrorStartup, siptp___ComponentFlowsAcquireErrorShutdown},
    {siptp::startWorkers, siptp::stopWorkers},
    {siptp::startConnectionSenders, siptp::stopConnectionSenders},
};

int siptp___ModuleStartup() { return pb::startup<steps>(); }

void siptp___ModuleShutdownWait() { pb::shutdown<steps>(); }

PB_MODULE(siptp, "SIP Transport Layer", "6.1", "cry cs in ins inws pb rfc sipbn sipsn tr", "", siptp___ModuleStartup,
          nullptr, nullptr, siptp___ModuleShutdownWait);
