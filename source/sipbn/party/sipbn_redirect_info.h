// One step in the history of a forwarded call: a party, and why the call was redirected. Each is null when absent.
//
// A value: any thread may read it, and a setter first copies an info that others hold too. A null argument ends the
// process. An info is equal only to itself.
#pragma once
#include "sipbn/party/sipbn_reason.h"

extern "C" {
PB_TYPE(SipbnRedirectInfo, sipbnRedirectInfo, sipbn, SIPBN_REDIRECT_INFO);
New<SipbnRedirectInfo> sipbnRedirectInfoCreate();
New<SipbnRedirectInfo> sipbnRedirectInfoCreateFrom(SipbnRedirectInfo* source);

// Restoring ignores an invalid address and never gives null.
New<PbStore> sipbnRedirectInfoStore(SipbnRedirectInfo* info);
New<SipbnRedirectInfo> sipbnRedirectInfoRestore(PbStore* store);

New<SipbnAddress> sipbnRedirectInfoAddress(SipbnRedirectInfo* info);
int sipbnRedirectInfoHasAddress(SipbnRedirectInfo* info);
void sipbnRedirectInfoSetAddress(Ref<SipbnRedirectInfo>* info, SipbnAddress* address);
void sipbnRedirectInfoDelAddress(Ref<SipbnRedirectInfo>* info);

New<SipbnReason> sipbnRedirectInfoReason(SipbnRedirectInfo* info);
int sipbnRedirectInfoHasReason(SipbnRedirectInfo* info);
void sipbnRedirectInfoSetReason(Ref<SipbnRedirectInfo>* info, SipbnReason* reason);
void sipbnRedirectInfoDelReason(Ref<SipbnRedirectInfo>* info);
}
