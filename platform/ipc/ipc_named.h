// A base for objects that offer a function under a name for as long as they live. Each type of function has its own
// list of names. Any thread may call.
#pragma once
#include <cstring>
#include <string>
#include "pb/object/pb_object.h"
#include "pb/sys/pb_small_mutex.h"

namespace ipc {
template <class Func> struct Callable {
    Func func = nullptr;
    Ref<PbObj> userData;
};

template <class Func> class Named {
    static inline constinit pb::SmallMutex mutex;  // no other lock is taken inside it
    static inline constinit Named* first PB_GUARDED_BY(mutex) = nullptr;
    const std::string name;
    const Callable<Func> callable;
    Named* next PB_GUARDED_BY(mutex);

    static Named** placeOf(const std::string& name) PB_REQUIRES(mutex) {
        Named** place = &first;
        while (*place && (*place)->name != name) place = &(*place)->next;
        return place;
    }

public:
    Named(const char* name, int64_t length, Func func, PbObj* userData)
        : name(name, length < 0 ? strlen(name) : size_t(length)), callable{func, userData} {
        std::lock_guard lock(mutex);
        PB_CHECK_MESSAGE("the name is taken", !*placeOf(this->name));
        next = std::exchange(first, this);
    }

    Named(const Named&) = delete;

    ~Named() {
        std::lock_guard lock(mutex);
        *placeOf(name) = next;
    }

    // The function of the result is null for an unknown name.
    static Callable<Func> find(const std::string& name) {
        std::lock_guard lock(mutex);
        Named* found = *placeOf(name);
        return found ? found->callable : Callable<Func>();
    }
};
}  // namespace ipc
