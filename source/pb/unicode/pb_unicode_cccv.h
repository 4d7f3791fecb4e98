// The canonical combining classes that have names. Any thread may call. A number outside 0 to 255 ends the process.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_UNICODE_CCCV_SPACING,
    PB_UNICODE_CCCV_OVERLAYS,
    PB_UNICODE_CCCV_NUKTAS = 7,
    PB_UNICODE_CCCV_HIRAGANA,
    PB_UNICODE_CCCV_VIRAMAS,
    PB_UNICODE_CCCV_FIXED_POS_START,
    PB_UNICODE_CCCV_FIXED_POS_END = 199,
    PB_UNICODE_CCCV_BELOW_LEFT_ATTACHED,
    PB_UNICODE_CCCV_BELOW_ATTACHED = 202,
    PB_UNICODE_CCCV_BELOW_RIGHT_ATTACHED = 204,
    PB_UNICODE_CCCV_LEFT_ATTACHED = 208,
    PB_UNICODE_CCCV_RIGHT_ATTACHED = 210,
    PB_UNICODE_CCCV_ABOVE_LEFT_ATTACHED = 212,
    PB_UNICODE_CCCV_ABOVE_ATTACHED = 214,
    PB_UNICODE_CCCV_ABOVE_RIGHT_ATTACHED = 216,
    PB_UNICODE_CCCV_BELOW_LEFT = 218,
    PB_UNICODE_CCCV_BELOW = 220,
    PB_UNICODE_CCCV_BELOW_RIGHT = 222,
    PB_UNICODE_CCCV_LEFT = 224,
    PB_UNICODE_CCCV_RIGHT = 226,
    PB_UNICODE_CCCV_ABOVE_LEFT = 228,
    PB_UNICODE_CCCV_ABOVE = 230,
    PB_UNICODE_CCCV_ABOVE_RIGHT = 232,
    PB_UNICODE_CCCV_DOUBLE_BELOW,
    PB_UNICODE_CCCV_DOUBLE_ABOVE,
    PB_UNICODE_CCCV_BELOW_IOTA = 240,
};

constexpr bool PB_UNICODE_CCCV_OK(int64_t cccv) { return cccv >= 0 && cccv <= 255; }

extern "C" {
// In English words. Never null.
New<PbString> pbUnicodeCccvDescription(int64_t cccv);

// The name of the constant, or null for a class that has none.
New<PbString> pbUnicodeCccvSymName(int64_t cccv);

void pb___UnicodeCccvStartup();
void pb___UnicodeCccvShutdown();
}
