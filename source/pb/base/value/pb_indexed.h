// For tables whose rows are found by the value of a constant:
//     static constexpr pb::Name texts[] = {{"invalid token", PB_JSON_DECODE_ERROR_CODE_TOKEN}, ...};
//     static_assert(pb::isIndexedByValue(texts));
#pragma once
#include <cstdint>

namespace pb {
// Whether each row stands at the place that its value says.
constexpr bool isIndexedByValue(const auto& rows) {
    int64_t place = 0;
    for (const auto& row : rows)
        if (row.value != place++) return false;
    return true;
}
}  // namespace pb
