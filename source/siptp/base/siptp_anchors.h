// Links between trace streams, as this module makes them.
#pragma once
#include "tr/tr.h"

namespace siptp {
// An anchor for an object that the stream's owner uses. Null for an owner that has no stream.
inline Ref<TrAnchor> anchorOn(TrStream* optionalTrace, const char* optionalAnnotation = nullptr) {
    if (!optionalTrace) return {};
    if (!optionalAnnotation) return trAnchorCreate(optionalTrace, TR_ANCHOR_USES);
    return trAnchorCreateWithAnnotationCstr(optionalTrace, TR_ANCHOR_USES, optionalAnnotation, -1);
}

// A new stream, linked to the creator's if that has given an anchor.
inline Ref<TrStream> createTrace(const char* name, TrAnchor* optionalAnchor) {
    Ref<TrStream> trace = trStreamCreateCstr(name, -1);
    trAnchorComplete(optionalAnchor, trace);
    return trace;
}

// Whether a message gets a stream from the start. One without gets it when somebody completes an anchor with it.
inline bool isWorthTracing(TrAnchor* optionalAnchor) { return optionalAnchor || trSystemAcceptsMessages(); }
}  // namespace siptp
