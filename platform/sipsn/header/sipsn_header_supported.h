// The Supported header: option tags, which are tokens and are compared without case. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"

extern "C" {
PB_TYPE(SipsnHeaderSupported, sipsnHeaderSupported, sipsn, SIPSN_HEADER_SUPPORTED);

New<SipsnHeaderSupported> sipsnHeaderSupportedCreate();
int64_t sipsnHeaderSupportedOptionTagsLength(SipsnHeaderSupported* hdrSupported);
New<PbString> sipsnHeaderSupportedOptionTagAt(SipsnHeaderSupported* hdrSupported, int64_t index);
int sipsnHeaderSupportedHasOptionTag(SipsnHeaderSupported* hdrSupported, PbString* optionTag);
void sipsnHeaderSupportedSetOptionTag(Ref<SipsnHeaderSupported>* hdrSupported,
                                      PbString* optionTag);  // appends it unless it is there

// Null when the header is absent or one of its words is malformed. An empty header decodes.
New<SipsnHeaderSupported> sipsnHeaderSupportedTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderSupportedEncodeToMessage(SipsnHeaderSupported* hdrSupported, Ref<SipsnMessage>* message);
}
