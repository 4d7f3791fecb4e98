// All updates, in the order of their dates, and of their registration on the same date. They run inside the table's
// lock: none may register or release one.
#pragma once
#include "cs/update/cs_update_backend.h"

extern "C" {
void csUpdateTableUpdate(CsUpdate** update);

PB_TYPE(CsUpdateRecord, cs___UpdateRecord, cs, CS___UPDATE_RECORD);
New<CsUpdateRecord> cs___UpdateRecordCreate(PbTime* tm, CsUpdateBackendUpdateFunc updateFunc, PbObj* userData);
New<PbTime> cs___UpdateRecordTime(CsUpdateRecord* rec);
void cs___UpdateRecordUpdate(CsUpdateRecord* rec, CsUpdate** update);

void cs___UpdateTableStartup();
void cs___UpdateTableShutdown();
void cs___UpdateTableAddRecord(CsUpdateRecord* rec);
void cs___UpdateTableDelRecord(CsUpdateRecord* rec);
}
