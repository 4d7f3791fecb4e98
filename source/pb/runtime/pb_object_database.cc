// The database's lock guards every list of objects and of sorts; no other lock is taken inside it. The log lock guards
// the chaining of log entries.
#include "pb/runtime/pb_object_database.h"
#include <vector>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_vector.h"
#include "pb/object/pb_module.h"
#include "pb/object/pb_sort.h"
#include "pb/runtime/pb_runtime.h"
#include "pb/runtime/pb_runtime_flags.h"
#include "pb/runtime/pb_stack_trace.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_lock.h"

struct PbObjLog {
    int64_t length;
    uint32_t* chs;  // null when the line is empty
    PbObjLog* next;
};

bool pb::databaseWasOn;
static bool odbEnabled;
static bool objOrigin;  // new objects log the call stack of their creation
static PbLock odbLock{PTHREAD_MUTEX_INITIALIZER};
static PbLock logLock{PTHREAD_MUTEX_INITIALIZER};

void pb___ObjStartup() {
    odbEnabled = pbRuntimeFlags() & PB_RUNTIME_FLAG_OBJECT_DATABASE;
    objOrigin = pbRuntimeFlags() & PB_RUNTIME_FLAG_OBJECT_ORIGIN;
    if (odbEnabled) pb::databaseWasOn = true;
}

void pb___ObjShutdown() {
    odbEnabled = false;
    objOrigin = false;
}

int pb___ObjOdbEnabled() { return odbEnabled; }

void pb___ObjOdbLock() {
    PB_CHECK( odbEnabled );
    pb___LockAcquire(&odbLock);
}

void pb___ObjOdbUnlock() {
    PB_CHECK( odbEnabled );
    pb___LockRelease(&odbLock);
}

// The lists of objects and of sorts are doubly linked through fields of their members.
template <class T> static void link(T*& first, T*& last, T* one, T* T::*previous, T* T::*next) {
    one->*previous = last;
    one->*next = nullptr;
    if (last) last->*next = one;
    else first = one;
    last = one;
}

template <class T> static void unlink(T*& first, T*& last, T* one, T* T::*previous, T* T::*next) {
    T* before = one->*previous;
    T* after = one->*next;
    T*& forwardLink = before ? before->*next : first;
    if (forwardLink != one) return;  // it was made before the database was on
    T*& backwardLink = after ? after->*previous : last;
    forwardLink = after;
    backwardLink = before;
    one->*previous = nullptr;
    one->*next = nullptr;
}

// Writing a log makes objects of these sorts, so logging their origin would never end.
static bool isLogged(PbSort* sort) {
    return sort != pbStringSort() && sort != pbVectorSort() && sort != pbDictSort() && sort != pbBufferSort() &&
           sort != pbStackTraceSort();
}

void pb::enterDatabase(PbObj* obj) {
    PbSort* sort = obj->sort;
    PbModule* module = sort->module;
    pb___LockAcquire(&odbLock);
    if (!sort->objectsFirst && module)
        link(module->sortsFirst, module->sortsLast, sort, &PbSort::sortsPrevious, &PbSort::sortsNext);
    link(sort->objectsFirst, sort->objectsLast, obj, &PbObj::odbPrevious, &PbObj::odbNext);
    pb___LockRelease(&odbLock);
    if (objOrigin && isLogged(sort))
        pb___ObjLogAppendCallStack(obj, 0, -1);  // a tail call, so this function's frame is not logged
}

void pb::leaveDatabase(PbObj* obj) {
    PbSort* sort = obj->sort;
    PbModule* module = sort->module;
    pb___LockAcquire(&odbLock);
    if (sort->objectsFirst) {
        unlink(sort->objectsFirst, sort->objectsLast, obj, &PbObj::odbPrevious, &PbObj::odbNext);
        if (!sort->objectsFirst && module)
            unlink(module->sortsFirst, module->sortsLast, sort, &PbSort::sortsPrevious, &PbSort::sortsNext);
    }
    pb___LockRelease(&odbLock);
}

void pb::freeLog(PbObj* obj) {
    while (PbObjLog* entry = obj->logFirst) {
        obj->logFirst = entry->next;
        pbMemFree(entry->chs);
        pbMemFree(entry);
    }
}

static void append(PbObj* obj, PbString* line) {
    int64_t length = pbStringLength(line);
    auto* chs = length ? static_cast<uint32_t*>(pbMemDupN(pbStringBacking(line), length, sizeof(uint32_t))) : nullptr;
    auto* entry = new (pbMemAlloc(sizeof(PbObjLog))) PbObjLog{length, chs, nullptr};
    pb___LockAcquire(&logLock);
    if (obj->logLast) obj->logLast->next = entry;
    else obj->logFirst = entry;
    obj->logLast = entry;
    pb___LockRelease(&logLock);
}

