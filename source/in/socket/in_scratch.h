// Memory to receive into, for the length of a block. Each thread has one such area, which all channels share: one for
// each channel would cost a server gigabytes. Only the pages that are written to take up memory.
#pragma once
#include <cstdint>
#include <memory>

namespace in {
class Scratch {
    std::unique_ptr<uint8_t[]> area;

public:
    static constexpr int64_t size = 1 << 20;

    Scratch();  // borrows the thread's area; a second one on the same thread gets another
    ~Scratch();

    uint8_t* bytes() const { return area.get(); }
};
}  // namespace in
