// The English names of the months. January is 1. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr bool PB_MONTH_OK(int64_t mo) { return mo >= 1 && mo <= 12; }

extern "C" {
// Accepts a name or its first three letters in any case, or a number, with or without white space around it. Returns -1
// for any other text.
int64_t pbMonthFromString(PbString* pbs);
New<PbString> pbMonthToString(int64_t mo);  // a number that is no month ends the process
}