void pb___ObjLogAppend(PbObj* thisObj, PbString* logMessage) {
    PB_CHECK( thisObj );
    PB_CHECK( logMessage );
    append(thisObj, logMessage);
}

void pb___ObjLogAppendVector(PbObj* thisObj, PbVector* logMessages) {
    PB_CHECK( thisObj );
    PB_CHECK( logMessages );
    for (PbObj* message : pb::elements(logMessages)) append(thisObj, Ref(pbObjToString(message)));
}

void pb___ObjLogAppendCallStack(PbObj* thisObj, int64_t skip, int64_t maxLength) {
    PB_CHECK( thisObj );
    PB_CHECK( skip >= 0 );
    PB_CHECK( PB_INT_ADD_OK( skip, 1 ) );
    Ref<PbStackTrace> trace = pbStackTraceCreate(skip + 1, maxLength);
    pb___ObjLogAppendVector(thisObj, Ref(pbStackTraceVector(trace)));
    append(thisObj, Ref(pbStringCreate()));
}

New<PbVector> pb___ObjLog(PbObj* thisObj) {
    PB_CHECK( thisObj );
    auto next = [](PbObjLog* const& link) {
        pb___LockAcquire(&logLock);
        PbObjLog* entry = link;
        pb___LockRelease(&logLock);
        return entry;
    };
    PbObjLog* entry = next(thisObj->logFirst);
    if (!entry) return nullptr;
    Ref<PbVector> lines = pbVectorCreate();
    for (; entry; entry = next(entry->next))
        pbVectorAppendString(&lines, Ref(pbStringCreateFromCharsCopy(entry->chs, entry->length)));
    return lines;
}

// Takes a reference, unless the object has lost its last one.
static bool retainLiving(PbObj* obj) {
    int64_t count = obj->retainCount;
    while (count > 0 && !obj->retainCount.compare_exchange_weak(count, count + 1)) {
    }
    return count > 0;  // at 0 another thread is about to free it
}

static New<PbVector> vectorOf(const std::vector<PbObj*>& retained) {
    Ref<PbVector> vec = pbVectorCreate();
    for (PbObj* obj : retained) {
        pbVectorAppendObj(&vec, obj);
        pb::release(obj);
    }
    return vec;
}

static void take(std::vector<PbObj*>& taken, PbSort* sort) {
    for (PbObj* obj = sort->objectsFirst; obj; obj = obj->odbNext)
        if (retainLiving(obj)) taken.push_back(obj);
}

static void takeSorts(std::vector<PbObj*>& taken, PbModule* module) {
    for (PbSort* sort = module->sortsFirst; sort; sort = sort->sortsNext) taken.push_back(pb::retain<PbObj>(sort));
}

static void takeObjects(std::vector<PbObj*>& taken, PbModule* module) {
    for (PbSort* sort = module->sortsFirst; sort; sort = sort->sortsNext) take(taken, sort);
}

// Takes references under the lock, but makes the vector after it: a vector is entered in the database too.
template <class Take> static New<PbVector> snapshot(Take take) {
    if (!odbEnabled) return nullptr;
    std::vector<PbObj*> taken;
    pb___ObjOdbLock();
    take(taken);
    pb___ObjOdbUnlock();
    return vectorOf(taken);
}

template <class Take> static New<PbVector> snapshotOfModules(Take take) {
    if (!odbEnabled) return nullptr;
    Ref<PbVector> modules = pbRuntimeModulesVector();
    return snapshot([&](std::vector<PbObj*>& taken) {
        for (PbModule* module : pb::elements<PbModule>(modules)) take(taken, module);
    });
}

New<PbVector> pbSortSnapshot(PbSort* sort) {
    PB_CHECK( sort );
    return snapshot([&](std::vector<PbObj*>& taken) { take(taken, sort); });
}

New<PbVector> pbModuleSnapshotSorts(PbModule* module) {
    PB_CHECK( module );
    return snapshot([&](std::vector<PbObj*>& taken) { takeSorts(taken, module); });
}

New<PbVector> pbModuleSnapshotObjects(PbModule* module) {
    PB_CHECK( module );
    return snapshot([&](std::vector<PbObj*>& taken) { takeObjects(taken, module); });
}

New<PbVector> pbRuntimeSnapshotSorts() { return snapshotOfModules(takeSorts); }

New<PbVector> pbRuntimeSnapshotObjects() { return snapshotOfModules(takeObjects); }
