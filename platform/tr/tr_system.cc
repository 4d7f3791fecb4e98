// The lock also keeps records whole. No other lock is taken inside it.
#include "tr/tr_system.h"
#include <unistd.h>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include "pb/sys/pb_abort.h"
#include "pb/sys/pb_small_mutex.h"
#include "tr/tr_inner.h"

static constinit pb::SmallMutex mutex;
static int output PB_GUARDED_BY(mutex) = -1;
static bool isCut PB_GUARDED_BY(mutex);  // the last write was given up, perhaps in the middle of a line
static std::atomic<bool> isOpen;
static std::atomic<bool> isHighVolume;

int trSystemAcceptsMessages() { return isOpen.load(std::memory_order_relaxed); }

int trSystemAcceptsHighVolumeMessages() { return isHighVolume.load(std::memory_order_relaxed); }

static void setOutput(int descriptor, bool highVolume) PB_REQUIRES(mutex) {
    output = descriptor;
    isCut = false;
    isOpen = descriptor >= 0;
    isHighVolume = highVolume;
}

void tr___SystemOpen(int descriptor, int highVolume) {
    PB_CHECK( descriptor >= 0 );
    {
        std::lock_guard lock(mutex);
        setOutput(descriptor, highVolume);
    }
    tr::writeStreams();
}

void tr___SystemClose(int descriptor) {
    std::lock_guard lock(mutex);
    if (output == descriptor) setOutput(-1, false);
}

std::string tr::now() {
    using namespace std::chrono;
    auto time = floor<microseconds>(system_clock::now());
    auto today = floor<days>(time);
    year_month_day date = today;
    hh_mm_ss clock(time - today);
    char stamp[64];
    snprintf(stamp, sizeof stamp, "%d-%02u-%02u %02d:%02d:%02d.%06d ", int(date.year()), unsigned(date.month()),
             unsigned(date.day()), int(clock.hours().count()), int(clock.minutes().count()),
             int(clock.seconds().count()), int(clock.subseconds().count()));
    return stamp;
}

// Returns false when an error, such as a full disk, leaves a rest.
static bool tryWriteAll(std::string_view bytes) PB_REQUIRES(mutex) {
    while (!bytes.empty()) {
        ssize_t count = write(output, bytes.data(), bytes.size());
        if (count < 0 && errno != EINTR) return false;
        if (count > 0) bytes.remove_prefix(size_t(count));
    }
    return true;
}

// Keeps errno, which the caller may be about to read.
void tr::write(std::string_view records) {
    int callersErrno = errno;
    std::lock_guard lock(mutex);
    if (output >= 0) {
        bool isNoted = !isCut || tryWriteAll('\n' + now() + "records are lost\n");
        isCut = !isNoted || !tryWriteAll(records);
    }
    errno = callersErrno;
}
