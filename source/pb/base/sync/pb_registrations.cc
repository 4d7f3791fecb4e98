#include "pb/base/sync/pb_registrations.h"
#include <algorithm>
#include "pb/base/sync/pb_target.h"

constexpr size_t indexThreshold = 16;  // fewer registrations are searched one by one

// Whether an entry was removed, or belongs to a signalable or alertable that has been released. Without this test, a
// signal that is never asserted would collect the inner records of all observers that it has outlived.
static bool isDead(const Ref<PbObj>& obj) {
    if (!obj) return true;
    if (obj->sort == &pb___sort_PB___SIGNALABLE_IMP) return pb___SignalableImpFrom(obj)->target.isHalted();
    if (obj->sort == &pb___sort_PB___ALERTABLE_IMP) return pb___AlertableImpFrom(obj)->target.isHalted();
    return false;
}

namespace pb {
size_t Registrations::Many::find(PbObj* obj) const {
    if (!isIndexed) return size_t(std::find(all.begin(), all.end(), obj) - all.begin());
    auto place = places.find(obj);
    return place == places.end() ? all.size() : place->second;
}

void Registrations::Many::add(PbObj* obj) {
    if (find(obj) < all.size()) return;
    if (all.size() == all.capacity()) tidy();
    if (isIndexed) places.emplace(obj, all.size());
    all.emplace_back(obj);
}

void Registrations::Many::remove(PbObj* obj) {
    size_t place = find(obj);
    if (place == all.size()) return;
    all[place] = nullptr;
    places.erase(obj);
}

// Drops the dead entries, leaves room for as many again as remain, and builds the index anew.
void Registrations::Many::tidy() {
    std::erase_if(all, isDead);
    all.shrink_to_fit();
    all.reserve(2 * all.size() + 1);
    places = decltype(places)();
    isIndexed = all.size() >= indexThreshold;
    if (!isIndexed) return;
    for (size_t i = 0; i < all.size(); ++i) places.emplace(all[i], i);
}

void Registrations::add(PbObj* obj) {
    if (many) return many->add(obj);
    if (only == obj) return;
    if (isDead(only)) {
        only = obj;
        return;
    }
    many = std::make_unique<Many>();
    many->all = {std::move(only), obj};
}

void Registrations::remove(PbObj* obj) {
    if (many) many->remove(obj);
    else if (only == obj) only = nullptr;
}

bool Registrations::isEmpty() const {
    return std::ranges::all_of(all(), [](const Ref<PbObj>& obj) { return !obj; });
}

std::span<const Ref<PbObj>> Registrations::all() const {
    if (many) return many->all;
    return {std::addressof(only), 1};
}
}  // namespace pb
