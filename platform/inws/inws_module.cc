/*
 * Registers the module with the runtime, which brings the configurable stack up and down with it.
 */
#include "inws/inws_module.h"
#include "inws/stack/inws_stack.h"

static constexpr pb::Step steps[] = {
    {inws___StackCsStartup, inws___StackCsShutdown},
};

PB_MODULE(inws, "WebSocket Connections", "0.0", "cry cs in ins pb rfc sipsn tr", "", pb::startup<steps>, nullptr,
          pb::shutdown<steps>);
