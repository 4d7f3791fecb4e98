// A place that a message may be sent to: an address, and what a connection to it needs besides. It is a value: any
// thread may read it, and a setter first replaces the caller's reference by a copy when others hold the location too.
//
// A getter returns null for what is absent. A null argument, or a text that fails the test named below, ends the
// process.
#pragma once
#include "siptp/location/siptp_address.h"

struct CryX509Sans;

extern "C" {
PB_TYPE(SiptpLocation, siptpLocation, siptp, SIPTP_LOCATION);
New<SiptpLocation> siptpLocationCreate(SiptpAddress* addr);
New<SiptpLocation> siptpLocationCreateFrom(SiptpLocation* source);
New<PbStore> siptpLocationStore(SiptpLocation* loc);
New<SiptpLocation> siptpLocationTryRestore(PbStore* store);  // null without an address, or with an invalid text

New<SiptpAddress> siptpLocationAddress(SiptpLocation* loc);
void siptpLocationSetAddress(Ref<SiptpLocation>* loc, SiptpAddress* addr);

// The name that an owned TLS or WebSocket flow asks the server for (sipsnHostOk).
New<PbString> siptpLocationHost(SiptpLocation* loc);
int siptpLocationHasHost(SiptpLocation* loc);
void siptpLocationSetHost(Ref<SiptpLocation>* loc, PbString* host);
void siptpLocationDelHost(Ref<SiptpLocation>* loc);

// Over TLS and WSS, the peer's certificate must have one of these subject alternative names.
New<CryX509Sans> siptpLocationSans(SiptpLocation* loc);
int siptpLocationHasSans(SiptpLocation* loc);
void siptpLocationSetSans(Ref<SiptpLocation>* loc, CryX509Sans* sans);
void siptpLocationDelSans(Ref<SiptpLocation>* loc);

// What an owned WebSocket flow opens (inwsValidatePath, inwsValidateQuery); "/" without them.
New<PbString> siptpLocationInwsPath(SiptpLocation* loc);
int siptpLocationHasInwsPath(SiptpLocation* loc);
void siptpLocationSetInwsPath(Ref<SiptpLocation>* loc, PbString* inwsPath);
void siptpLocationDelInwsPath(Ref<SiptpLocation>* loc);
New<PbString> siptpLocationInwsQuery(SiptpLocation* loc);
int siptpLocationHasInwsQuery(SiptpLocation* loc);
void siptpLocationSetInwsQuery(Ref<SiptpLocation>* loc, PbString* inwsQuery);
void siptpLocationDelInwsQuery(Ref<SiptpLocation>* loc);
}

namespace siptp {
New<CryX509Sans> sansOf(InAddress* address);  // the names of a peer that is known by this address
}
