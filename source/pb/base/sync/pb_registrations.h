// The objects that are registered with a signal or an alert: each once, in the order in which they were added. It holds
// a reference to each. The owner's lock guards it. For use inside module pb.
#pragma once
#include <memory>
#include <span>
#include <unordered_map>
#include <vector>
#include "pb/object/pb_object.h"

namespace pb {
class Registrations {
    struct Many {
        std::vector<Ref<PbObj>> all;                // null where one was removed
        std::unordered_map<PbObj*, size_t> places;  // indexes into all; empty while a search is faster
        bool isIndexed = false;

        size_t find(PbObj* obj) const;  // the index, or all.size()
        void add(PbObj* obj);
        void remove(PbObj* obj);
        void tidy();
    };

    // Most signals and alerts never have two registrations at once, and then need no further memory.
    Ref<PbObj> only;  // null when there are many
    std::unique_ptr<Many> many;

public:
    void add(PbObj* obj);     // may also drop the signalables and alertables that have been released
    void remove(PbObj* obj);  // does nothing if it is not there
    bool isEmpty() const;
    std::span<const Ref<PbObj>> all() const;  // some may be null
};
}  // namespace pb
