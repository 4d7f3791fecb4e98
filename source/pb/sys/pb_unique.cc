#include "pb/sys/pb_unique.h"
#include "pb/sys/pb_abort.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_lock.h"
#include "pb/sys/pb_memory.h"

constexpr int64_t growthStep = 4096;
constexpr int64_t endOfList = -1;
constexpr int64_t inUse = -2;

// The lock guards the four variables below it, and no other lock is taken inside it. The table has an entry for each
// number: inUse, or else the next free number, so that the free ones form a list.
static PbLock lock{PTHREAD_MUTEX_INITIALIZER};
static int64_t* table;
static int64_t tableSize;
static int64_t firstFree = endOfList;
static int64_t usedCount;

void pb___UniqueStartup() {}

void pb___UniqueShutdown() {
    if (usedCount > 0) return;  // objects that outlive the runtime give their numbers back later
    pbMemFree(table);
    table = nullptr;
    tableSize = 0;
    firstFree = endOfList;
}

static void enlarge() {
    PB_CHECK_AS("PB___UNIQUE_MAX - ENLARGE >= uniListSize", PB_INT_ADD_OK(tableSize, growthStep));
    table = static_cast<int64_t*>(pbMemReallocN(table, tableSize + growthStep, sizeof *table));
    firstFree = tableSize;
    tableSize += growthStep;
    for (int64_t uni = firstFree; uni < tableSize; ++uni) table[uni] = uni + 1;
    table[tableSize - 1] = endOfList;
}

int64_t pb___UniqueGet() {
    pb___LockAcquire(&lock);
    if (firstFree == endOfList) enlarge();
    int64_t uni = firstFree;
    firstFree = table[uni];
    table[uni] = inUse;
    ++usedCount;
    pb___LockRelease(&lock);
    return uni;
}

void pb___UniquePut(int64_t uni) {
    pb___LockAcquire(&lock);
    PB_CHECK_AS("uniUsed > 0", usedCount > 0);
    PB_CHECK( uni >= 0 );
    PB_CHECK_AS("uni < uniListSize", uni < tableSize);
    PB_CHECK_AS("uniList[uni] == IN_USE", table[uni] == inUse);
    table[uni] = firstFree;
    firstFree = uni;
    --usedCount;
    pb___LockRelease(&lock);
}
