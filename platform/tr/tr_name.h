// The name of a stream, of a property or of a link, as a trace shows it. It is the size of a pointer, and for a name
// that stands in the program's text it costs no memory: all streams share one copy.
#pragma once
#include <cstdint>
#include <string_view>
#include <utility>

namespace tr {
class Name {
    const char* text = nullptr;  // shared, or on the heap and owned; null for the empty name

public:
    Name() = default;
    explicit Name(std::string_view shown);  // a copy of its own, for a name that is made of data

    // For a name that is likely to come again. The caller's text is not kept, so it need not be a literal.
    static Name shared(const char* text, int64_t length);

    Name(const Name& other);

    Name(Name&& other) noexcept : text(std::exchange(other.text, nullptr)) {}

    ~Name();

    Name& operator=(Name other) noexcept {
        std::swap(text, other.text);
        return *this;
    }

    const char* cstr() const { return text ? text : ""; }

    bool operator==(const Name& other) const;
    bool operator<(const Name& other) const;
};
}  // namespace tr
