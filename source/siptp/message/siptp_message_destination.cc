#include "siptp/message/siptp_message_destination.h"
#include "pb/object/pb_record.h"

struct SiptpMessageDestination : pb::Object<SiptpMessageDestination, siptp___sort_SIPTP___MESSAGE_DESTINATION> {
    Ref<SiptpFlow> flow;
    Ref<SiptpLocation> location;

    SiptpMessageDestination(SiptpFlow* flow, SiptpLocation* location) : flow(flow), location(location) {}
};

PB_DEFINE_TYPE(SiptpMessageDestination, siptp___MessageDestination, siptp, SIPTP___MESSAGE_DESTINATION);

New<SiptpMessageDestination> siptp___MessageDestinationCreate(SiptpFlow* flow, SiptpLocation* optionalLocation) {
    PB_CHECK( flow );
    return pb::make<SiptpMessageDestination>(flow, optionalLocation);
}

PB_GET(siptp___MessageDestination, dest, Flow, flow);
PB_GET(siptp___MessageDestination, dest, Location, location);
PB_HAS(siptp___MessageDestination, dest, Location, location);
