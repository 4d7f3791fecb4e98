/*
 * Each function hands the mutex to one pthread call and ends the process if that returns anything
 * but 0.
 */
#include "pb/sys/pb_lock.h"
#include "pb/sys/pb_abort.h"

void pb___LockInitialize(PbLock* lock) {
    PB_CHECK( lock );
    if (pthread_mutex_init(&lock->mutex, nullptr))
        pb___Abort("mutex initialization failed", __FILE__, __LINE__, nullptr);
}

// Destroying a mutex that is still locked is undefined in POSIX, so the last holder must have
// released it.
void pb___LockFinalize(PbLock* lock) {
    PB_CHECK( lock );
    if (pthread_mutex_destroy(&lock->mutex)) pb___Abort("mutex destruction failed", __FILE__, __LINE__, nullptr);
}

void pb___LockAcquire(PbLock* lock) {
    PB_CHECK( lock );
    if (pthread_mutex_lock(&lock->mutex)) pb___Abort("failed to lock mutex", __FILE__, __LINE__, nullptr);
}

void pb___LockRelease(PbLock* lock) {
    PB_CHECK( lock );
    if (pthread_mutex_unlock(&lock->mutex)) pb___Abort("failed to unlock mutex", __FILE__, __LINE__, nullptr);
}
