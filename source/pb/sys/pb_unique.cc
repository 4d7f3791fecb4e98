#include "pb/sys/pb_unique.h"
#include "pb/sys/pb_abort.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_memory.h"
#include "pb/sys/pb_small_mutex.h"

constexpr int64_t growthStep = 4096;
constexpr int64_t endOfList = -1;
constexpr int64_t inUse = -2;

// No other lock is taken inside this one. The table has an entry for each number: inUse, or else the next free number,
// so that the free ones form a list.
static constinit pb::SmallMutex mutex;
static int64_t* table PB_GUARDED_BY(mutex);
static int64_t tableSize PB_GUARDED_BY(mutex);
static int64_t firstFree PB_GUARDED_BY(mutex) = endOfList;
static int64_t usedCount PB_GUARDED_BY(mutex);

void pb___UniqueStartup() {}

void pb___UniqueShutdown() {
    std::lock_guard lock(mutex);
    if (usedCount > 0) return;  // objects that outlive the runtime give their numbers back later
    pbMemFree(table);
    table = nullptr;
    tableSize = 0;
    firstFree = endOfList;
}

static void enlarge() PB_REQUIRES(mutex) {
    PB_CHECK_AS("PB___UNIQUE_MAX - ENLARGE >= uniListSize", PB_INT_ADD_OK(tableSize, growthStep));
    table = static_cast<int64_t*>(pbMemReallocN(table, tableSize + growthStep, sizeof *table));
    firstFree = tableSize;
    tableSize += growthStep;
    for (int64_t uni = firstFree; uni < tableSize; ++uni) table[uni] = uni + 1;
    table[tableSize - 1] = endOfList;
}

int64_t pb___UniqueGet() {
    std::lock_guard lock(mutex);
    if (firstFree == endOfList) enlarge();
    int64_t uni = firstFree;
    firstFree = table[uni];
    table[uni] = inUse;
    ++usedCount;
    return uni;
}

void pb___UniquePut(int64_t uni) {
    std::lock_guard lock(mutex);
    PB_CHECK_AS("uniUsed > 0", usedCount > 0);
    PB_CHECK( uni >= 0 );
    PB_CHECK_AS("uni < uniListSize", uni < tableSize);
    PB_CHECK_AS("uniList[uni] == IN_USE", table[uni] == inUse);
    table[uni] = firstFree;
    firstFree = uni;
    --usedCount;
}
