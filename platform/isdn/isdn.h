// Module isdn: what the cause values of ITU-T Q.850 mean, which say why a call ended. Any thread may call.
#pragma once
#include "pb/object/pb_module.h"

constexpr bool ISDN_Q850_CAUSE_VALUE_OK(int64_t causeValue) { return causeValue >= 0 && causeValue <= 127; }

extern "C" {
PbModule* isdnModule();

// The cause in English words, or null for a value that has no meaning. A value outside 0 to 127 ends the process.
New<PbString> isdnQ850CauseValueText(int64_t causeValue);
}
