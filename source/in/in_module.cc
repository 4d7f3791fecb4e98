#include "cs/module/cs_module_backend.h"
#include "in/in.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_vector.h"

New<PbStore> in___CsModuleInfoFunc(PbObj*) {
    Ref<PbStore> interfaces = pbStoreCreateArray();
    for (InNwInterface* interface : pb::elements<InNwInterface>(inNwInterfacesVector())) {
        Ref<PbStore> entry = pbStoreCreate();
        pb::put(&entry, "identifier", Ref(inNwInterfaceIdentifier(interface)));
        pb::put(&entry, "state", Ref(inNwInterfaceStateStore(Ref(inNwInterfaceState(interface)))));
        pbStoreAppendStore(&interfaces, entry);
    }
    Ref<PbStore> info = pbStoreCreate();
    pb::put(&info, "interfaces", interfaces);
    return info;
}

static CsModuleBackend* backend;

static void backendStartup() {
    backend = csModuleBackendCreate(inModule(), nullptr, nullptr, in___CsModuleInfoFunc, nullptr, nullptr).obj;
}

static void backendShutdown() { pb::drop(backend); }

int in___ImpQosStartup() { return true; }

void in___ImpQosShutdown() {}

// What living objects may still use is there until none is left: enumerations, flag sets, the locks of the sockets.
static constexpr pb::Step lastingSteps[] = {
    {in___AddressVersionStartup, in___AddressVersionShutdown},
    {in___FlagsStartup, in___FlagsShutdown},
    {in___FilterEntryFlagsStartup, in___FilterEntryFlagsShutdown},
    {in___ImpDnsStartup, in___ImpDnsShutdown},
    {in___MapStackBackendStartup, in___MapStackBackendShutdown},
    {in___MapStaticMapResultStartup, in___MapStaticMapResultShutdown},
    {in___NwAddressTypeStartup, in___NwAddressTypeShutdown},
    {in___NwInterfaceStatusStartup, in___NwInterfaceStatusShutdown},
    {in___NwInterfaceFlagsStartup, in___NwInterfaceFlagsShutdown},
    {[] {}, in___NwInterfacesShutdownWait},  // started with the steps below
    {in___QosDefaultsStartup, in___QosDefaultsShutdown},
    {in___QosLayer2PcpStartup, in___QosLayer2PcpShutdown},
    {in___QosWindowsTrafficTypeStartup, in___QosWindowsTrafficTypeShutdown},
    {in___TcpFlagsStartup, in___TcpFlagsShutdown},
    {in___TcpChannelUnixStartup, in___TcpChannelUnixShutdown},
    {in___TcpChannelListenerUnixStartup, in___TcpChannelListenerUnixShutdown},
    {in___UdpFlagsStartup, in___UdpFlagsShutdown},
    {in___UdpChannelUnixStartup, in___UdpChannelUnixShutdown},
};

// What other modules know of this one, such as its configurable sorts, is withdrawn as soon as the module stops.
static constexpr pb::Step steps[] = {
    {in___StackCsStartup, in___StackCsShutdown},
    {in___Csupdate20130104Startup, in___Csupdate20130104Shutdown},
    {in___Csupdate20171013Startup, in___Csupdate20171013Shutdown},
    {in___Csupdate20180703Startup, in___Csupdate20180703Shutdown},
    {in___Csupdate20190306Startup, in___Csupdate20190306Shutdown},
    {in___Csupdate20200204Startup, in___Csupdate20200204Shutdown},
    {in___Csupdate20200219Startup, in___Csupdate20200219Shutdown},
    {in___FilterCsStartup, in___FilterCsShutdown},
    {[] { in___ImpQosStartup(); }, in___ImpQosShutdown},
    {in___MapStackCsStartup, in___MapStackCsShutdown},
    {in___MapStaticStackBackendStartup, in___MapStaticStackBackendShutdown},
    {in___MapStaticStackCsStartup, in___MapStaticStackCsShutdown},
    {in___NwInterfacesStartup, in___NwInterfacesShutdown},
    {in___NwStackCsStartup, in___NwStackCsShutdown},
    {in___QosStackCsStartup, in___QosStackCsShutdown},
    {backendStartup, backendShutdown},
};

int in___ModuleStartup() { return pb::startup<lastingSteps>() && pb::startup<steps>(); }

void in___ModuleShutdown() { pb::shutdown<steps>(); }

void in___ModuleShutdownWait() { pb::shutdown<lastingSteps>(); }

PB_MODULE(in, "Internetworking", "20.0", "cs iri pb rfc tr unix", "", in___ModuleStartup, in___ImpDnsHalt,
          in___ModuleShutdown, in___ModuleShutdownWait);
