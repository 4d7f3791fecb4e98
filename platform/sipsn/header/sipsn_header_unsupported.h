// The Unsupported header: option tags, which are tokens and are compared without case. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"

extern "C" {
PB_TYPE(SipsnHeaderUnsupported, sipsnHeaderUnsupported, sipsn, SIPSN_HEADER_UNSUPPORTED);

New<SipsnHeaderUnsupported> sipsnHeaderUnsupportedCreate();
int64_t sipsnHeaderUnsupportedOptionTagsLength(SipsnHeaderUnsupported* hdrUnsupported);
New<PbString> sipsnHeaderUnsupportedOptionTagAt(SipsnHeaderUnsupported* hdrUnsupported, int64_t index);
int sipsnHeaderUnsupportedHasOptionTag(SipsnHeaderUnsupported* hdrUnsupported, PbString* optionTag);
void sipsnHeaderUnsupportedSetOptionTag(Ref<SipsnHeaderUnsupported>* hdrUnsupported,
                                        PbString* optionTag);  // appends it unless it is there

// Null when the header is absent or one of its words is malformed. An empty header decodes.
New<SipsnHeaderUnsupported> sipsnHeaderUnsupportedTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderUnsupportedEncodeToMessage(SipsnHeaderUnsupported* hdrUnsupported, Ref<SipsnMessage>* message);
}
