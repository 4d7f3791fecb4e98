// A plain mutex that is not an object, for code below the object runtime. Most code uses a PbMonitor. It is not
// recursive: a thread that acquires it twice waits for ever. A null lock, and any error that pthreads reports, end the
// process.
#pragma once
#include <pthread.h>
#include <cstdint>

struct PbLock {
    pthread_mutex_t mutex;
};

extern "C" {
// A static lock needs neither of these two: PbLock lock{PTHREAD_MUTEX_INITIALIZER} will do.
void pb___LockInitialize(PbLock* lock);
void pb___LockFinalize(PbLock* lock);

void pb___LockAcquire(PbLock* lock);
void pb___LockRelease(PbLock* lock);
}
