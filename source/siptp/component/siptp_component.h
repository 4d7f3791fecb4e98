// What a SIP stack creates in order to receive and send. The component keeps a UDP channel and the TCP, TLS and
// WebSocket listeners open as its options say, follows the objects that they name, works out its own IRI, and queues
// the messages that come in. What it can't open it tries again after 50 ms, then after 1 s, and every 30 s in the end.
//
// This module does not make components configurable. The program above it does, with cs::createSortBackend: see
// host/sip_service.cc.
//
// Any thread may call. Null arguments end the process, unless their name says that they are optional. The ports are
// closed a moment after the last reference is released; outgoing messages and locators hold one.
#pragma once
#include "siptp/base/siptp_options.h"
#include "siptp/flow/siptp_message_incoming.h"

struct InAddress;
struct InwsStackState;
struct SiptpComponentFlows;

extern "C" {
PB_TYPE(SiptpComponent, siptpComponent, siptp, SIPTP_COMPONENT);

// Never returns null. The ports that can be opened now are open when it returns.
New<SiptpComponent> siptpComponentCreate(SiptpOptions* opt, TrAnchor* optionalAnchor);
void siptpComponentTraceCompleteAnchor(SiptpComponent* comp, TrAnchor* anchor);

// The options that were given last. They take effect a moment after the call, in the component's process.
New<SiptpOptions> siptpComponentOptions(SiptpComponent* comp);
void siptpComponentSetOptions(SiptpComponent* comp, SiptpOptions* opt);

// What is in effect, all of one moment. Each argument behind the component may be null. Else it points to a reference
// or to null: that is released, and replaced by a new reference, or by null for what is absent. The local IRI is null
// until a channel or listener is open and our own name has been looked up.
void siptpComponentConfiguration(SiptpComponent* comp, Ref<SiptpOptions>* opt, Ref<InStack>* inStack,
                                 Ref<InAddress>* inStackAddress, Ref<InQosStack>* inQosStack,
                                 Ref<InMapStack>* inMapStack, Ref<InFilter>* inFilter, Ref<InsStack>* insStack,
                                 Ref<InwsStack>* inwsStack, Ref<InwsStackState>* inwsStackState,
                                 Ref<PbString>* localIri, Ref<InAddress>* localMappedAddress);

// Add asks for one signal, at the next change of the options or of what siptpComponentConfiguration tells.
void siptpComponentUpdateAddSignalable(SiptpComponent* comp, PbSignalable* signalable);
void siptpComponentUpdateDelSignalable(SiptpComponent* comp, PbSignalable* signalable);

// Takes the oldest received message and decodes it, on the caller's thread. Broken messages are dropped on the way.
// Returns null when none waits, and also after 64 broken ones: after null, always register the alertable again.
New<SiptpMessageIncoming> siptpComponentReceive(SiptpComponent* comp);

// Add asks for one wake-up, when a message waits or at once when one does. Receive may still return null. The alertable
// acts under the lock of the queue, so it must not call this module: usually it schedules a process.
void siptpComponentReceiveAddAlertable(SiptpComponent* comp, PbAlertable* alertable);
void siptpComponentReceiveDelAlertable(SiptpComponent* comp, PbAlertable* alertable);

PB_TYPE(SiptpComponentImp, siptp___ComponentImp, siptp, SIPTP___COMPONENT_IMP);
New<SiptpComponentFlows> siptp___ComponentFlows(SiptpComponent* comp);
}

namespace siptp {
// What locators need to know of siptpComponentConfiguration. The stack and its address may be null.
struct Network {
    Ref<InStack> stack;
    Ref<InAddress> address;
    int64_t componentFlags;  // SIPTP_FLAG_*
};

Network networkOf(SiptpComponent* component);
}  // namespace siptp
