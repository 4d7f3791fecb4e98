// The objects that are registered with a signal or an alert: each once, in the order in which they were added. It holds
// a reference to each. The owner's lock guards it. For use inside module pb.
#pragma once
#include <memory>
#include <unordered_map>
#include <vector>
#include "pb/object/pb_object.h"

namespace pb {
class Registrations {
    std::vector<Ref<PbObj>> all;                                 // null where one was removed
    std::unique_ptr<std::unordered_map<PbObj*, size_t>> places;  // indexes into all; null while a search is faster

    size_t find(PbObj* obj) const;  // the index, or all.size()
    void tidy();

public:
    void add(PbObj* obj);     // may also drop the signalables and alertables that have been released
    void remove(PbObj* obj);  // does nothing if it is not there
    bool isEmpty() const;
    std::vector<Ref<PbObj>> takeAll();  // leaves it empty; the result holds no null
};
}  // namespace pb
