// An integer that many threads change, shown as the status item of its name. It lives as long as its tokens.
#pragma once
#include "pb/object/pb_object.h"

struct CsStatusReporter;
struct PbSignalable;

extern "C" {
PB_TYPE(CsCounter, csCounter, cs, CS_COUNTER);
New<CsCounter> csCounterCreate(CsStatusReporter* rep, PbString* name);
New<CsCounter> csCounterCreateCstr(CsStatusReporter* rep, const char* name, int64_t length);
New<CsCounter> csCounterCreateWcstr(CsStatusReporter* rep, const wchar_t* name, int64_t length);
New<PbString> csCounterName(CsCounter* cnt);
int64_t csCounterValue(CsCounter* cnt);
void csCounterModifyValue(CsCounter* cnt, int64_t delta);
void csCounterUpdateAddSignalable(CsCounter* cnt, PbSignalable* signalable);
void csCounterUpdateDelSignalable(CsCounter* cnt, PbSignalable* signalable);

// The counter itself, without the handle.
PB_TYPE(CsCounterImp, cs___CounterImp, cs, CS___COUNTER_IMP);
New<CsCounterImp> cs___CounterImpCreate(CsStatusReporter* rep, PbString* name);
void cs___CounterImpHalt(CsCounterImp* imp);
New<PbString> cs___CounterImpName(CsCounterImp* imp);
int64_t cs___CounterImpValue(CsCounterImp* imp);
void cs___CounterImpModifyValue(CsCounterImp* imp, int64_t delta);
void cs___CounterImpUpdateAddSignalable(CsCounterImp* imp, PbSignalable* signalable);
void cs___CounterImpUpdateDelSignalable(CsCounterImp* imp, PbSignalable* signalable);
}
