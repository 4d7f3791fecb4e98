// Module isdn: what the cause values of ITU-T Q.850 mean, which say why a call ended.
#pragma once
#include "pb/object/pb_module.h"

constexpr bool ISDN_Q850_CAUSE_VALUE_OK(int64_t causeValue) { return causeValue >= 0 && causeValue <= 127; }

extern "C" {
PbModule* isdnModule();
New<PbString> isdnQ850CauseValueText(int64_t causeValue);  // ASCII; null for a value without a meaning
}
