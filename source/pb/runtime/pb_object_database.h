// Inside the object core: the lists of living objects, which debugging flags switch on, and the logs of objects.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t { PB___OBJ_TYPE_OBJECT, PB___OBJ_TYPE_SORT, PB___OBJ_TYPE_MODULE };

inline int64_t PB___RETAIN_COUNT_VALUE(const std::atomic<int64_t>& count) { return count; }

inline int64_t PB___ATOMIC_INT_COMPARE_EXCHANGE(std::atomic<int64_t>* word, int64_t old, int64_t fresh) {
    word->compare_exchange_strong(old, fresh);
    return old;  // what stood there
}

namespace pb {
extern bool databaseWasOn;  // since then objects may stand in the lists, also after shutdown
void enterDatabase(PbObj* obj);
void leaveDatabase(PbObj* obj);
void freeLog(PbObj* obj);
}  // namespace pb
