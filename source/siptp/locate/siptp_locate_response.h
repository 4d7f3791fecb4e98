// Finds where a response goes, by its top Via: to the maddr of a UDP Via, then to the "received" address, then to the
// host that sent the request. The port is that of the Via; "received" takes "rport" while rfc3581Outgoing is on. A
// maddr counts only if it is an address: nobody but a stranger would have us look up a name for it.
//
// The work begins in Create and may be over when that returns. Releasing the locator stops it. Any thread may call.
// Null arguments end the process, unless their name says that they are optional.
#pragma once
#include "pb/object/pb_object.h"

struct PbSignalable;
struct PbVector;
struct SipsnMessage;
struct SiptpComponent;
struct TrAnchor;

extern "C" {
PB_TYPE(SiptpLocateResponse, siptpLocateResponse, siptp, SIPTP_LOCATE_RESPONSE);

// A message that is no response ends the process.
New<SiptpLocateResponse> siptpLocateResponseCreate(SiptpComponent* comp, SipsnMessage* response,
                                                   TrAnchor* optionalAnchor);
void siptpLocateResponseTraceCompleteAnchor(SiptpLocateResponse* loc, TrAnchor* anchor);

// What it was created with.
New<SiptpComponent> siptpLocateResponseComponent(SiptpLocateResponse* loc);
New<SipsnMessage> siptpLocateResponseResponse(SiptpLocateResponse* loc);

// An error comes with the end, when there is no readable Via or the component has no network.
int siptpLocateResponseEnd(SiptpLocateResponse* loc);
void siptpLocateResponseEndAddSignalable(SiptpLocateResponse* loc, PbSignalable* signalable);
void siptpLocateResponseEndDelSignalable(SiptpLocateResponse* loc, PbSignalable* signalable);
int siptpLocateResponseError(SiptpLocateResponse* loc);
void siptpLocateResponseErrorAddSignalable(SiptpLocateResponse* loc, PbSignalable* signalable);
void siptpLocateResponseErrorDelSignalable(SiptpLocateResponse* loc, PbSignalable* signalable);

// A vector of SiptpLocation, the best first; empty when DNS knows nothing. Null before the end and after an error.
New<PbVector> siptpLocateResponseLocations(SiptpLocateResponse* loc);
int siptpLocateResponseHasLocations(SiptpLocateResponse* loc);

PB_TYPE(SiptpLocateResponseImp, siptp___LocateResponseImp, siptp, SIPTP___LOCATE_RESPONSE_IMP);
}
