// One end of a link between two streams. An object makes an anchor on its own stream and hands it to the creator of
// another object, which completes it with its own: any number of times, or never.
#pragma once
#include "pb/object/pb_object.h"

struct TrStream;

extern "C" {
PB_TYPE(TrAnchor, trAnchor, tr, TR_ANCHOR);

// Kinds: 9 the stream uses the other, 10 creates, 12 is, 17 within, 18 on, 20 leads to.
New<TrAnchor> trAnchorCreate(TrStream* trs, int64_t kind);
New<TrAnchor> trAnchorCreateWithAnnotation(TrStream* trs, int64_t kind, PbString* annotation);
New<TrAnchor> trAnchorCreateWithAnnotationCstr(TrStream* trs, int64_t kind, const char* annotation, int64_t length);
New<TrAnchor> trAnchorCreateWithAnnotationFormatCstr(TrStream* trs, int64_t kind, const char* format, int64_t length,
                                                     ...);
void trAnchorComplete(TrAnchor* anchor, TrStream* trs);  // a null anchor links nothing
}
