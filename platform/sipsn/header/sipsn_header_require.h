// The Require header: option tags, which are tokens and are compared without case. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"

extern "C" {
PB_TYPE(SipsnHeaderRequire, sipsnHeaderRequire, sipsn, SIPSN_HEADER_REQUIRE);

New<SipsnHeaderRequire> sipsnHeaderRequireCreate();
int64_t sipsnHeaderRequireOptionTagsLength(SipsnHeaderRequire* hdrRequire);
New<PbString> sipsnHeaderRequireOptionTagAt(SipsnHeaderRequire* hdrRequire, int64_t index);
int sipsnHeaderRequireHasOptionTag(SipsnHeaderRequire* hdrRequire, PbString* optionTag);
void sipsnHeaderRequireSetOptionTag(Ref<SipsnHeaderRequire>* hdrRequire,
                                    PbString* optionTag);  // appends it unless it is there

int sipsnHeaderRequirePresentInMessage(SipsnMessage* message);  // malformed or not
// Null when the header is absent or one of its words is malformed. An empty header decodes.
New<SipsnHeaderRequire> sipsnHeaderRequireTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderRequireEncodeToMessage(SipsnHeaderRequire* hdrRequire, Ref<SipsnMessage>* message);
}
