// The version of a module, and of the data that it stores: "6.1", or "4#2.0#7" with inserts. An insert (0 to 999)
// numbers a version between two regular ones: 4 < 4#2 < 5. A version never changes, and any thread may use it. A null
// version or string ends the process.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbModuleVersion, pbModuleVersion, pb, PB_MODULE_VERSION);

// A negative number, an insert above 999, and a number for which 1000 * number + insert overflows end the process.
New<PbModuleVersion> pbModuleVersionCreate(int64_t major, int64_t majorInsert, int64_t minor, int64_t minorInsert);

// These return null for a text that is no such version.
New<PbModuleVersion> pbModuleVersionTryCreateFromString(PbString* pbs);
New<PbModuleVersion> pbModuleVersionTryCreateFromCstr(const char* text, int64_t length);
New<PbModuleVersion> pbModuleVersionTryCreateFromWcstr(const wchar_t* text, int64_t length);

int64_t pbModuleVersionMajor(PbModuleVersion* ver);
int64_t pbModuleVersionMajorInsert(PbModuleVersion* ver);
int64_t pbModuleVersionMinor(PbModuleVersion* ver);
int64_t pbModuleVersionMinorInsert(PbModuleVersion* ver);

// 1000 * major + majorInsert. Versions are compatible if this number is the same.
int64_t pbModuleVersionCompatibility(PbModuleVersion* ver);
}
