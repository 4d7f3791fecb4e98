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
    char bytes[15] = {};  // or the address of a block, which begins with the length
    uint8_t size = 0;

public:
    Text() = default;
    explicit Text(std::string_view text);
    explicit Text(PbString* pbs) : Text(std::string_view(pb::text(pbs))) {}
    Text(const Text& other) : Text(std::string_view(other)) {}
    Text(Text&& other) noexcept : size(std::exchange(other.size, 0)) { memcpy(bytes, other.bytes, sizeof bytes); }
    ~Text();
    Text& operator=(Text other) noexcept {
        std::swap(bytes, other.bytes);
        std::swap(size, other.size);
        return *this;
    }
    operator std::string_view() const;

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
    struct Run {
        size_t begin;  // the index of its first member
        std::vector<StoreMember> members;
    };
    struct Position {
        size_t run, offset;
    };
    std::vector<Run> runs;  // none is empty

    Position positionOf(size_t idx) const;
    Position positionOf(std::string_view address) const;           // that or the next one
    StoreMember* memberAt(Position at, std::string_view address);  // null when another one is there
    StoreMember& insert(Position at, StoreMember member);
    void remove(Position at);

public:
    size_t size() const { return runs.empty() ? 0 : runs.back().begin + runs.back().members.size(); }
    void clear() { runs.clear(); }
    void trim() {  // when a decoder has filled it
        if (!runs.empty()) runs.back().members.shrink_to_fit();
    }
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
        const Run* run;
        size_t offset = 0;

    public:
        explicit Iterator(const Run* run) : run(run) {}
        const StoreMember& operator*() const { return run->members[offset]; }
        const StoreMember* operator->() const { return &**this; }
        Iterator& operator++() {
            if (++offset == run->members.size()) *this = Iterator(run + 1);
            return *this;
        }
        bool operator==(const Iterator&) const = default;
    };
    Iterator begin() const { return Iterator(runs.data()); }
    Iterator end() const { return Iterator(runs.data() + runs.size()); }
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
