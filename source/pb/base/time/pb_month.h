// The English names of the months, which count from 1.
#pragma once
#include "pb/object/pb_object.h"

constexpr bool PB_MONTH_OK(int64_t mo) { return mo >= 1 && mo <= 12; }

extern "C" {
int64_t pbMonthFromString(PbString* pbs);  // a name, its first three letters or a number; -1 for any other text
New<PbString> pbMonthToString(int64_t mo);
}
