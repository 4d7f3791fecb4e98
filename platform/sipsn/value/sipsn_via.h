// One entry of a Via header. It is a value: any thread may read it, and a setter copies a shared entry first. A setter
// keeps every other parameter, known or not. A null argument, and a text or port that fails its test, end the process.
#pragma once
#include "pb/base/text/pb_string.h"

struct InAddress;

extern "C" {
PB_TYPE(SipsnVia, sipsnVia, sipsn, SIPSN_VIA);

// The version is two tokens with "/" between them. The transport is kept in capitals, and a host in its ASCII form.
New<SipsnVia> sipsnViaCreate(PbString* version, PbString* transport, PbString* host);
New<SipsnVia> sipsnViaCreateWithPort(PbString* version, PbString* transport, PbString* host, int64_t port);

New<PbString> sipsnViaVersion(SipsnVia* via);  // such as "SIP/2.0"; it need not pass sipsnVersionIsSip
New<PbString> sipsnViaTransport(SipsnVia* via);
New<PbString> sipsnViaHost(SipsnVia* via);
int sipsnViaHasPort(SipsnVia* via);
int64_t sipsnViaPort(SipsnVia* via);  // -1 when absent

// Null or -1 when the parameter is absent, or its value is no address, host or port.
New<InAddress> sipsnViaReceived(SipsnVia* via);
New<PbString> sipsnViaBranch(SipsnVia* via);
New<PbString> sipsnViaMaddr(SipsnVia* via);
int64_t sipsnViaRportNumeric(SipsnVia* via);
int sipsnViaHasRport(SipsnVia* via);  // with or without a value

void sipsnViaSetBranch(Ref<SipsnVia>* via, PbString* branch);
void sipsnViaSetMaddr(Ref<SipsnVia>* via, PbString* maddr);
void sipsnViaSetReceived(Ref<SipsnVia>* via, InAddress* received);
void sipsnViaSetRportEmpty(Ref<SipsnVia>* via);
void sipsnViaSetRportNumeric(Ref<SipsnVia>* via, int64_t rport);
void sipsnViaDelRport(Ref<SipsnVia>* via);
}

namespace sipsn {  // for this module only
New<SipsnVia> tryDecodeVia(std::string_view text);
std::string encode(SipsnVia* via);
}  // namespace sipsn
