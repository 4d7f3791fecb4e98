// What is known about this installation and this computer, for reports. Any thread may call. A null argument ends the
// process.
#pragma once
#include "pb/object/pb_object.h"

struct PbPath;
struct PbRuntimePaths;
struct PbStore;

extern "C" {
// Describes an installed product, as its file "install-info" does. It never changes, and no getter returns null. Create
// ends the process for an invalid platform, or a text that its pbRuntimeValidateProduct* function refuses.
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

// TryRestore returns null when a member is missing or invalid.
New<PbStore> pbRuntimeInstallInfoStore(PbRuntimeInstallInfo* info);
New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryRestore(PbStore* store);

// Read the file: from a path, from the install directory (or else the product directory) of the given paths, of the
// named product, or of this one. They return null when it can't be read, has the header of another type or does not
// restore.
New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryLoadFromFile(PbPath* path);
New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryLoadWithRuntimePaths(PbRuntimePaths* paths);
New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryLoadForProduct(PbString* productName);
New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryLoad();

// Texts for people, found at start-up. Each is null if the system did not tell.
New<PbString> pbRuntimeOperatingSystemInfo();
New<PbString> pbRuntimeCpuInfo();
New<PbString> pbRuntimeComputerName();
int pbRuntimeHasOperatingSystemInfo();
int pbRuntimeHasCpuInfo();
int pbRuntimeHasComputerName();
void pb___RuntimeComputerInfoStartup();
void pb___RuntimeComputerInfoShutdown();
void pb___RuntimeComputerNameStartup();
void pb___RuntimeComputerNameShutdown();

// Stores that modules and the host add to pbRuntimeInfo(), under keys of their choice. Set replaces what the key had.
void pbRuntimeSetUserInformationKey(PbString* key, PbStore* store);
void pbRuntimeDelUserInformationKey(PbString* key);
New<PbStore> pbRuntimeUserInformationKey(PbString* key);  // null for an unknown key
int pbRuntimeHasUserInformationKey(PbString* key);
New<PbStore> pbRuntimeUserInformation();  // a list of stores with "key" and "store"
void pb___RuntimeUserInformationStartup();
void pb___RuntimeUserInformationShutdown();

// The platform, the product, the application, the computer, the start time and the user information in one store.
New<PbStore> pbRuntimeInfo();
}
