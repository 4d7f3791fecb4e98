// For functions that are given a pointer to data and may be about to move or free the array that it lies in.
#pragma once
#include <functional>

namespace pb {
// Whether the pointer points to an element of the array from begin to end.
inline bool pointsInto(const void* pointer, const void* begin, const void* end) {
    return std::less_equal<>()(begin, pointer) && std::less<>()(pointer, end);
}
}  // namespace pb
