#include "sipbn/sipbn.h"

static constexpr pb::Step steps[] = {
    {sipbn___AddressPreferenceStartup, sipbn___AddressPreferenceShutdown},
    {sipbn___CpcStartup, sipbn___CpcShutdown},
    {sipbn___MethodStartup, sipbn___MethodShutdown},
    {sipbn___OpaqueStartup, sipbn___OpaqueShutdown},
    {sipbn___PriorityStartup, sipbn___PriorityShutdown},
    {sipbn___PrivacyStartup, sipbn___PrivacyShutdown},
    {sipbn___ResourcePriorityStartup, sipbn___ResourcePriorityShutdown},
    {sipbn___SchemeStartup, sipbn___SchemeShutdown},
    {sipbn___TransportStartup, sipbn___TransportShutdown},
    {sipbn___UserStartup, sipbn___UserShutdown},
    {sipbn___UuiContentStartup, sipbn___UuiContentShutdown},
    {sipbn___UuiEncodingStartup, sipbn___UuiEncodingShutdown},
    {sipbn___UuiPurposeStartup, sipbn___UuiPurposeShutdown},
};

PB_MODULE(sipbn, "SIP Bindings", "2.1", "cry in iri isdn mime pb rfc sipsn tr", "", pb::startup<steps>, nullptr,
          pb::shutdown<steps>);
