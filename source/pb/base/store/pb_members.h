// The container that holds the members of a store or of a JSON value. It is private to module pb. It has no lock and
// checks no index: both are the business of the object that contains it.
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
    static constexpr uint8_t inBlock = 255;
    static constexpr size_t lastByte = 15;

    // A short text lies in the first 15 bytes, and the last byte is its length. For a long one the last byte is
    // inBlock, and the first word points to a block that holds the length and then the text.
    uint64_t words[2] = {};

    const char* bytes() const { return reinterpret_cast<const char*>(words); }

    uint8_t size() const { return uint8_t(bytes()[lastByte]); }

    char* block() const { return reinterpret_cast<char*>(words[0]); }

public:
    Text() = default;

    explicit Text(std::string_view text) {
        size_t length = text.size();
        auto* own = reinterpret_cast<char*>(words);
        if (length < sizeof words) {
            std::copy(text.begin(), text.end(), own);
            own[lastByte] = char(length);
            return;
        }
        auto* block = static_cast<char*>(pbMemAlloc(int64_t(sizeof length + length)));
        memcpy(block, &length, sizeof length);
        memcpy(block + sizeof length, text.data(), length);
        words[0] = reinterpret_cast<uint64_t>(block);
        own[lastByte] = char(inBlock);
    }

    explicit Text(PbString* pbs) : Text(std::string_view(pb::text(pbs))) {}

    Text(const Text& other) : Text(std::string_view(other)) {}

    Text(Text&& other) noexcept : Text() { std::swap(words, other.words); }

    ~Text() {
        if (size() == inBlock) pbMemFree(block());
    }

    Text& operator=(Text other) noexcept {
        std::swap(words, other.words);
        return *this;
    }

    operator std::string_view() const {
        if (size() != inBlock) return {bytes(), size()};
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

// Where something was read. With a column, it is a position within the text that begins at the location; without one,
// the location itself. The PbLocation of a position is made only on demand, as it is larger than most values.
struct Place {
    Ref<PbLocation> location;
    uint32_t line = 0;
    uint32_t column = 0;

    // Returns null if the place is unknown.
    New<PbLocation> get() const {
        if (column) return pbLocationCreateWithLineOffsetAndColumn(location, line, column);
        return location;
    }

    auto operator<=>(const Place&) const = default;
};

template <class Value, class Object> struct Member {
    Text address;        // empty in an array
    Value value;         // unused if nested is set
    Ref<Object> nested;  // null if the member is a plain value

    Member() = default;

    explicit Member(Value value) : value(std::move(value)) {}

    explicit Member(Object* nested) : nested(nested) {}

    auto operator<=>(const Member&) const = default;
};

// A sequence of members, split into runs of limited length so that inserting or removing moves only the rest of one
// run. Pointers and references to members are valid until the next insertion or removal.
template <class Member> class Members {
    static constexpr size_t maxRun = 256;
    using Run = std::vector<Member>;

    struct FullRun {
        Run members;  // at least one
        size_t sum;   // this run's node in a Fenwick tree over the lengths of all runs
    };

    std::vector<FullRun> runs;
    Run last;  // comes after those; a small container has only this one

    struct Position {
        size_t run;
        size_t offset;  // within that run
        bool operator==(const Position&) const = default;
    };

    const Run& run(size_t idx) const { return idx < runs.size() ? runs[idx].members : last; }

    Run& run(size_t idx) { return const_cast<Run&>(std::as_const(*this).run(idx)); }

    // The number of members before the last run. Node i of the tree covers as many runs as the lowest set bit of i + 1
    // says.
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

    // The position of the member with this address, or where it would have to be inserted.
    Position positionOf(std::string_view address) const {
        auto isLess = [&](const Member& member) { return std::string_view(member.address) < address; };
        auto isBefore = [&](const FullRun& run) { return isLess(run.members.back()); };
        auto found = size_t(std::partition_point(runs.begin(), runs.end(), isBefore) - runs.begin());
        const Run& members = run(found);
        bool isAfterAll = !members.empty() && isLess(members.back());  // the usual case: members come in order
        if (isAfterAll) return {found, members.size()};
        return {found, size_t(std::partition_point(members.begin(), members.end(), isLess) - members.begin())};
    }

    // The member at a position, or null if there is none or it has another address.
    Member* memberAt(Position at, std::string_view address) {
        if (at.offset == run(at.run).size()) return nullptr;
        Member& member = run(at.run)[at.offset];
        return std::string_view(member.address) == address ? &member : nullptr;
    }

    Member& insert(Position at, Member member) {
        if (run(at.run).size() == maxRun) at = split(at);
        Run& members = run(at.run);
        members.emplace_back();
        Member* place = &members[at.offset];
        // No member contains a pointer to itself, so memmove can shift them. It overwrites the empty one at the end.
        memmove(static_cast<void*>(place + 1), place, size_t(&members.back() - place) * sizeof(Member));
        if (at.run < runs.size()) addToSums(at.run, 1);
        return *new (place) Member(std::move(member));
    }

    // Splits a full run in half before an insertion, and returns the new position for that. For an insertion at its end
    // the run stays whole, and an empty one follows it.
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

    // Gives back spare memory, after a decoder has added the last member.
    void trim() { last.shrink_to_fit(); }

    Member& operator[](size_t idx) {
        Position at = positionOf(idx);
        return run(at.run)[at.offset];
    }

    const Member& operator[](size_t idx) const { return const_cast<Members&>(*this)[idx]; }

    void insert(size_t idx, Member member) { insert(positionOf(idx), std::move(member)); }

    Member& append() { return insert(positionOf(size()), {}); }

    void remove(size_t idx) { remove(positionOf(idx)); }

    // The functions by address need the members to be in the order of their addresses, and keep them so. find returns
    // null if the address is absent.
    Member* find(std::string_view address) { return memberAt(positionOf(address), address); }

    const Member* find(std::string_view address) const { return const_cast<Members*>(this)->find(address); }

    // Adds an empty member with this address. Returns null if the address is taken.
    Member* add(std::string_view address) {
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
