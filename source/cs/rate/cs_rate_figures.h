// The figures of a rate that limits are compared with, for the files of this directory.
#pragma once
#include "pb/sys/pb_abort.h"
#include "pb/sys/pb_int.h"

struct CsRateLimits;

namespace cs {
struct RateFigure {
    int64_t delayed;  // as it was shown last
    int64_t current;  // with the running second
};

struct RateFigures {
    RateFigure second, minute, hour;
};

bool allows(CsRateLimits* lim, const RateFigures& figures);

// An overflow ends the process.
inline int64_t sum(int64_t a, int64_t b) {
    PB_CHECK( PB_INT_ADD_OK( a, b ) );
    return a + b;
}
}  // namespace cs
