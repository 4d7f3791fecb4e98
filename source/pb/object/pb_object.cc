#include "pb/object/pb_object.h"
#include <new>
#include "pb/base/text/pb_format.h"
#include "pb/object/pb_module.h"
#include "pb/object/pb_sort.h"
#include "pb/runtime/pb_object_database.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_unique.h"

// Living objects are counted for each sort. The counters are spread over stripes, so that threads do not all write the
// same cache line. The first threads that count get a stripe to themselves, which they write without a locked
// instruction; later ones share the others. PbSort::liveObjects is the sort's row in every stripe. Rows start at 1; a
// sort has 0 until its first object is made.
constexpr int unsharedStripes = 48;
constexpr int sharedStripes = 16;
constexpr int stripes = unsharedStripes + sharedStripes;
constexpr int rows = 16384;  // the unused ones cost no memory

// Threads use these through std::atomic_ref. Plain numbers need no code that sets them to 0.
struct Count {
    int64_t created, freed;
};

struct alignas(64) Stripe {
    Count count[rows];
};

static Stripe all[stripes];
static std::atomic<PbSort*> sorts[rows];
static std::atomic<int64_t> lastRow;
static std::atomic<int64_t> lastThread;

[[gnu::noinline]] static int64_t takeRow(PbSort* sort) {
    int64_t fresh = ++lastRow;
    PB_CHECK( fresh < rows );
    sorts[fresh] = sort;
    int64_t row = 0;
    return sort->liveObjects.compare_exchange_strong(row, fresh) ? fresh : row;  // another thread may be first
}

[[gnu::noinline]] static Stripe* takeStripe() {
    int64_t thread = lastThread++;
    return &all[thread < unsharedStripes ? thread : unsharedStripes + thread % sharedStripes];
}

static inline void countOne(PbSort* sort, int64_t Count::*kind) {
    [[gnu::tls_model("initial-exec")]] static constinit thread_local Stripe* own = nullptr;
    if (!own) own = takeStripe();
    int64_t row = sort->liveObjects.load(std::memory_order_acquire);
    std::atomic_ref counter(own->count[row ? row : takeRow(sort)].*kind);
    if (own < all + unsharedStripes)
        counter.store(counter.load(std::memory_order_relaxed) + 1, std::memory_order_release);
    else ++counter;
}

// Reads the counts of freed objects first. An object that is made and freed meanwhile can then make the sum too high,
// but never too low.
static int64_t living(PbSort* sort) {
    int64_t row = sort->liveObjects;
    int64_t sum = 0;
    for (Stripe& stripe : all) sum -= std::atomic_ref(stripe.count[row].freed);
    for (Stripe& stripe : all) sum += std::atomic_ref(stripe.count[row].created);
    return sum;
}

int64_t pbSortObjects(PbSort* sort) {
    PB_CHECK( sort );
    return living(sort);
}

std::vector<PbSort*> pb::livingSorts(PbModule* module) {
    std::vector<PbSort*> found;
    for (int64_t row = lastRow; row > 0; --row) {
        PbSort* sort = sorts[row];
        if (sort && sort->module == module && sort->liveObjects == row && living(sort)) found.push_back(sort);
    }
    return found;
}

int64_t pb___ModuleLiveSorts(PbModule* module) {
    PB_CHECK( module );
    return std::ssize(pb::livingSorts(module));
}

void pb___ObjInitialize(PbObj* obj, int64_t size, PbSort* sort) {
    PB_CHECK( sort );
    obj->sort = sort;
    obj->dbgObjectSize = size;
    countOne(sort, &Count::created);
    if (pb___ObjOdbEnabled()) pb::enterDatabase(obj);
}

New<PbObj> pb___ObjCreate(int64_t size, PbSort* sort) {
    PB_CHECK( sort );
    auto* obj = new (pbMemAlloc(size)) PbObj;
    pb___ObjInitialize(obj, size, sort);
    return New(obj);
}

void pb___ObjMakeImmortal(PbObj* obj) {
    if (pb::databaseWasOn) pb::leaveDatabase(obj);
    obj->retainCount = pb::immortalCount;
    countOne(obj->sort, &Count::freed);
}

void pb___ObjFree(PbObj* thisObj) {
    PB_CHECK( thisObj );
    if (thisObj->type != PB___OBJ_TYPE_OBJECT) return;
    PB_CHECK_AS("thisObj->type != PB___OBJ_TYPE_OBJECT || PB___RETAIN_COUNT_VALUE( thisObj->retainCount ) == 0",
                thisObj->retainCount == 0);
    PB_CHECK_AS("thisObj->type != PB___OBJ_TYPE_OBJECT || thisObj->sort", thisObj->sort);
    PbSort* sort = thisObj->sort;
    if (pb::databaseWasOn) pb::leaveDatabase(thisObj);
    if (sort->freeFunc) sort->freeFunc(thisObj);
    if (thisObj->logFirst) pb::freeLog(thisObj);
    if (thisObj->unique != PB___UNIQUE_INVALID) pb___UniquePut(thisObj->unique);
    pbMemFree(thisObj);
    countOne(sort, &Count::freed);  // this comes last, because the module may be unloaded as soon as its count is 0
}

