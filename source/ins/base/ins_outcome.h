// What happens to a channel. The end brings Active too, and an error brings both.
#pragma once
#include "pb/base/sync/pb_latch.h"

namespace ins {
struct Outcome {
    pb::Latch active;
    pb::Latch end;
    pb::Latch error;

    bool isOpen() const { return active.isSet() && !end.isSet(); }

    // What an event implies is set before it, so that who sees the one sees the other.
    void finish() {
        end.set();
        active.set();
    }

    void fail() {
        error.set();
        finish();
    }
};
}  // namespace ins
