// The names and versions of the product that this library belongs to, and of the application that has started it. Any
// thread may call. The Cstr functions lend their texts and allocate nothing, so abort reports can use them.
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

// What the host gave to pbRuntimeStartup; null where it gave nothing. The lent texts are valid until shutdown.
New<PbString> pbRuntimeVersionApplicationIdentifier();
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

// Whether a text is valid; a null one ends the process. Letters and digits are those of ASCII.
//     name           1 to 32 small letters and digits, beginning with a letter
//     friendly name  1 to 100 letters, digits and single blanks between them
//     vendor name    the same, and "-"
//     copyright      the same, and any of "(),-.:;@"
//     version        three numbers that are not negative, joined by "."
//     module name    see pbModuleNameOk
int pbRuntimeValidateProductName(PbString* productName);
int pbRuntimeValidateProductFriendlyName(PbString* productFriendlyName);
int pbRuntimeValidateProductVersion(PbString* productVersion);
int pbRuntimeValidateProductVendorName(PbString* productVendorName);
int pbRuntimeValidateProductCopyright(PbString* productCopyright);
int pbRuntimeValidateModuleName(PbString* moduleName);
}