New<PbObj> pbObjRetain(PbObj* obj) {
    PB_CHECK( obj );
    return New(pb::retain(obj));
}

void pbObjRelease(PbObj* obj) {
    PB_CHECK( obj );
    pb::release(obj);
}

int64_t pb___RetainCountIncrement(std::atomic<int64_t>* count) { return ++*count; }

int64_t pb___RetainCountDecrement(std::atomic<int64_t>* count) { return --*count; }

int64_t pb___RetainCountValue(std::atomic<int64_t>* count) { return *count; }

PbSort* pbObjSort(PbObj* thisObj) {
    PB_CHECK( thisObj );
    switch (thisObj->type) {
        case PB___OBJ_TYPE_SORT: return pbSortSort();
        case PB___OBJ_TYPE_MODULE: return pbModuleSort();
        default: return thisObj->sort;
    }
}

int64_t pb___ObjUnique(PbObj* thisObj) {
    PB_CHECK( thisObj );
    if (thisObj->type != PB___OBJ_TYPE_OBJECT) return PB___UNIQUE_INVALID;
    PB_CHECK_AS("thisObj->sort || thisObj->type != PB___OBJ_TYPE_OBJECT", thisObj->sort);
    int64_t unique = thisObj->unique;
    if (unique != PB___UNIQUE_INVALID) return unique;
    int64_t fresh = pb___UniqueGet();
    if (thisObj->unique.compare_exchange_strong(unique, fresh)) return fresh;
    pb___UniquePut(fresh);  // another thread was first
    return unique;
}

int64_t pbObjDefaultCompareFunc(PbObj* thisObj, PbObj* thatObj) {
    PB_CHECK( thisObj );
    PB_CHECK( thatObj );
    int64_t order = pbSortCompare(pbObjSort(thisObj), pbObjSort(thatObj));
    if (order) return order;
    int64_t a = pb___ObjUnique(thisObj);
    int64_t b = pb___ObjUnique(thatObj);
    return a < b ? -1 : a > b;
}

int64_t pbObjCompare(PbObj* objA, PbObj* objB) {
    PB_CHECK( objA );
    PB_CHECK( objB );
    if (objA == objB) return 0;
    if (objA->sort == objB->sort && objA->sort && objA->sort->compareFunc) return objA->sort->compareFunc(objA, objB);
    PbSort* objASort = pbObjSort(objA);
    PbSort* objBSort = pbObjSort(objB);
    PB_CHECK( objASort );
    PB_CHECK( objBSort );
    if (objASort == objBSort && objASort->compareFunc) return objASort->compareFunc(objA, objB);  // sorts, modules
    return pbObjDefaultCompareFunc(objA, objB);
}

New<PbString> pbObjDefaultToStringFunc(PbObj* thisObj) {
    PB_CHECK( thisObj );
    return pb::format("%lc(%^!16i)", pbObjSort(thisObj)->name, pb___ObjUnique(thisObj));
}

New<PbString> pbObjToString(PbObj* thisObj) {
    PB_CHECK( thisObj );
    PbSort* thisObjSort = pbObjSort(thisObj);
    PB_CHECK( thisObjSort );
    Ref<PbString> result =
        thisObjSort->toStringFunc ? thisObjSort->toStringFunc(thisObj) : pbObjDefaultToStringFunc(thisObj);
    PB_CHECK( result );
    return result;
}

int64_t pb___ObjDbgObjectSize(PbObj* thisObj) {
    PB_CHECK( thisObj );
    return thisObj->dbgObjectSize;
}

int64_t pb___ObjDbgAllocationSize(PbObj* thisObj) {
    PB_CHECK( thisObj );
    return thisObj->dbgAllocationSize;
}

void pb___ObjDbgSetAllocationSize(PbObj* thisObj, int64_t size) {
    PB_CHECK( thisObj );
    PB_CHECK( size >= 0 );
    int64_t old = thisObj->dbgAllocationSize;
    bool isUndisturbed = thisObj->dbgAllocationSize.compare_exchange_strong(old, size);
    PB_CHECK_AS("old == PB___ATOMIC_INT_COMPARE_EXCHANGE( &thisObj->dbgAllocationSize, old, size )", isUndisturbed);
}

void pb___ObjDbgSetAllocationSizeN(PbObj* thisObj, int64_t count, int64_t size) {
    PB_CHECK( count >= 0 );
    PB_CHECK( size >= 0 );
    PB_CHECK( PB_INT_MUL_OK( count, size ) );
    pb___ObjDbgSetAllocationSize(thisObj, count * size);
}
