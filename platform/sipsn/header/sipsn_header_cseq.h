// The CSeq header: a sequence number below 2^31, and a method. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"

extern "C" {
PB_TYPE(SipsnHeaderCseq, sipsnHeaderCseq, sipsn, SIPSN_HEADER_CSEQ);

New<PbString> sipsnHeaderCseqMethod(SipsnHeaderCseq* hdrCseq);  // a token, with its case kept
void sipsnHeaderCseqSetMethod(Ref<SipsnHeaderCseq>* hdrCseq, PbString* method);

// Null when the header is absent, malformed or there more than once.
New<SipsnHeaderCseq> sipsnHeaderCseqTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderCseqEncodeToMessage(SipsnHeaderCseq* hdrCseq, Ref<SipsnMessage>* message);
}
