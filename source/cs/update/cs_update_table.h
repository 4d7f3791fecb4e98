// All registered updates. Any thread may call. The updates run inside the table's lock, so none of them may register,
// release or run an update.
#pragma once
#include "cs/update/cs_update_backend.h"

extern "C" {
// Runs all updates on the calling thread: in the order of their dates, and on the same date in that of registration.
void csUpdateTableUpdate(Ref<CsUpdate>* update);

// The table's entry for one update.
PB_TYPE(CsUpdateRecord, cs___UpdateRecord, cs, CS___UPDATE_RECORD);
New<CsUpdateRecord> cs___UpdateRecordCreate(PbTime* tm, CsUpdateBackendUpdateFunc updateFunc, PbObj* userData);
New<PbTime> cs___UpdateRecordTime(CsUpdateRecord* rec);
void cs___UpdateRecordUpdate(CsUpdateRecord* rec, Ref<CsUpdate>* update);

void cs___UpdateTableStartup();
void cs___UpdateTableShutdown();
void cs___UpdateTableAddRecord(CsUpdateRecord* rec);
void cs___UpdateTableDelRecord(CsUpdateRecord* rec);
}
