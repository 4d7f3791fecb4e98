// Shared names stand in a table that only grows. It is read without a lock, and added to under one, inside which no
// other is taken. When the table is full, further names get copies of their own.
#include "tr/tr_name.h"
#include <atomic>
#include <cstring>
#include <functional>
#include "pb/sys/pb_small_mutex.h"
#include "tr/tr_text.h"

constexpr size_t slotCount = 4096;
constexpr size_t maxSharedCount = slotCount / 2;

static constinit pb::SmallMutex mutex;
static std::atomic<const char*> slots[slotCount];  // a hash table with linear probing
static char texts[64 * 1024];
static size_t textsUsed PB_GUARDED_BY(mutex);
static size_t sharedCount PB_GUARDED_BY(mutex);

static bool isOwned(const char* text) {
    return text && (std::less()(text, +texts) || !std::less()(text, std::end(texts)));
}

static bool isSame(const char* shared, std::string_view name) {
    return strnlen(shared, name.size() + 1) == name.size() && memcmp(shared, name.data(), name.size()) == 0;
}

// Returns the shared copy of the name, or null and the empty slot where it belongs.
static const char* find(std::string_view name, size_t& slot) {
    for (slot = std::hash<std::string_view>()(name) % slotCount;; slot = (slot + 1) % slotCount) {
        const char* shared = slots[slot].load(std::memory_order_acquire);
        if (!shared || isSame(shared, name)) return shared;
    }
}

// Null when there is no room.
static const char* add(std::string_view name) {
    std::lock_guard lock(mutex);
    size_t slot;
    if (const char* shared = find(name, slot)) return shared;
    if (sharedCount == maxSharedCount || name.size() >= sizeof texts - textsUsed) return nullptr;
    char* copy = texts + textsUsed;
    name.copy(copy, name.size());
    textsUsed += name.size() + 1;
    ++sharedCount;
    slots[slot].store(copy, std::memory_order_release);
    return copy;
}

namespace tr {
Name::Name(std::string_view shown) {
    if (!shown.empty()) text = pbMemDupCstr(shown.data(), int64_t(shown.size()));
}

Name Name::shared(const char* text, int64_t length) {
    Name name;
    size_t slot;
    name.text = find({text, length < 0 ? strlen(text) : size_t(length)}, slot);
    if (name.text) return name;

    std::string shown = show(text, length);
    name.text = add(shown);
    if (name.text) return name;
    return Name(shown);
}

Name::Name(const Name& other) : text(isOwned(other.text) ? pbMemDupCstr(other.text, -1) : other.text) {}

Name::~Name() {
    if (isOwned(text)) pbMemFree(const_cast<char*>(text));
}

bool Name::operator==(const Name& other) const { return text == other.text || strcmp(cstr(), other.cstr()) == 0; }

bool Name::operator<(const Name& other) const { return strcmp(cstr(), other.cstr()) < 0; }
}  // namespace tr
