// A number that shows a person which trace streams, one after the other, belong to the same object of the
// configuration. Each new mark has the next number. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(TrMark, trMark, tr, TR_MARK);
New<TrMark> trMarkCreate();

// Retires the mark. Streams may still hold it, but it is not written any more.
void tr___SystemMarkScrub(TrMark* mark);
}
