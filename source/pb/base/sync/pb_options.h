// The options of an active object. Callers set them at any time, and its process takes them over in its next run. Any
// thread may call.
//
// They have a lock of their own, inside which no other is taken. An object that holds its own lock for whole runs keeps
// its options under that one instead.
#pragma once
#include "pb/base/sync/pb_monitor.h"

namespace pb {
template <class T> class Options {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<T> latest PB_GUARDED_BY(monitor);

public:
    explicit Options(T* initial) : latest(initial) {}

    Ref<T> get() const {
        Guard guard(monitor);
        return latest;
    }

    // The caller schedules the process afterwards.
    void set(T* fresh) {
        Guard guard(monitor);
        replace(latest, fresh);
    }

    // For the process: brings the options that it applies up to date, and returns whether they are other ones now.
    // Another object counts as new, whatever it holds.
    bool takeNew(Ref<T>& applied) const {
        Ref<T> current = get();
        if (current == applied) return false;
        replace(applied, current);
        return true;
    }
};
}  // namespace pb
