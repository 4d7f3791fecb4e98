// What the members of stores and of JSON values lie in, for the encoders and decoders of module pb.
#pragma once
#include <algorithm>
#include <bit>
#include <cstring>
#include <string_view>
#include <vector>
#include "pb/base/text/pb_string.h"
#include "pb/io/pb_location.h"

namespace pb {
// Text in UTF-8 that never changes. Up to 15 bytes lie in the object itself.
class Text {
    static constexpr uint8_t isAway = 255;
    uint64_t words[2] = {};  // the last byte is the length, or isAway when the first word is the address of a block

    const char* bytes() const { return reinterpret_cast<const char*>(words); }

    uint8_t size() const { return uint8_t(bytes()[15]); }

    char* block() const { return reinterpret_cast<char*>(words[0]); }  // which begins with the length

public:
    Text() = default;

    explicit Text(std::string_view text) {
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

    explicit Text(PbString* pbs) : Text(std::string_view(pb::text(pbs))) {}

    Text(const Text& other) : Text(std::string_view(other)) {}

    Text(Text&& other) noexcept : Text() { std::swap(words, other.words); }

    ~Text() {
        if (size() == isAway) pbMemFree(block());
    }

    Text& operator=(Text other) noexcept {
        std::swap(words, other.words);
        return *this;
    }

    operator std::string_view() const {
        if (size() != isAway) return {bytes(), size()};
        size_t length;
        memcpy(&length, block(), sizeof length);
        return {block() + sizeof length, length};
    }

    // By bytes, which is the order of the code points, too.
    friend std::strong_ordering operator<=>(const Text& a, const Text& b) {
        return std::string_view(a) <=> std::string_view(b);
    }

    friend bool operator==(const Text& a, const Text& b) { return std::string_view(a) == std::string_view(b); }
};

// Where something was read: a location or, with a column, a place in the text that begins at the location. An object
// for each value would take more memory than the value.
struct Place {
    Ref<PbLocation> location;
    uint32_t line = 0, column = 0;

    New<PbLocation> get() const {
        if (column) return pbLocationCreateWithLineOffsetAndColumn(location, line, column);
        return location;
    }

