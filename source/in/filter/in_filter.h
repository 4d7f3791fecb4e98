// Decides which remote addresses may talk to a channel: those that its entries name, and its stack's own. Configurable
// as sort IN_FILTER. Any thread may call.
//
// The list of addresses is rebuilt in the background when the options, the stack or its address change, and at
// intervals. The former list stays in force until all lookups of a rebuild have ended. But if that list is empty or
// lacks every host that it names, the new one is in force at once, and grows with each answer. A lookup that fails adds
// nothing, so its host is shut out until the next rebuild. If DNS gave no answer, that follows after 10 s at the
// latest, and after twice as long each time that it gave none for the same names, up to a minute. Without a stack
// nothing is looked up.
#pragma once
#include "in/filter/in_filter_options.h"

struct InAddress;
struct InEndpoint;
struct InTcpAddress;
struct InUdpAddress;
struct TrAnchor;

extern "C" {
PB_TYPE(InFilter, inFilter, in, IN_FILTER);
PB_TYPE(InFilterImp, in___FilterImp, in, IN___FILTER_IMP);
void in___FilterCsStartup();
void in___FilterCsShutdown();

// Entries that need no lookup are in force when this returns.
New<InFilter> inFilterCreate(InFilterOptions* opt, TrAnchor* optionalAnchor);
void inFilterTraceCompleteAnchor(InFilter* filter, TrAnchor* anchor);

// New options take effect in the background. Any other object than the present one starts a rebuild, even an equal one.
New<InFilterOptions> inFilterOptions(InFilter* filter);
void inFilterSetOptions(InFilter* filter, InFilterOptions* opt);

// Whether the address is admitted; a port plays no part. These take no lock and never wait.
int inFilterCheck(InFilter* filter, InAddress* address);
int inFilterCheckTcpAddress(InFilter* filter, InTcpAddress* address);
int inFilterCheckUdpAddress(InFilter* filter, InUdpAddress* address);
int in___FilterCheckEndpoint(InFilter* filter, const InEndpoint* endpoint);
}
