// The version of a module, and of what it stores: 6.1, or 4#2.0#7 with inserts. Equal compatibility numbers fit.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbModuleVersion, pbModuleVersion, pb, PB_MODULE_VERSION);
New<PbModuleVersion> pbModuleVersionCreate(int64_t major, int64_t majorInsert, int64_t minor, int64_t minorInsert);
New<PbModuleVersion> pbModuleVersionTryCreateFromString(PbString* pbs);
New<PbModuleVersion> pbModuleVersionTryCreateFromCstr(const char* text, int64_t length);
New<PbModuleVersion> pbModuleVersionTryCreateFromWcstr(const wchar_t* text, int64_t length);
int64_t pbModuleVersionMajor(PbModuleVersion* ver);
int64_t pbModuleVersionMajorInsert(PbModuleVersion* ver);
int64_t pbModuleVersionMinor(PbModuleVersion* ver);
int64_t pbModuleVersionMinorInsert(PbModuleVersion* ver);
int64_t pbModuleVersionCompatibility(PbModuleVersion* ver);
}
