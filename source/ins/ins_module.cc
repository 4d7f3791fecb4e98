/*
 * Brings the module's parts up and down in two stages, and gives the runtime the descriptor that
 * names the hooks for that. Startup runs the lasting steps and then the stack steps. Shutdown
 * undoes the stack steps alone, and the wait hook undoes the lasting ones.
 */
#include "ins/ins.h"

// What living objects may still use is there until none is left.
static constexpr pb::Step lastingSteps[] = {
    {ins___ModeStartup, ins___ModeShutdown},
    {ins___DtlsFlagsStartup, ins___DtlsFlagsShutdown},
    {ins___DtlsBioStartup, ins___DtlsBioShutdown},
    {ins___DtlsOpensslCtxStartup, ins___DtlsOpensslCtxShutdown},
    {ins___DtlsSrtpProfilesStartup, ins___DtlsSrtpProfilesShutdown},
    {ins___DtlsChannelImpStartup, ins___DtlsChannelImpShutdown},
    {ins___StackDefaultsStartup, ins___StackDefaultsShutdown},
    {ins___StackCryX509StackFallbackModeStartup, ins___StackCryX509StackFallbackModeShutdown},
    {ins___StackFlagsStartup, ins___StackFlagsShutdown},
    {ins___StackCertificateFlagsStartup, ins___StackCertificateFlagsShutdown},
    {ins___StackOpensslSecurityLevelStartup, ins___StackOpensslSecurityLevelShutdown},
    {ins___TlsOpensslCtxStartup, ins___TlsOpensslCtxShutdown},
    {ins___TlsChannelImpStartup, ins___TlsChannelImpShutdown},
    {ins___Csupdate20220401Startup, ins___Csupdate20220401Shutdown},
    {ins___Csupdate20220915Startup, ins___Csupdate20220915Shutdown},
};

// These make stacks, and so need all of the above. They are undone as soon as the module stops.
static constexpr pb::Step stackSteps[] = {
    {ins___StackCsStartup, ins___StackCsShutdown},
    {ins___StackBuiltinStartup, ins___StackBuiltinShutdown},
};

// If the lasting steps report failure, && skips the stack steps, and the module's startup fails as
// a whole.
int ins___ModuleStartup() { return pb::startup<lastingSteps>() && pb::startup<stackSteps>(); }

void ins___ModuleShutdown() { pb::shutdown<stackSteps>(); }

// Belongs after ins___ModuleShutdown: the stacks made by the second list rest on what is taken
// down here.
void ins___ModuleShutdownWait() { pb::shutdown<lastingSteps>(); }

// The nullptr fills a hook that this module doesn't use, between startup and shutdown.
PB_MODULE(ins, "Secure Internetworking", "2.0", "cry cs in openssl pb rfc tr", "", ins___ModuleStartup, nullptr,
          ins___ModuleShutdown, ins___ModuleShutdownWait);
