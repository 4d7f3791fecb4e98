// An integer that many threads change, shown as an item of a status. It begins at 0. The item is deleted when the
// counter is freed; each token holds its counter. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct CsStatusReporter;
struct PbSignalable;

extern "C" {
PB_TYPE(CsCounter, csCounter, cs, CS_COUNTER);

// The name is that of the status item. One that is not in camelCase ends the process.
New<CsCounter> csCounterCreate(CsStatusReporter* rep, PbString* name);
New<CsCounter> csCounterCreateCstr(CsStatusReporter* rep, const char* name, int64_t length);
New<CsCounter> csCounterCreateWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length);
New<PbString> csCounterName(CsCounter* cnt);

// The value changes at once. While several threads change it, the status item may follow a moment later, and skip
// values. An overflow ends the process.
int64_t csCounterValue(CsCounter* cnt);
void csCounterModifyValue(CsCounter* cnt, int64_t delta);

// One wake-up, when the next change has been shown in the status. A delta of 0 is no change.
void csCounterUpdateAddSignalable(CsCounter* cnt, PbSignalable* signalable);
void csCounterUpdateDelSignalable(CsCounter* cnt, PbSignalable* signalable);

// The counter behind the handle, with the same functions. Halt has nothing to do.
PB_TYPE(CsCounterImp, cs___CounterImp, cs, CS___COUNTER_IMP);
New<CsCounterImp> cs___CounterImpCreate(CsStatusReporter* rep, PbString* name);
void cs___CounterImpHalt(CsCounterImp* imp);
New<PbString> cs___CounterImpName(CsCounterImp* imp);
int64_t cs___CounterImpValue(CsCounterImp* imp);
void cs___CounterImpModifyValue(CsCounterImp* imp, int64_t delta);
void cs___CounterImpUpdateAddSignalable(CsCounterImp* imp, PbSignalable* signalable);
void cs___CounterImpUpdateDelSignalable(CsCounterImp* imp, PbSignalable* signalable);
}
