// One end of a link between two trace streams. An object makes an anchor on its own stream and hands it to the creator
// of another object, which completes it with that object's stream. An anchor may be completed any number of times, or
// never. It holds its stream and never changes. Any thread may call.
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

// Links the anchor's stream to trs. The link holds neither stream, and making the same one again changes nothing. The
// anchor may be null, and then nothing is linked.
void trAnchorComplete(TrAnchor* anchor, TrStream* trs);
}

namespace tr {
// Null for an owner that has no stream.
inline Ref<TrAnchor> anchor(TrStream* optionalTrs, int64_t kind, const char* optionalAnnotation = nullptr) {
    if (!optionalTrs) return {};
    if (!optionalAnnotation) return trAnchorCreate(optionalTrs, kind);
    return trAnchorCreateWithAnnotationCstr(optionalTrs, kind, optionalAnnotation, -1);
}
}  // namespace tr
