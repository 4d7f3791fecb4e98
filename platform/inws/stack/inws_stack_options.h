// What a WebSocket stack listens on. It is a value: any thread may read it, and a setter copies shared options first.
// A null argument, and a name, host or port that fails its test, end the process.
#pragma once
#include "pb/base/text/pb_string.h"

struct PbStore;

extern "C" {
PB_TYPE(InwsStackOptions, inwsStackOptions, inws, INWS_STACK_OPTIONS);

New<InwsStackOptions> inwsStackOptionsCreate();
New<InwsStackOptions> inwsStackOptionsCreateFrom(InwsStackOptions* source);

// The keys are "inStackName", "insStackName", "host", "port" and "tlsPort". Restoring ignores an invalid value.
New<PbStore> inwsStackOptionsStore(InwsStackOptions* opt, int includeDefaults);
New<InwsStackOptions> inwsStackOptionsRestore(PbStore* store);

// The name of the configured network stack, or null. Without one, nothing listens and nothing connects.
New<PbString> inwsStackOptionsInStackName(InwsStackOptions* opt);
int inwsStackOptionsHasInStackName(InwsStackOptions* opt);
void inwsStackOptionsSetInStackName(Ref<InwsStackOptions>* opt, PbString* inStackName);
void inwsStackOptionsDelInStackName(Ref<InwsStackOptions>* opt);

// The name of the configured TLS stack, or null. Without one there is no wss.
New<PbString> inwsStackOptionsInsStackName(InwsStackOptions* opt);
int inwsStackOptionsHasInsStackName(InwsStackOptions* opt);
void inwsStackOptionsSetInsStackName(Ref<InwsStackOptions>* opt, PbString* insStackName);
void inwsStackOptionsDelInsStackName(Ref<InwsStackOptions>* opt);

// The host by which peers reach the stack, or null. It passes sipsnHostOk.
New<PbString> inwsStackOptionsHost(InwsStackOptions* opt);
int inwsStackOptionsHasHost(InwsStackOptions* opt);
void inwsStackOptionsSetHost(Ref<InwsStackOptions>* opt, PbString* host);
void inwsStackOptionsDelHost(Ref<InwsStackOptions>* opt);

// The port for ws, 80 by default. When it is deleted it reads -1, and nothing listens for ws.
int64_t inwsStackOptionsPort(InwsStackOptions* opt);
int inwsStackOptionsHasPort(InwsStackOptions* opt);
void inwsStackOptionsSetPort(Ref<InwsStackOptions>* opt, int64_t port);
void inwsStackOptionsDelPort(Ref<InwsStackOptions>* opt);
int inwsStackOptionsPortDefault(InwsStackOptions* opt);
void inwsStackOptionsSetPortDefault(Ref<InwsStackOptions>* opt);

// The same for wss, 443 by default.
int64_t inwsStackOptionsTlsPort(InwsStackOptions* opt);
int inwsStackOptionsHasTlsPort(InwsStackOptions* opt);
void inwsStackOptionsSetTlsPort(Ref<InwsStackOptions>* opt, int64_t tlsPort);
void inwsStackOptionsDelTlsPort(Ref<InwsStackOptions>* opt);
int inwsStackOptionsTlsPortDefault(InwsStackOptions* opt);
void inwsStackOptionsSetTlsPortDefault(Ref<InwsStackOptions>* opt);
}