    auto operator<=>(const Place&) const = default;
};

template <class Value, class Object> struct Member {
    Text address;  // none in a list
    Value value;   // or
    Ref<Object> nested;

    Member() = default;

    explicit Member(Value value) : value(std::move(value)) {}

    explicit Member(Object* nested) : nested(nested) {}

    auto operator<=>(const Member&) const = default;
};

// Members in order. They lie in runs of limited length, so that inserting or removing one costs little anywhere among
// any number of them.
template <class Member> class Members {
    static constexpr size_t maxRun = 256;
    using Run = std::vector<Member>;

    struct FullRun {
        Run members;  // at least one
        size_t sum;   // of the members of this run and of some before it: they are a Fenwick tree
    };

    std::vector<FullRun> runs;
    Run last;  // most have no other

    struct Position {
        size_t run, offset;
        bool operator==(const Position&) const = default;
    };

    const Run& run(size_t idx) const { return idx < runs.size() ? runs[idx].members : last; }

    Run& run(size_t idx) { return const_cast<Run&>(std::as_const(*this).run(idx)); }

    // Run i sums up as many runs as the lowest set bit of i + 1 says.
    size_t inRuns() const {
        size_t sum = 0;
        for (size_t end = runs.size(); end; end &= end - 1) sum += runs[end - 1].sum;
        return sum;
    }

    void addToSums(size_t run, size_t change) {
        for (; run < runs.size(); run |= run + 1) runs[run].sum += change;
    }

    void makeSums() {
        for (FullRun& run : runs) run.sum = 0;
        for (size_t run = 0; run < runs.size(); ++run) addToSums(run, runs[run].members.size());
    }

    Position positionOf(size_t idx) const {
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

    Position positionOf(std::string_view address) const {  // that or the next one
        auto isLess = [&](const Member& member) { return std::string_view(member.address) < address; };
        auto isBefore = [&](const FullRun& run) { return isLess(run.members.back()); };
        auto found = size_t(std::partition_point(runs.begin(), runs.end(), isBefore) - runs.begin());
        const Run& members = run(found);
        if (!members.empty() && isLess(members.back())) return {found, members.size()};  // as most often
        return {found, size_t(std::partition_point(members.begin(), members.end(), isLess) - members.begin())};
    }

    Member* memberAt(Position at, std::string_view address) {  // null when another one is there
        if (at.offset == run(at.run).size()) return nullptr;
        Member& member = run(at.run)[at.offset];
        return std::string_view(member.address) == address ? &member : nullptr;
    }

    Member& insert(Position at, Member member) {
        if (run(at.run).size() == maxRun) at = split(at);
        Run& members = run(at.run);
        members.emplace_back();
        Member* place = &members[at.offset];
        // Nothing points into a member, so they move as bytes, over the empty one at the end.
        memmove(static_cast<void*>(place + 1), place, size_t(&members.back() - place) * sizeof(Member));
        if (at.run < runs.size()) addToSums(at.run, 1);
        return *new (place) Member(std::move(member));
    }

    // The first half of a run becomes one of its own; all of it, when something is appended.
    Position split(Position at) {
        Run& second = run(at.run);
        size_t length = at.offset == maxRun ? maxRun : maxRun / 2;
        auto end = std::move_iterator(second.begin() + ptrdiff_t(length));
        Run first;
        first.reserve(maxRun);
        first.assign(std::move_iterator(second.begin()), end);
        second.erase(second.begin(), end.base());
        runs.insert(runs.begin() + ptrdiff_t(at.run), {std::move(first), 0});
        makeSums();
        return at.offset < length ? at : Position{at.run + 1, at.offset - length};
    }

    void remove(Position at) {
        Run& members = run(at.run);
        members.erase(members.begin() + ptrdiff_t(at.offset));
        if (at.run == runs.size()) return;
        addToSums(at.run, size_t(-1));
        if (!members.empty()) return;
        runs.erase(runs.begin() + ptrdiff_t(at.run));
        makeSums();
    }

public:
    size_t size() const { return inRuns() + last.size(); }

    void clear() { *this = {}; }

    void trim() { last.shrink_to_fit(); }  // when a decoder has filled it

    Member& operator[](size_t idx) {
        Position at = positionOf(idx);
        return run(at.run)[at.offset];
    }

    const Member& operator[](size_t idx) const { return const_cast<Members&>(*this)[idx]; }

    void insert(size_t idx, Member member) { insert(positionOf(idx), std::move(member)); }

    Member& append() { return insert(positionOf(size()), {}); }

    void remove(size_t idx) { remove(positionOf(idx)); }

    // When they have addresses, they lie in the order of those.
    Member* find(std::string_view address) { return memberAt(positionOf(address), address); }

    const Member* find(std::string_view address) const { return const_cast<Members*>(this)->find(address); }

    Member* add(std::string_view address) {  // null when there is one
        Position at = positionOf(address);
        if (memberAt(at, address)) return nullptr;
        Member member;
        member.address = Text(address);
        return &insert(at, std::move(member));
    }

    void set(std::string_view address, Member member) {
        member.address = Text(address);
        Position at = positionOf(address);
        if (Member* old = memberAt(at, address)) *old = std::move(member);
        else insert(at, std::move(member));
    }

    void remove(std::string_view address) {
        Position at = positionOf(address);
        if (memberAt(at, address)) remove(at);
    }

    class Iterator {
        const Members* members;
        Position at;

    public:
        Iterator(const Members* members, Position at) : members(members), at(at) {}

        const Member& operator*() const { return members->run(at.run)[at.offset]; }

        const Member* operator->() const { return &**this; }

        Iterator& operator++() {
            if (++at.offset == members->run(at.run).size() && at.run < members->runs.size()) at = {at.run + 1, 0};
            return *this;
        }

        bool operator==(const Iterator&) const = default;
    };

    Iterator begin() const { return {this, {0, 0}}; }

    Iterator end() const { return {this, {runs.size(), last.size()}}; }

    std::strong_ordering operator<=>(const Members& other) const {
        return std::lexicographical_compare_three_way(begin(), end(), other.begin(), other.end());
    }
};
}  // namespace pb
