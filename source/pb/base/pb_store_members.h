// What a store consists of, for the encoders and decoders of module pb. Everybody else uses pb_store.h.
#pragma once
#include <algorithm>
#include <cstring>
#include <string_view>
#include <vector>
#include "pb/base/pb_store.h"
#include "pb/base/pb_store_value.h"
#include "pb/base/pb_string.h"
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
    explicit Text(std::string_view text);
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

struct StoreValue {
    uint8_t hints = 0;
    Text text;
    Place place;
    auto operator<=>(const StoreValue&) const = default;
};
StoreValue nullValue();
StoreValue boolValue(int b);
StoreValue intValue(int64_t i);
StoreValue realValue(double r);
StoreValue textValue(PbString* value);

// The whole text must read so. Otherwise the result is 0, -1 or 0.0.
int readBool(std::string_view text, int* b);
int readInt(std::string_view text, int64_t* i, int64_t base = -1);
int readReal(std::string_view text, double* r, int64_t base = -1);

// Whether a text is just what would be written for the number that it reads as. A real number that is not may still be.
bool isCanonicalInt(std::string_view text);
bool isCanonicalReal(std::string_view text);

inline bool isAddressChar(uint32_t ch) {
    return (ch >= 'A' && ch <= 'Z') || (ch >= 'a' && ch <= 'z') || (ch >= '0' && ch <= '9') || ch == '.' || ch == '_' ||
           ch == '-';
}
inline bool isAddress(std::string_view text) {
    return !text.empty() && std::all_of(text.begin(), text.end(), isAddressChar);
}

struct StoreMember {
    Text address;      // none in an array
    StoreValue value;  // or
    Ref<PbStore> store;

    StoreMember() = default;
    explicit StoreMember(StoreValue value) : value(std::move(value)) {}
    explicit StoreMember(PbStore* store) : store(store) {}
    auto operator<=>(const StoreMember&) const = default;
};

// The members of a store in order. They lie in runs of limited length, so that inserting or removing one costs little
// anywhere in a store of any size.
class StoreMembers {
    using Run = std::vector<StoreMember>;
    struct FullRun {
        Run members;  // at least one
        size_t sum;   // of the members of this run and of some before it: they are a Fenwick tree
    };
    std::vector<FullRun> runs;
    Run last;  // most stores have no other

    size_t inRuns() const {
        size_t sum = 0;
        for (size_t end = runs.size(); end; end &= end - 1) sum += runs[end - 1].sum;
        return sum;
    }
    struct Position {
        size_t run, offset;
        bool operator==(const Position&) const = default;
    };
    const Run& run(size_t idx) const { return idx < runs.size() ? runs[idx].members : last; }
    Run& run(size_t idx) { return const_cast<Run&>(std::as_const(*this).run(idx)); }
    Position positionOf(size_t idx) const;
    Position positionOf(std::string_view address) const;           // that or the next one
    StoreMember* memberAt(Position at, std::string_view address);  // null when another one is there
    StoreMember& insert(Position at, StoreMember member);
    Position split(Position at);
    void remove(Position at);
    void addToSums(size_t run, size_t change);
    void makeSums();

public:
    size_t size() const { return inRuns() + last.size(); }
    void clear() { *this = {}; }
    void trim() { last.shrink_to_fit(); }  // when a decoder has filled it
    StoreMember& operator[](size_t idx);
    const StoreMember& operator[](size_t idx) const { return const_cast<StoreMembers&>(*this)[idx]; }
    void insert(size_t idx, StoreMember member) { insert(positionOf(idx), std::move(member)); }
    StoreMember& append() { return insert(positionOf(size()), {}); }
    void remove(size_t idx) { remove(positionOf(idx)); }

    // In a keyed store.
    StoreMember* find(std::string_view address);
    const StoreMember* find(std::string_view address) const { return const_cast<StoreMembers*>(this)->find(address); }
    StoreMember* add(std::string_view address);  // null when there is one
    void set(std::string_view address, StoreMember member);
    void remove(std::string_view address);

    class Iterator {
        const StoreMembers* members;
        Position at;

    public:
        Iterator(const StoreMembers* members, Position at) : members(members), at(at) {}
        const StoreMember& operator*() const { return members->run(at.run)[at.offset]; }
        const StoreMember* operator->() const { return &**this; }
        Iterator& operator++() {
            if (++at.offset == members->run(at.run).size() && at.run < members->runs.size()) at = {at.run + 1, 0};
            return *this;
        }
        bool operator==(const Iterator&) const = default;
    };
    Iterator begin() const { return {this, {0, 0}}; }
    Iterator end() const { return {this, {runs.size(), last.size()}}; }
    std::strong_ordering operator<=>(const StoreMembers& other) const;
};
}  // namespace pb

struct PbStoreValue : pb::Object<PbStoreValue, pb___sort_PB___STORE_VALUE> {
    pb::StoreValue value;

    explicit PbStoreValue(pb::StoreValue value) : value(std::move(value)) {}
    auto operator<=>(const PbStoreValue&) const = default;
};

struct PbStore : pb::Object<PbStore, pb___sort_PB_STORE> {
    int64_t hints = 0;
    pb::StoreMembers members;
    pb::Place place;

    auto operator<=>(const PbStore&) const = default;
    bool isArray() const { return hints & PB_STORE_HINT_ARRAY; }
    bool isArrayManaged() const { return hints & PB_STORE_HINT_ARRAY_MANAGED; }
};
