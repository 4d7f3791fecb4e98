// The plain lock beneath every other one: storage for one mutex, not recursive.
#pragma once
#include <pthread.h>
#include <cstdint>

struct PbLock {
    pthread_mutex_t mutex;
};

extern "C" {
void pb___LockInitialize(PbLock* lock);
void pb___LockFinalize(PbLock* lock);
void pb___LockAcquire(PbLock* lock);
void pb___LockRelease(PbLock* lock);
}
