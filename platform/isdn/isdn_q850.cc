#include "isdn/isdn.h"
#include "pb/base/text/pb_string.h"

static const char* textOf(int64_t causeValue) {
    switch (causeValue) {
        case 1: return "Unallocated (unassigned) number";
        case 2: return "No route to specified transit network";
        case 3: return "No route to destination";
        case 4: return "Send special information tone";
        case 5: return "Misdialled trunk prefix";
        case 6: return "Channel unacceptable";
        case 7: return "Call awarded and being delivered in an established channel";
        case 8: return "Preemption";
        case 9: return "Preemption - circuit reserved for reuse";
        case 14: return "QoR: ported number";
        case 16: return "Normal call clearing";
        case 17: return "User busy";
        case 18: return "No user responding";
        case 19: return "No answer from user (user alerted)";
        case 20: return "Subscriber absent";
        case 21: return "Call rejected";
        case 22: return "Number changed";
        case 23: return "Redirection to new destination";
        case 24: return "Call rejected due to feature at the destination";
        case 25: return "Exchange routing error";
        case 26: return "Non-selected user clearing";
        case 27: return "Destination out of order";
        case 28: return "Invalid number format (address incomplete)";
        case 29: return "Facility rejected";
        case 30: return "Response to STATUS ENQUIRY";
        case 31: return "Normal, unspecified";
        case 34: return "No circuit/channel available";
        case 38: return "Network out of order";
        case 39: return "Permanent frame mode connection out of service";
        case 40: return "Permanent frame mode connection operational";
        case 41: return "Temporary failure";
        case 42: return "Switching equipment congestion";
        case 43: return "Access information discarded";
        case 44: return "Requested circuit/channel not available";
        case 46: return "Precedence call blocked";
        case 47: return "Resource unavailable, unspecified";
        case 49: return "Quality of service not available";
        case 50: return "Requested facility not subscribed";
        case 53: return "Outgoing calls barred within CUG";
        case 55: return "Incoming calls barred within CUG";
        case 57: return "Bearer capability not authorized";
        case 58: return "Bearer capability not presently available";
        case 62: return "Inconsistency in designated outgoing access information and subscriber class";
        case 63: return "Service or option not available, unspecified";
        case 65: return "Bearer capability not implemented";
        case 66: return "Channel type not implemented";
        case 69: return "Requested facility not implemented";
        case 70: return "Only restricted digital information bearer capability is available";
        case 79: return "Service or option not implemented, unspecified";
        case 81: return "Invalid call reference value";
        case 82: return "Identified channel does not exist";
        case 83: return "A suspended call exists, but this call identity does not";
        case 84: return "Call identity in use";
        case 85: return "No call suspended";
        case 86: return "Call having the requested call identity has been cleared";
        case 87: return "User not member of CUG";
        case 88: return "Incompatible destination";
        case 90: return "Non-existent CUG";
        case 91: return "Invalid transit network selection";
        case 95: return "Invalid message, unspecified";
        case 96: return "Mandatory information element is missing";
        case 97: return "Message type non-existent or not implemented";
        case 98: return "Message not compatible with call state or message type non-existent or not implemented";
        case 99: return "Information element/parameter non-existent or not implemented";
        case 100: return "Invalid information element contents";
        case 101: return "Message not compatible with call state";
        case 102: return "Recovery on timer expiry";
        case 103: return "Parameter non-existent or not implemented, passed on";
        case 110: return "Message with unrecognized parameter, discarded";
        case 111: return "Protocol error, unspecified";
        case 127: return "Interworking, unspecified";
        default: return nullptr;
    }
}

New<PbString> isdnQ850CauseValueText(int64_t causeValue) {
    PB_CHECK( ISDN_Q850_CAUSE_VALUE_OK( causeValue ) );
    const char* text = textOf(causeValue);
    return text ? pbStringCreateFromCstr(text, -1) : nullptr;
}
