/*
 * Converts a call's urgency between a number and the Priority header, either as a header object or
 * inside a message. The message functions go through the header functions, so the mapping is
 * written down once for each direction.
 */
#include "sipbn/word/sipbn_priority.h"
#include "pb/base/value/pb_enum.h"
#include "sipsn/sipsn.h"

// Brings in the startup, the shutdown and the two name conversions that the header declares.
PB_DEFINE_ENUM(sipbn, Priority, prio, SIPBN_PRIORITY_OK( prio ), PB_NAME(SIPBN_PRIORITY_NON_URGENT),
               PB_NAME(SIPBN_PRIORITY_NORMAL), PB_NAME(SIPBN_PRIORITY_URGENT), PB_NAME(SIPBN_PRIORITY_EMERGENCY));

New<SipsnHeaderPriority> sipbnPriorityEncodeToHeaderPriority(int64_t prio) {
    PB_CHECK( SIPBN_PRIORITY_OK( prio ) );
    if (prio == SIPBN_PRIORITY_NON_URGENT) return sipsnHeaderPriorityCreateNonUrgent();
    if (prio == SIPBN_PRIORITY_NORMAL) return sipsnHeaderPriorityCreateNormal();
    if (prio == SIPBN_PRIORITY_URGENT) return sipsnHeaderPriorityCreateUrgent();
    // The check above leaves only EMERGENCY here. A value added to the range without its own line
    // would be sent as an emergency.
    return sipsnHeaderPriorityCreateEmergency();
}

int64_t sipbnPriorityTryDecodeFromHeaderPriority(SipsnHeaderPriority* hdrPrio) {
    PB_CHECK( hdrPrio );
    if (sipsnHeaderPriorityIsNonUrgent(hdrPrio)) return SIPBN_PRIORITY_NON_URGENT;
    if (sipsnHeaderPriorityIsNormal(hdrPrio)) return SIPBN_PRIORITY_NORMAL;
    if (sipsnHeaderPriorityIsUrgent(hdrPrio)) return SIPBN_PRIORITY_URGENT;
    if (sipsnHeaderPriorityIsEmergency(hdrPrio)) return SIPBN_PRIORITY_EMERGENCY;
    // The header is there but holds a word other than the four.
    return -1;
}

void sipbnPriorityEncodeToMessage(int64_t prio, Ref<SipsnMessage>* message) {
    PB_CHECK( SIPBN_PRIORITY_OK( prio ) );
    PB_CHECK( message );
    PB_CHECK( *message );
    sipsnHeaderPriorityEncodeToMessage(Ref(sipbnPriorityEncodeToHeaderPriority(prio)), message);
}

int64_t sipbnPriorityTryDecodeFromMessage(SipsnMessage* message) {
    PB_CHECK( message );
    Ref<SipsnHeaderPriority> header = sipsnHeaderPriorityTryDecodeFromMessage(message);
    // A missing header gives -1 and not NORMAL, so the caller decides what absence means.
    return header ? sipbnPriorityTryDecodeFromHeaderPriority(header) : -1;
}
