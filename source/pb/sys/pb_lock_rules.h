// Rules about locks that clang checks in every build (-Wthread-safety), and other compilers skip. The lock is a
// Ref<PbMonitor>, a Ref<PbRegion> or a pb::SmallMutex: a field, such as monitor, or that of a parameter, as
// imp.monitor.
//     State state PB_GUARDED_BY(monitor);   // a field that is read and written only while the lock is held
//     void fail() PB_REQUIRES(monitor);     // a function that is called only while the lock is held
//     void stop() PB_EXCLUDES(monitor);     // a function that enters the lock, so its caller must not hold it
// A rule stands before the value of a field. A constructor and a destructor may do without the lock, a lambda states
// its rule after its parameters.
#pragma once

#ifdef __clang__
#define PB___LOCK_RULE(...) __attribute__((__VA_ARGS__))
#else
#define PB___LOCK_RULE(...)
#endif

#define PB_GUARDED_BY(lock) PB___LOCK_RULE(guarded_by(lock))
#define PB_REQUIRES(lock) PB___LOCK_RULE(requires_capability(lock))
#define PB_EXCLUDES(lock) PB___LOCK_RULE(locks_excluded(lock))
