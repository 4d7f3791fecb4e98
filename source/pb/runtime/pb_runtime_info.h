// What is known of this installation and computer, gathered in one store for reports.
#pragma once
#include "pb/object/pb_object.h"

struct PbPath;
struct PbRuntimePaths;
struct PbStore;

extern "C" {
PB_TYPE(PbRuntimeInstallInfo, pbRuntimeInstallInfo, pb, PB_RUNTIME_INSTALL_INFO);
New<PbRuntimeInstallInfo> pb___RuntimeInstallInfoCreate(int64_t os, int64_t hardware, int64_t variant,
                                                        PbString* productName, PbString* productFriendlyName,
                                                        PbString* productVersion, PbString* productVendorName,
                                                        PbString* productCopyright);
int64_t pbRuntimeInstallInfoOs(PbRuntimeInstallInfo* info);
int64_t pbRuntimeInstallInfoHardware(PbRuntimeInstallInfo* info);
int64_t pbRuntimeInstallInfoVariant(PbRuntimeInstallInfo* info);
New<PbString> pbRuntimeInstallInfoProductName(PbRuntimeInstallInfo* info);
New<PbString> pbRuntimeInstallInfoProductFriendlyName(PbRuntimeInstallInfo* info);
New<PbString> pbRuntimeInstallInfoProductVersion(PbRuntimeInstallInfo* info);
New<PbString> pbRuntimeInstallInfoProductVendorName(PbRuntimeInstallInfo* info);
New<PbString> pbRuntimeInstallInfoProductCopyright(PbRuntimeInstallInfo* info);
New<PbStore> pbRuntimeInstallInfoStore(PbRuntimeInstallInfo* info);
New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryRestore(PbStore* store);
New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryLoadFromFile(PbPath* path);
New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryLoadWithRuntimePaths(PbRuntimePaths* paths);
New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryLoadForProduct(PbString* productName);
New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryLoad();

New<PbString> pbRuntimeOperatingSystemInfo();  // these three are null when not found
New<PbString> pbRuntimeCpuInfo();
New<PbString> pbRuntimeComputerName();
int pbRuntimeHasOperatingSystemInfo();
int pbRuntimeHasCpuInfo();
int pbRuntimeHasComputerName();
void pb___RuntimeComputerInfoStartup();
void pb___RuntimeComputerInfoShutdown();
void pb___RuntimeComputerNameStartup();
void pb___RuntimeComputerNameShutdown();

// What modules and the host want to have in the report, under keys of theirs.
void pbRuntimeSetUserInformationKey(PbString* key, PbStore* store);
void pbRuntimeDelUserInformationKey(PbString* key);
New<PbStore> pbRuntimeUserInformationKey(PbString* key);
int pbRuntimeHasUserInformationKey(PbString* key);
New<PbStore> pbRuntimeUserInformation();
void pb___RuntimeUserInformationStartup();
void pb___RuntimeUserInformationShutdown();

New<PbStore> pbRuntimeInfo();
}
