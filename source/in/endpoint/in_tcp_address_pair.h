// The two ends of a TCP connection, ordered by the local one, then by the remote one. It is a value: any thread may
// read it, and a setter copies a shared one first. A null argument ends the process.
#pragma once
#include "in/endpoint/in_tcp_address.h"

extern "C" {
PB_TYPE(InTcpAddressPair, inTcpAddressPair, in, IN_TCP_ADDRESS_PAIR);
New<InTcpAddressPair> inTcpAddressPairCreate(InTcpAddress* localAddress, InTcpAddress* remoteAddress);
New<InTcpAddressPair> inTcpAddressPairCreateFrom(InTcpAddressPair* source);
New<PbStore> inTcpAddressPairStore(InTcpAddressPair* pair);
New<InTcpAddressPair> inTcpAddressPairTryRestore(PbStore* store);  // null unless both ends are valid

New<InTcpAddress> inTcpAddressPairLocalAddress(InTcpAddressPair* pair);
void inTcpAddressPairSetLocalAddress(Ref<InTcpAddressPair>* pair, InTcpAddress* localAddress);
New<InTcpAddress> inTcpAddressPairRemoteAddress(InTcpAddressPair* pair);
void inTcpAddressPairSetRemoteAddress(Ref<InTcpAddressPair>* pair, InTcpAddress* remoteAddress);
}
