#include "pb/base/pb_store_members.h"
#include <algorithm>
#include <bit>

namespace pb {
Text::Text(std::string_view text) {
    size_t length = text.size();
    auto* own = reinterpret_cast<char*>(words);
    if (length < sizeof words) {
        std::copy(text.begin(), text.end(), own);
        own[15] = char(length);
        return;
    }
    auto* block = static_cast<char*>(pbMemAlloc(int64_t(sizeof length + length)));
    memcpy(block, &length, sizeof length);
    memcpy(block + sizeof length, text.data(), length);
    words[0] = reinterpret_cast<uint64_t>(block);
    own[15] = char(isAway);
}

constexpr size_t maxRun = 256;

// Run i sums up as many runs as the lowest set bit of i + 1 says.
void StoreMembers::addToSums(size_t run, size_t change) {
    for (; run < runs.size(); run |= run + 1) runs[run].sum += change;
}
StoreMembers::Position StoreMembers::positionOf(size_t idx) const {
    size_t beforeLast = inRuns();
    if (idx >= beforeLast) return {runs.size(), idx - beforeLast};
    size_t run = 0;
    for (size_t step = std::bit_floor(runs.size()); step; step /= 2) {
        if (run + step > runs.size() || runs[run + step - 1].sum > idx) continue;
        run += step;
        idx -= runs[run - 1].sum;
    }
    return {run, idx};
}
StoreMembers::Position StoreMembers::positionOf(std::string_view address) const {
    auto isLess = [&](const StoreMember& member) { return std::string_view(member.address) < address; };
    auto isBefore = [&](const FullRun& run) { return isLess(run.members.back()); };
    auto found = size_t(std::partition_point(runs.begin(), runs.end(), isBefore) - runs.begin());
    const Run& members = run(found);
    if (!members.empty() && isLess(members.back())) return {found, members.size()};  // as most often, when it is added
    return {found, size_t(std::partition_point(members.begin(), members.end(), isLess) - members.begin())};
}

StoreMember& StoreMembers::insert(Position at, StoreMember member) {
    if (run(at.run).size() == maxRun) at = split(at);
    Run& members = run(at.run);
    members.insert(members.begin() + ptrdiff_t(at.offset), std::move(member));
    if (at.run < runs.size()) addToSums(at.run, 1);
    return members[at.offset];
}
// The first half of a run becomes one of its own; all of it, when something is appended.
StoreMembers::Position StoreMembers::split(Position at) {
    Run& second = run(at.run);
    size_t length = at.offset == maxRun ? maxRun : maxRun / 2;
    auto end = std::move_iterator(second.begin() + ptrdiff_t(length));
    Run first(std::move_iterator(second.begin()), end);
    second.erase(second.begin(), end.base());
    runs.insert(runs.begin() + ptrdiff_t(at.run), {std::move(first), 0});
    makeSums();
    return at.offset < length ? at : Position{at.run + 1, at.offset - length};
}
void StoreMembers::remove(Position at) {
    Run& members = run(at.run);
    members.erase(members.begin() + ptrdiff_t(at.offset));
    if (at.run == runs.size()) return;
    addToSums(at.run, size_t(-1));
    if (!members.empty()) return;
    runs.erase(runs.begin() + ptrdiff_t(at.run));
    makeSums();
}
void StoreMembers::makeSums() {
    for (FullRun& run : runs) run.sum = 0;
    for (size_t run = 0; run < runs.size(); ++run) addToSums(run, runs[run].members.size());
}

StoreMember& StoreMembers::operator[](size_t idx) {
    Position at = positionOf(idx);
    return run(at.run)[at.offset];
}
StoreMember* StoreMembers::memberAt(Position at, std::string_view address) {
    if (at.offset == run(at.run).size()) return nullptr;
    StoreMember& member = run(at.run)[at.offset];
    return std::string_view(member.address) == address ? &member : nullptr;
}
StoreMember* StoreMembers::find(std::string_view address) { return memberAt(positionOf(address), address); }
StoreMember* StoreMembers::add(std::string_view address) {
    Position at = positionOf(address);
    if (memberAt(at, address)) return nullptr;
    StoreMember member;
    member.address = Text(address);
    return &insert(at, std::move(member));
}
void StoreMembers::set(std::string_view address, StoreMember member) {
    member.address = Text(address);
    Position at = positionOf(address);
    if (StoreMember* old = memberAt(at, address)) *old = std::move(member);
    else insert(at, std::move(member));
}
void StoreMembers::remove(std::string_view address) {
    Position at = positionOf(address);
    if (memberAt(at, address)) remove(at);
}

std::strong_ordering StoreMembers::operator<=>(const StoreMembers& other) const {
    return std::lexicographical_compare_three_way(begin(), end(), other.begin(), other.end());
}
}  // namespace pb
