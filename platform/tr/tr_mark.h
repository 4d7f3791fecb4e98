// Shows a person which streams, one after the other, belong to an object of the configuration. Streams may hold a mark
// that is scrubbed; it is shown no more.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(TrMark, trMark, tr, TR_MARK);
New<TrMark> trMarkCreate();
void tr___SystemMarkScrub(TrMark* mark);
}
