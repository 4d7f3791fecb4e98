// Headers without a start line, such as those of a body part. It is a value: any thread may read it, and the setter
// copies a shared fragment first. The functions work as those of a message do. A null argument ends the process.
#pragma once
#include "sipsn/message/sipsn_message_header.h"

extern "C" {
PB_TYPE(SipsnMessageFragment, sipsnMessageFragment, sipsn, SIPSN_MESSAGE_FRAGMENT);

New<SipsnMessageFragment> sipsnMessageFragmentCreate();
void sipsnMessageFragmentSetHeader(Ref<SipsnMessageFragment>* fragment, SipsnMessageHeader* header);
New<PbVector> sipsnMessageFragmentHeadersVector(SipsnMessageFragment* fragment);
}
