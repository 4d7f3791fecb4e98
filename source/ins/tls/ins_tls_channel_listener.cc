/*
 * Puts TLS in front of a TCP listener without doing any TLS itself. Creation ties an InsStack to a
 * new TCP listener, and Listen takes a waiting TCP proposal from that and wraps it, with the
 * stack, into a TLS proposal. Every other call except the stack getter and the trace anchor goes
 * straight to the TCP listener, so readiness, errors and mapping are its state, not kept here a
 * second time.
 */
#include "ins/tls/ins_tls_channel_listener.h"
#include "in/in.h"
#include "ins/stack/ins_stack.h"
#include "pb/object/pb_record.h"
#include "tr/tr.h"

// Fields are set during creation and not changed afterwards, which is why calls from several
// threads need no monitor here. Destruction runs from the last field to the first: the TCP
// listener is let go before the stack, and the trace goes last.
struct InsTlsChannelListener : pb::Object<InsTlsChannelListener, ins___sort_INS_TLS_CHANNEL_LISTENER> {
    Ref<TrStream> trace = tr::stream("INS_TLS_CHANNEL_LISTENER");
    Ref<InsStack> stack;
    // Null only inside insTlsChannelListenerTryCreate. A listener that was handed out has one, so
    // the functions below use it without a test.
    Ref<InTcpChannelListener> tcpListener;
};

PB_DEFINE_TYPE(InsTlsChannelListener, insTlsChannelListener, ins, INS_TLS_CHANNEL_LISTENER);

New<InsTlsChannelListener> insTlsChannelListenerTryCreate(InsStack* stack, InStack* inStack,
                                                          InQosStack* optionalQosStack, InMapStack* optionalMapStack,
                                                          InFilter* optionalFilter, int64_t optionalLocalPort,
                                                          int64_t tcpFlags, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( inStack );
    Ref lsn = pb::make<InsTlsChannelListener>();
    // Comes before the steps that can fail, so that a failed creation also shows up under the
    // caller's anchor.
    trAnchorComplete(optionalAnchor, lsn->trace);
    lsn->stack = stack;
    insStackTraceCompleteAnchor(stack, tr::anchor(lsn->trace, TR_ANCHOR_ON));
    lsn->tcpListener =
        inTcpChannelListenerTryCreate(inStack, optionalQosStack, optionalMapStack, optionalFilter, optionalLocalPort,
                                      tcpFlags, tr::anchor(lsn->trace, TR_ANCHOR_USES));
    // Returning drops the only reference to the half-made listener, which releases the stack
    // again.
    if (!lsn->tcpListener) {
        tr::fail(lsn->trace, "[insTlsChannelListenerTryCreate()] inTcpChannelListenerTryCreate(): null");
        return nullptr;
    }
    return lsn;
}

void insTlsChannelListenerTraceCompleteAnchor(InsTlsChannelListener* lsn, TrAnchor* anchor) {
    PB_CHECK( lsn );
    trAnchorComplete(anchor, lsn->trace);
}

PB_GET(insTlsChannelListener, lsn, Stack, stack);

New<InsTlsChannelProposal> insTlsChannelListenerListen(InsTlsChannelListener* lsn) {
    // Also the null check for lsn: it runs through tcpOf, before lsn is used directly below.
    if (insTlsChannelListenerError(lsn)) return nullptr;
    Ref<InTcpChannelProposal> tcpProp = inTcpChannelListenerListen(lsn->tcpListener);
    if (!tcpProp) return nullptr;
    // One anchor serves both the TCP proposal and the TLS proposal made from it, which links the
    // two in the trace to this listener.
    Ref<TrAnchor> anchor = tr::anchor(lsn->trace, TR_ANCHOR_CREATES);
    inTcpChannelProposalTraceCompleteAnchor(tcpProp, anchor);
    return ins___TlsChannelProposalCreate(lsn->stack, tcpProp, anchor);
}

