// The objects that are registered with a signal or alert: each once, in the order of their coming.
#pragma once
#include <memory>
#include <unordered_map>
#include <vector>
#include "pb/object/pb_object.h"

namespace pb {
class Registrations {
    std::vector<Ref<PbObj>> all;                                 // null where one was removed
    std::unique_ptr<std::unordered_map<PbObj*, size_t>> places;  // only of many; a few are searched

    size_t find(PbObj* obj) const;
    void tidy();

public:
    void add(PbObj* obj);
    void remove(PbObj* obj);
    bool isEmpty() const;
    std::vector<Ref<PbObj>> takeAll();  // without null
};
}  // namespace pb
