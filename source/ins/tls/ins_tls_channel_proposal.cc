/*
 * Pairs an incoming TCP connection with the stack that is to serve it, and makes a TLS server
 * channel of the two when the owner accepts. Until then, questions about addresses and flags are
 * passed on to the TCP proposal, so there is no second copy to keep in step. Accepting first takes
 * the TCP channel from that proposal, then gives it to a new TLS channel, and either step may end
 * in null.
 */
#include "ins/tls/ins_tls_channel_proposal.h"
#include "in/in.h"
#include "tr/tr.h"

struct InsTlsChannelProposal : pb::Object<InsTlsChannelProposal, ins___sort_INS_TLS_CHANNEL_PROPOSAL> {
    Ref<TrStream> trace = tr::stream("INS_TLS_CHANNEL_PROPOSAL");
    Ref<InsStack> stack;
    Ref<InTcpChannelProposal> tcpProposal;

    InsTlsChannelProposal(InsStack* stack, InTcpChannelProposal* tcpProposal)
        : stack(stack), tcpProposal(tcpProposal) {}
};

PB_DEFINE_TYPE(InsTlsChannelProposal, insTlsChannelProposal, ins, INS_TLS_CHANNEL_PROPOSAL);

New<InsTlsChannelProposal> ins___TlsChannelProposalCreate(InsStack* stack, InTcpChannelProposal* tcpProp,
                                                          TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( tcpProp );
    Ref prop = pb::make<InsTlsChannelProposal>(stack, tcpProp);
    trAnchorComplete(optionalAnchor, prop->trace);
    inTcpChannelProposalTraceCompleteAnchor(tcpProp, tr::anchor(prop->trace, TR_ANCHOR_USES));
    return prop;
}

void insTlsChannelProposalTraceCompleteAnchor(InsTlsChannelProposal* prop, TrAnchor* anchor) {
    PB_CHECK( prop );
    trAnchorComplete(anchor, prop->trace);
}

New<InTcpAddress> insTlsChannelProposalLocalAddress(InsTlsChannelProposal* prop) {
    PB_CHECK( prop );
    return inTcpChannelProposalLocalAddress(prop->tcpProposal);
}

New<InTcpAddress> insTlsChannelProposalRemoteAddress(InsTlsChannelProposal* prop) {
    PB_CHECK( prop );
    return inTcpChannelProposalRemoteAddress(prop->tcpProposal);
}

int64_t insTlsChannelProposalFlags(InsTlsChannelProposal* prop) {
    PB_CHECK( prop );
    return inTcpChannelProposalFlags(prop->tcpProposal);
}

New<InsTlsChannel> insTlsChannelProposalAccept(InsTlsChannelProposal* prop, InsPolicy* optionalPolicy) {
    PB_CHECK( prop );
    Ref<InTcpChannel> tcpChannel = inTcpChannelProposalAccept(prop->tcpProposal);
    // A proposal that was accepted before ends here too, so this is traced as a plain line and not
    // as a failure.
    if (!tcpChannel) {
        tr::line(prop->trace, "[insTlsChannelProposalAccept()] inTcpChannelProposalAccept(): null");
        return nullptr;
    }
    Ref<TrAnchor> anchor = tr::anchor(prop->trace, TR_ANCHOR_LEADS_TO);
    Ref<InsTlsChannel> chan =
        insTlsChannelTryCreateWithTcpChannel(prop->stack, INS_MODE_SERVER, optionalPolicy, tcpChannel, anchor);
    // The TCP channel has left the proposal by now, so the owner can't try again with the same
    // proposal.
    if (!chan) tr::fail(prop->trace, "[insTlsChannelProposalAccept()] insTlsChannelTryCreateWithTcpChannel(): null");
    return chan;
}
