// The header of a stored file as the store codec sees it: what the store is, who wrote it when, and in which encoding.
#pragma once
#include "pb/object/pb_object.h"

struct PbHeader;
struct PbHeaderInfo;
struct PbModuleVersion;

extern "C" {
PB_TYPE(PbStoreHeader, pbStoreHeader, pb, PB_STORE_HEADER);
New<PbStoreHeader> pbStoreHeaderCreate(PbString* type);
New<PbStoreHeader> pbStoreHeaderCreateFrom(PbStoreHeader* source);
New<PbStoreHeader> pbStoreHeaderCreateFromSort(PbSort* sort, int withModuleVersion);
New<PbString> pbStoreHeaderType(PbStoreHeader* sth);
void pbStoreHeaderSetType(PbStoreHeader** sth, PbString* type);
void pbStoreHeaderSetTypeFromSort(PbStoreHeader** sth, PbSort* sort, int withModuleVersion);
int pbStoreHeaderIsType(PbStoreHeader* sth, PbString* type);
int pbStoreHeaderIsTypeSort(PbStoreHeader* sth, PbSort* sort);
New<PbModuleVersion> pbStoreHeaderModuleVersion(PbStoreHeader* sth);
int pbStoreHeaderHasModuleVersion(PbStoreHeader* sth);
void pbStoreHeaderSetModuleVersion(PbStoreHeader** sth, PbModuleVersion* ver);
void pbStoreHeaderDelModuleVersion(PbStoreHeader** sth);
void pbStoreHeaderUpdateModuleVersionFromSort(PbStoreHeader** sth, PbSort* sort);
New<PbHeaderInfo> pbStoreHeaderInfo(PbStoreHeader* sth);
int pbStoreHeaderHasInfo(PbStoreHeader* sth);
void pbStoreHeaderSetInfo(PbStoreHeader** sth, PbHeaderInfo* hi);
void pbStoreHeaderGenerateInfo(PbStoreHeader** sth);
void pbStoreHeaderDelInfo(PbStoreHeader** sth);
int64_t pbStoreHeaderEncoding(PbStoreHeader* sth);  // -1 for none
int pbStoreHeaderHasEncoding(PbStoreHeader* sth);
void pbStoreHeaderSetEncoding(PbStoreHeader** sth, int64_t enc);
void pbStoreHeaderDelEncoding(PbStoreHeader** sth);
New<PbHeader> pbStoreHeaderEncodeToHeader(PbStoreHeader* sth);
New<PbStoreHeader> pbStoreHeaderTryDecodeFromHeader(PbHeader* hdr);
}
