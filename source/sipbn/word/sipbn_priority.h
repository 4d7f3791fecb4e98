// How urgent a call is for the one who gets it: the values of the Priority header. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct SipsnHeaderPriority;
struct SipsnMessage;

constexpr int64_t SIPBN_PRIORITY_NON_URGENT = 0;
constexpr int64_t SIPBN_PRIORITY_NORMAL = 1;
constexpr int64_t SIPBN_PRIORITY_URGENT = 2;
constexpr int64_t SIPBN_PRIORITY_EMERGENCY = 3;

constexpr bool SIPBN_PRIORITY_OK(int64_t prio) {
    return prio >= SIPBN_PRIORITY_NON_URGENT && prio <= SIPBN_PRIORITY_EMERGENCY;
}

extern "C" {
void sipbn___PriorityStartup();
void sipbn___PriorityShutdown();

// The name of the constant, for stores and traces. An unknown name gives -1; an invalid value ends the process.
int64_t sipbnPriorityFromString(PbString* pbs);
New<PbString> sipbnPriorityToString(int64_t prio);

// An unknown word, or a message without a readable header, gives -1. An invalid value ends the process.
New<SipsnHeaderPriority> sipbnPriorityEncodeToHeaderPriority(int64_t prio);
int64_t sipbnPriorityTryDecodeFromHeaderPriority(SipsnHeaderPriority* hdrPrio);
void sipbnPriorityEncodeToMessage(int64_t prio, Ref<SipsnMessage>* message);
int64_t sipbnPriorityTryDecodeFromMessage(SipsnMessage* message);
}
