// Who runs: the product, from the record of module pb, and the host application, from the start-up call.
#pragma once
#include "pb/object/pb_object.h"

struct PbTime;

extern "C" {
New<PbString> pbRuntimeVersionProductName();
New<PbString> pbRuntimeVersionProductFriendlyName();
New<PbString> pbRuntimeVersionProductVendorName();
New<PbString> pbRuntimeVersionProductCopyright();
New<PbString> pbRuntimeVersionProductVersion();  // "4.14.13"
int64_t pbRuntimeVersionProductVersionMajor();
int64_t pbRuntimeVersionProductVersionMinor();
int64_t pbRuntimeVersionProductVersionRelease();
New<PbTime> pbRuntimeVersionProductBuildTime();
const char* pb___RuntimeVersionProductNameCstr();
const char* pb___RuntimeVersionProductFriendlyNameCstr();
const char* pb___RuntimeVersionProductBuildTimeCstr();
const char* pb___RuntimeVersionProductVendorNameCstr();
const char* pb___RuntimeVersionProductCopyrightCstr();

New<PbString> pbRuntimeVersionApplicationIdentifier();  // these three are null when not given
New<PbString> pbRuntimeVersionApplicationFriendlyName();
New<PbString> pbRuntimeVersionApplicationVersion();
int pbRuntimeVersionApplicationHasIdentifier();
int pbRuntimeVersionApplicationHasFriendlyName();
int pbRuntimeVersionApplicationHasVersion();
const char* pb___RuntimeVersionApplicationIdentifierCstr();
const char* pb___RuntimeVersionApplicationFriendlyNameCstr();
const char* pb___RuntimeVersionApplicationVersionCstr();
void pb___RuntimeVersionStartup(const char* identifier, const char* friendlyName, const char* version);
void pb___RuntimeVersionShutdown();

int pbRuntimeValidateProductName(PbString* productName);
int pbRuntimeValidateProductFriendlyName(PbString* productFriendlyName);
int pbRuntimeValidateProductVersion(PbString* productVersion);
int pbRuntimeValidateProductVendorName(PbString* productVendorName);
int pbRuntimeValidateProductCopyright(PbString* productCopyright);
int pbRuntimeValidateModuleName(PbString* moduleName);
}
