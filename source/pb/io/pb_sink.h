// What byte, char, line and message sinks have in common. Once a function of the back end has failed, neither is called
// again. A sink that has not failed is flushed when it is freed. For use inside module pb; it has no lock.
#pragma once
#include "pb/object/pb_object.h"

namespace pb {
template <class WriteFunc> struct Sink {
    using FlushFunc = int (*)(PbObj* closure);

    WriteFunc writeFunc;
    FlushFunc flushFunc;
    Ref<PbObj> closure;
    bool error = false;

    Sink(WriteFunc writeFunc, FlushFunc flushFunc, PbObj* closure)
        : writeFunc(writeFunc), flushFunc(flushFunc), closure(closure) {}

    Sink(const Sink&) = delete;

    ~Sink() { flush(); }

    bool write(auto... content) {
        if (!error) error = !writeFunc(closure, content...);
        return !error;
    }

    bool flush() {
        if (!error) error = !flushFunc(closure);
        return !error;
    }
};
}  // namespace pb