// Ends the process on a null listener, and so does that check for all the forwarding functions.
// The pointer is borrowed: it holds as long as the caller keeps its reference to lsn.
static InTcpChannelListener* tcpOf(InsTlsChannelListener* lsn) {
    PB_CHECK( lsn );
    return lsn->tcpListener;
}

// The alertable is registered with the TCP listener itself, so a wake-up tells of a waiting TCP
// connection, before any TLS data has been looked at here.
void insTlsChannelListenerListenAddAlertable(InsTlsChannelListener* lsn, PbAlertable* alertable) {
    inTcpChannelListenerListenAddAlertable(tcpOf(lsn), alertable);
}

void insTlsChannelListenerListenDelAlertable(InsTlsChannelListener* lsn, PbAlertable* alertable) {
    inTcpChannelListenerListenDelAlertable(tcpOf(lsn), alertable);
}

// The InStack below TCP; insTlsChannelListenerStack returns the InsStack.
New<InStack> insTlsChannelListenerInStack(InsTlsChannelListener* lsn) { return inTcpChannelListenerStack(tcpOf(lsn)); }

New<InQosStack> insTlsChannelListenerQosStack(InsTlsChannelListener* lsn) {
    return inTcpChannelListenerQosStack(tcpOf(lsn));
}

int insTlsChannelListenerHasQosStack(InsTlsChannelListener* lsn) { return inTcpChannelListenerHasQosStack(tcpOf(lsn)); }

New<InMapStack> insTlsChannelListenerMapStack(InsTlsChannelListener* lsn) {
    return inTcpChannelListenerMapStack(tcpOf(lsn));
}

int insTlsChannelListenerHasMapStack(InsTlsChannelListener* lsn) { return inTcpChannelListenerHasMapStack(tcpOf(lsn)); }

New<InFilter> insTlsChannelListenerFilter(InsTlsChannelListener* lsn) { return inTcpChannelListenerFilter(tcpOf(lsn)); }

int insTlsChannelListenerHasFilter(InsTlsChannelListener* lsn) { return inTcpChannelListenerHasFilter(tcpOf(lsn)); }

New<InTcpAddress> insTlsChannelListenerLocalAddress(InsTlsChannelListener* lsn) {
    return inTcpChannelListenerLocalAddress(tcpOf(lsn));
}

int64_t insTlsChannelListenerTcpFlags(InsTlsChannelListener* lsn) { return inTcpChannelListenerFlags(tcpOf(lsn)); }

// Only the TCP listener's error counts. A null from Listen does not set it, so the owner must ask
// here to tell an error from an empty queue.
int insTlsChannelListenerError(InsTlsChannelListener* lsn) { return inTcpChannelListenerError(tcpOf(lsn)); }

void insTlsChannelListenerErrorAddSignalable(InsTlsChannelListener* lsn, PbSignalable* signalable) {
    inTcpChannelListenerErrorAddSignalable(tcpOf(lsn), signalable);
}

void insTlsChannelListenerErrorDelSignalable(InsTlsChannelListener* lsn, PbSignalable* signalable) {
    inTcpChannelListenerErrorDelSignalable(tcpOf(lsn), signalable);
}

int insTlsChannelListenerMapped(InsTlsChannelListener* lsn) { return inTcpChannelListenerMapped(tcpOf(lsn)); }

void insTlsChannelListenerMappedAddSignalable(InsTlsChannelListener* lsn, PbSignalable* signalable) {
    inTcpChannelListenerMappedAddSignalable(tcpOf(lsn), signalable);
}

void insTlsChannelListenerMappedDelSignalable(InsTlsChannelListener* lsn, PbSignalable* signalable) {
    inTcpChannelListenerMappedDelSignalable(tcpOf(lsn), signalable);
}

New<InTcpAddress> insTlsChannelListenerMappedLocalAddress(InsTlsChannelListener* lsn) {
    return inTcpChannelListenerMappedLocalAddress(tcpOf(lsn));
}
