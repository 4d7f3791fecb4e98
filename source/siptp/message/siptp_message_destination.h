// A flow that an outgoing message is going to try, and the location that led to it, if one did. It never changes.
#pragma once
#include "pb/object/pb_object.h"

struct SiptpFlow;
struct SiptpLocation;

extern "C" {
PB_TYPE(SiptpMessageDestination, siptp___MessageDestination, siptp, SIPTP___MESSAGE_DESTINATION);
New<SiptpMessageDestination> siptp___MessageDestinationCreate(SiptpFlow* flow, SiptpLocation* optionalLocation);
New<SiptpFlow> siptp___MessageDestinationFlow(SiptpMessageDestination* dest);
New<SiptpLocation> siptp___MessageDestinationLocation(SiptpMessageDestination* dest);
int siptp___MessageDestinationHasLocation(SiptpMessageDestination* dest);
}
