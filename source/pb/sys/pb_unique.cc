#include "pb/sys/pb_unique.h"
#include "pb/sys/pb_abort.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_lock.h"
#include "pb/sys/pb_memory.h"

constexpr int64_t ENLARGE = 4096, PB___UNIQUE_MAX = PB_INT_MAX, IN_USE = -2;

// The lock guards all of it. A free entry holds the next free one, or -1.
static PbLock uniLock{PTHREAD_MUTEX_INITIALIZER};
static int64_t* uniList;
static int64_t uniListSize, uniFirstFree = -1, uniUsed;

void pb___UniqueStartup() {}

void pb___UniqueShutdown() {
    if (uniUsed > 0) return;  // objects that outlive the runtime give theirs back later
    pbMemFree(uniList);
    uniList = nullptr;
    uniListSize = 0;
    uniFirstFree = -1;
}

static void enlarge() {
    PB_CHECK( PB___UNIQUE_MAX - ENLARGE >= uniListSize );
    uniList = static_cast<int64_t*>(pbMemReallocN(uniList, uniListSize + ENLARGE, sizeof *uniList));
    uniFirstFree = uniListSize;
    uniListSize += ENLARGE;
    for (int64_t uni = uniFirstFree; uni < uniListSize; ++uni) uniList[uni] = uni + 1;
    uniList[uniListSize - 1] = -1;
}

int64_t pb___UniqueGet() {
    pb___LockAcquire(&uniLock);
    if (uniFirstFree == -1) enlarge();
    int64_t uni = uniFirstFree;
    uniFirstFree = uniList[uni];
    uniList[uni] = IN_USE;
    ++uniUsed;
    pb___LockRelease(&uniLock);
    return uni;
}

void pb___UniquePut(int64_t uni) {
    pb___LockAcquire(&uniLock);
    PB_CHECK( uniUsed > 0 );
    PB_CHECK( uni >= 0 );
    PB_CHECK( uni < uniListSize );
    PB_CHECK( uniList[uni] == IN_USE );
    uniList[uni] = uniFirstFree;
    uniFirstFree = uni;
    --uniUsed;
    pb___LockRelease(&uniLock);
}
