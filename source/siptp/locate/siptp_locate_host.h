// Finds the locations of a SIP host: by its SRV records for UDP, TCP and TLS, else by its own addresses. It leaves out
// the transports that the options disable and the addresses of another IP version than ours, and never gives WebSocket
// locations. A TLS location accepts only a certificate for the host. Of each transport the first 8 SRV targets count,
// and of each name the first 8 addresses. Look-ups that have no answer after 12 s are given up.
//
// The work begins in Create and may be over when that returns. Releasing the locator stops it. Any thread may call.
// Null arguments end the process, unless their name says that they are optional.
#pragma once
#include "siptp/location/siptp_locate_flags.h"

struct PbSignalable;
struct PbVector;
struct SiptpComponent;
struct TrAnchor;

extern "C" {
PB_TYPE(SiptpLocateHost, siptpLocateHost, siptp, SIPTP_LOCATE_HOST);

// The host must pass sipsnHostOk. Port and transport are valid or -1. With a port, SRV records are asked for only under
// SIPTP_FLAG_FORCE_SRV. A transport that is given goes before the options and SIPTP_LOCATE_FLAG_SECURE.
New<SiptpLocateHost> siptpLocateHostCreate(SiptpComponent* comp, PbString* host, int64_t optionalPort,
                                           int64_t optionalTransport, int64_t flags, TrAnchor* optionalAnchor);
void siptpLocateHostTraceCompleteAnchor(SiptpLocateHost* loc, TrAnchor* anchor);

// What it was created with.
New<SiptpComponent> siptpLocateHostComponent(SiptpLocateHost* loc);
New<PbString> siptpLocateHostHost(SiptpLocateHost* loc);
int64_t siptpLocateHostPort(SiptpLocateHost* loc);
int siptpLocateHostHasPort(SiptpLocateHost* loc);
int64_t siptpLocateHostTransport(SiptpLocateHost* loc);
int siptpLocateHostHasTransport(SiptpLocateHost* loc);
int64_t siptpLocateHostFlags(SiptpLocateHost* loc);

// An error comes with the end, when the component has no network stack or that has no address.
int siptpLocateHostEnd(SiptpLocateHost* loc);
void siptpLocateHostEndAddSignalable(SiptpLocateHost* loc, PbSignalable* signalable);
void siptpLocateHostEndDelSignalable(SiptpLocateHost* loc, PbSignalable* signalable);
int siptpLocateHostError(SiptpLocateHost* loc);
void siptpLocateHostErrorAddSignalable(SiptpLocateHost* loc, PbSignalable* signalable);
void siptpLocateHostErrorDelSignalable(SiptpLocateHost* loc, PbSignalable* signalable);

// A vector of SiptpLocation, the best first; empty when DNS knows nothing. Null before the end and after an error.
New<PbVector> siptpLocateHostLocations(SiptpLocateHost* loc);
int siptpLocateHostHasLocations(SiptpLocateHost* loc);

PB_TYPE(SiptpLocateHostImp, siptp___LocateHostImp, siptp, SIPTP___LOCATE_HOST_IMP);
}
