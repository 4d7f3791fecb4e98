#include "pb/base/pb_store_members.h"
#include <algorithm>

namespace pb {
Text::Text(std::string_view text) {
    if (text.size() <= sizeof bytes) {
        if (!text.empty()) memcpy(bytes, text.data(), text.size());
        size = uint8_t(text.size());
        return;
    }
    size_t length = text.size();
    char* block = static_cast<char*>(pbMemAlloc(int64_t(sizeof length + length)));
    memcpy(block, &length, sizeof length);
    memcpy(block + sizeof length, text.data(), length);
    memcpy(bytes, &block, sizeof block);
    size = isAway;
}
Text::~Text() {
    if (size != isAway) return;
    char* block;
    memcpy(&block, bytes, sizeof block);
    pbMemFree(block);
}
Text::operator std::string_view() const {
    if (size != isAway) return {bytes, size};
    char* block;
    size_t length;
    memcpy(&block, bytes, sizeof block);
    memcpy(&length, block, sizeof length);
    return {block + sizeof length, length};
}

constexpr size_t maxRun = 256;

StoreMembers::Position StoreMembers::positionOf(size_t idx) const {
    if (runs.empty()) return {0, 0};
    auto isBefore = [](size_t idx, const Run& run) { return idx < run.begin; };
    size_t run = size_t(std::upper_bound(runs.begin(), runs.end(), idx, isBefore) - runs.begin()) - 1;
    return {run, idx - runs[run].begin};
}
StoreMembers::Position StoreMembers::positionOf(std::string_view address) const {
    auto isLess = [&](const StoreMember& member) { return std::string_view(member.address) < address; };
    auto run =
        std::partition_point(runs.begin(), runs.end(), [&](const Run& run) { return isLess(run.members.back()); });
    if (run == runs.end()) return positionOf(size());
    auto member = std::partition_point(run->members.begin(), run->members.end(), isLess);
    return {size_t(run - runs.begin()), size_t(member - run->members.begin())};
}

StoreMember& StoreMembers::insert(Position at, StoreMember member) {
    if (runs.empty()) runs.push_back({0, {}});
    if (runs[at.run].members.size() == maxRun) {  // the second half becomes a run of its own; at the end, nothing does
        size_t kept = at.offset == maxRun ? maxRun : maxRun / 2;
        Run second{runs[at.run].begin + kept, {}};
        auto& members = runs[at.run].members;
        second.members.assign(std::move_iterator(members.begin() + ptrdiff_t(kept)), std::move_iterator(members.end()));
        members.resize(kept);
        runs.insert(runs.begin() + ptrdiff_t(at.run) + 1, std::move(second));
        if (at.offset >= kept) at = {at.run + 1, at.offset - kept};
    }
    for (size_t later = at.run + 1; later < runs.size(); ++later) ++runs[later].begin;
    auto& members = runs[at.run].members;
    return *members.insert(members.begin() + ptrdiff_t(at.offset), std::move(member));
}
void StoreMembers::remove(Position at) {
    for (size_t later = at.run + 1; later < runs.size(); ++later) --runs[later].begin;
    auto& members = runs[at.run].members;
    members.erase(members.begin() + ptrdiff_t(at.offset));
    if (members.empty()) runs.erase(runs.begin() + ptrdiff_t(at.run));
}

StoreMember& StoreMembers::operator[](size_t idx) {
    Position at = positionOf(idx);
    return runs[at.run].members[at.offset];
}
StoreMember* StoreMembers::memberAt(Position at, std::string_view address) {
    if (runs.empty() || at.offset == runs[at.run].members.size()) return nullptr;
    StoreMember& member = runs[at.run].members[at.offset];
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
