// What the sinks have in common: the functions of the back end, which are not called again when one has failed, and the
// flush at the end.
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
