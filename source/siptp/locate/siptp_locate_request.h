// Finds the next hop of a request: the locations of the host in its first Route, or else in its Request-URI.
//
// The work begins in Create and may be over when that returns. Releasing the locator stops it. Any thread may call.
// Null arguments end the process, unless their name says that they are optional.
#pragma once
#include "siptp/location/siptp_locate_flags.h"

struct PbSignalable;
struct PbVector;
struct SipsnMessage;
struct SiptpComponent;
struct TrAnchor;

extern "C" {
PB_TYPE(SiptpLocateRequest, siptpLocateRequest, siptp, SIPTP_LOCATE_REQUEST);

// A message that is no request ends the process. The flags are SIPTP_LOCATE_FLAG_* bits.
New<SiptpLocateRequest> siptpLocateRequestCreate(SiptpComponent* comp, SipsnMessage* request, int64_t flags,
                                                 TrAnchor* optionalAnchor);
void siptpLocateRequestTraceCompleteAnchor(SiptpLocateRequest* loc, TrAnchor* anchor);

// What it was created with.
New<SiptpComponent> siptpLocateRequestComponent(SiptpLocateRequest* loc);
New<SipsnMessage> siptpLocateRequestRequest(SiptpLocateRequest* loc);
int64_t siptpLocateRequestFlags(SiptpLocateRequest* loc);

// An error comes with the end, when the next hop is no SIP IRI or the component has no network.
int siptpLocateRequestEnd(SiptpLocateRequest* loc);
void siptpLocateRequestEndAddSignalable(SiptpLocateRequest* loc, PbSignalable* signalable);
void siptpLocateRequestEndDelSignalable(SiptpLocateRequest* loc, PbSignalable* signalable);
int siptpLocateRequestError(SiptpLocateRequest* loc);
void siptpLocateRequestErrorAddSignalable(SiptpLocateRequest* loc, PbSignalable* signalable);
void siptpLocateRequestErrorDelSignalable(SiptpLocateRequest* loc, PbSignalable* signalable);

// A vector of SiptpLocation, the best first; empty when DNS knows nothing. Null before the end and after an error.
New<PbVector> siptpLocateRequestLocations(SiptpLocateRequest* loc);
int siptpLocateRequestHasLocations(SiptpLocateRequest* loc);

PB_TYPE(SiptpLocateRequestImp, siptp___LocateRequestImp, siptp, SIPTP___LOCATE_REQUEST_IMP);
}
