// One end of a link between two streams. An object makes an anchor on its own stream and hands it to the creator of
// another object, which completes it with its own: any number of times, or never.
#pragma once
#include "pb/object/pb_object.h"

struct TrStream;

// How the anchor's stream stands to the other one. A trace shows these words between the two names.
enum : int64_t {
    TR_ANCHOR_USES = 9,
    TR_ANCHOR_CREATES = 10,
    TR_ANCHOR_IS = 12,
    TR_ANCHOR_WITHIN = 17,
    TR_ANCHOR_ON = 18,
    TR_ANCHOR_LEADS_TO = 20,
};

extern "C" {
PB_TYPE(TrAnchor, trAnchor, tr, TR_ANCHOR);

// The kind is one of TR_ANCHOR_*. A trace shows the annotation behind the link.
New<TrAnchor> trAnchorCreate(TrStream* trs, int64_t kind);
New<TrAnchor> trAnchorCreateWithAnnotation(TrStream* trs, int64_t kind, PbString* annotation);
New<TrAnchor> trAnchorCreateWithAnnotationCstr(TrStream* trs, int64_t kind, const char* annotation, int64_t length);
New<TrAnchor> trAnchorCreateWithAnnotationFormatCstr(TrStream* trs, int64_t kind, const char* format, int64_t length,
                                                     ...);
void trAnchorComplete(TrAnchor* anchor, TrStream* trs);  // a null anchor links nothing
}
