/*
 * Keeps the first half of a link, a stream with a kind and an annotation, until the second stream
 * is known. The creators differ only in how the annotation becomes a tr::Name, and
 * trAnchorComplete hands all parts to tr::link, which stores and writes the link.
 */
#include "tr/tr_anchor.h"
#include "pb/base/text/pb_string.h"
#include "tr/tr_inner.h"
#include "tr/tr_stream.h"

struct TrAnchor : pb::Object<TrAnchor, tr___sort_TR_ANCHOR> {
    // Holding the stream lets the link be made even after its owner has let go of it.
    Ref<TrStream> stream;
    int64_t kind;
    tr::Name annotation;

    TrAnchor(TrStream* stream, int64_t kind, const tr::Name& annotation)
        : stream(stream), kind(kind), annotation(annotation) {}
};
PB_DEFINE_TYPE(TrAnchor, trAnchor, tr, TR_ANCHOR)

New<TrAnchor> trAnchorCreate(TrStream* trs, int64_t kind) {
    PB_CHECK( trs );
    return pb::make<TrAnchor>(trs, kind, tr::Name());
}

New<TrAnchor> trAnchorCreateWithAnnotation(TrStream* trs, int64_t kind, PbString* annotation) {
    PB_CHECK( trs );
    PB_CHECK( annotation );
    return pb::make<TrAnchor>(trs, kind, tr::Name(tr::show(annotation)));
}

New<TrAnchor> trAnchorCreateWithAnnotationCstr(TrStream* trs, int64_t kind, const char* annotation, int64_t length) {
    PB_CHECK( trs );
    PB_CHECK( annotation );
    return pb::make<TrAnchor>(trs, kind, tr::Name::shared(annotation, length));
}

New<TrAnchor> trAnchorCreateWithAnnotationFormatCstr(TrStream* trs, int64_t kind, const char* format, int64_t length,
                                                     ...) {
    Ref<PbString> annotation;
    // A formatted annotation is made of data, so it takes the way that gives it a copy of its own
    // and does not fill the table of shared names.
    PB_WITH_ARGS(length, annotation = pbStringCreateFromFormatCstrArgList(format, length, args));
    return trAnchorCreateWithAnnotation(trs, kind, annotation);
}

std::string tr::wordOfAnchorKind(int64_t kind) {
    switch (kind) {
        case TR_ANCHOR_USES: return "uses";
        case TR_ANCHOR_CREATES: return "creates";
        case TR_ANCHOR_IS: return "is";
        case TR_ANCHOR_WITHIN: return "within";
        case TR_ANCHOR_ON: return "on";
        case TR_ANCHOR_LEADS_TO: return "leads to";
        // An unknown kind still gives a readable record, with its number in place of the words.
        default: return std::to_string(kind);
    }
}

void trAnchorComplete(TrAnchor* anchor, TrStream* trs) {
    PB_CHECK( trs );
    if (anchor) tr::link(anchor->stream, anchor->kind, trs, anchor->annotation);
}
