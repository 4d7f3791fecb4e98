/*
 * Numbers marks from one counter for the whole process, starting at 1, so that 0 is free to mean
 * scrubbed.
 */
#include "tr/tr_mark.h"
#include "tr/tr_inner.h"

static std::atomic<int64_t> marks;

struct TrMark : pb::Object<TrMark, tr___sort_TR_MARK> {
    std::atomic<int64_t> number = ++marks;
};
PB_DEFINE_TYPE(TrMark, trMark, tr, TR_MARK)

New<TrMark> trMarkCreate() { return pb::make<TrMark>(); }

void tr___SystemMarkScrub(TrMark* mark) {
    PB_CHECK( mark );
    mark->number = 0;
}

int64_t tr::numberOf(TrMark* mark) { return mark->number; }
