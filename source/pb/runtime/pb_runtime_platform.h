// The platforms that a product can be built for: an operating system, hardware and a variant. pbRuntimeOs,
// pbRuntimeHardware and pbRuntimeVariant tell what this build is for, not what it runs on.
//
// Each constant has three texts: its own name (ToString), an identifier such as "debian12", and a friendly name such as
// "Debian 12". The From functions return -1 for an unknown text. A null text or an invalid constant ends the process.
//
// Any thread may call. The three functions named above and the Cstr ones work even when the runtime is not running.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_RUNTIME_OS_WINDOWS,
    PB_RUNTIME_OS_DEBIAN_9,
    PB_RUNTIME_OS_DEBIAN_10,
    PB_RUNTIME_OS_DEBIAN_11,
    PB_RUNTIME_OS_DEBIAN_12,
    PB_RUNTIME_OS_DEBIAN_13,
    PB_RUNTIME_OS_UBUNTU_1804,
    PB_RUNTIME_OS_UBUNTU_2004,
    PB_RUNTIME_OS_UBUNTU_2204,
    PB_RUNTIME_OS_UBUNTU_2404,
    PB_RUNTIME_OS_UBUNTU_2604,
    PB_RUNTIME_OS_RHEL_8,
    PB_RUNTIME_OS_RHEL_9,
    PB_RUNTIME_OS_RHEL_10,
    PB_RUNTIME_OS_MACOSX,
};

enum : int64_t {
    PB_RUNTIME_HARDWARE_X32,
    PB_RUNTIME_HARDWARE_X64,
    PB_RUNTIME_HARDWARE_RPI2,
    PB_RUNTIME_HARDWARE_RPI3,
    PB_RUNTIME_HARDWARE_ARMHF,
    PB_RUNTIME_HARDWARE_ARM64,
    PB_RUNTIME_HARDWARE_RISCV64,
};

enum : int64_t {
    PB_RUNTIME_VARIANT_RELEASE,
    PB_RUNTIME_VARIANT_DEBUG,
    PB_RUNTIME_VARIANT_PROFILE,
    PB_RUNTIME_VARIANT_CHECK,
};

constexpr bool PB_RUNTIME_OS_OK(int64_t os) { return os >= 0 && os <= PB_RUNTIME_OS_MACOSX; }

constexpr bool PB_RUNTIME_HARDWARE_OK(int64_t hw) { return hw >= 0 && hw <= PB_RUNTIME_HARDWARE_RISCV64; }

constexpr bool PB_RUNTIME_VARIANT_OK(int64_t var) { return var >= 0 && var <= PB_RUNTIME_VARIANT_CHECK; }

extern "C" {
int64_t pbRuntimeOs();
int64_t pbRuntimeOsFromString(PbString* pbs);
New<PbString> pbRuntimeOsToString(int64_t os);
int64_t pbRuntimeOsFromIdentifier(PbString* pbs);
New<PbString> pbRuntimeOsToIdentifier(int64_t os);
New<PbString> pbRuntimeOsFriendlyName(int64_t os);
const char* pb___RuntimeOsFriendlyNameCstr(int64_t os);
int pbRuntimeOsIsWindows(int64_t os);
int pbRuntimeOsIsLinux(int64_t os);
int pbRuntimeOsIsDebian(int64_t os);  // Ubuntu, too
int pbRuntimeOsIsRhel(int64_t os);
int pbRuntimeOsIsUnix(int64_t os);
int pbRuntimeOsSupportsHardware(int64_t os, int64_t hw);

// The name of the hardware in package names, such as "amd64". Null unless the system is a Linux.
int pbRuntimeOsHasHardwarePlatformName(int64_t os, int64_t hw);
New<PbString> pbRuntimeOsHardwarePlatformName(int64_t os, int64_t hw);

void pb___RuntimeOsStartup();
void pb___RuntimeOsShutdown();

int64_t pbRuntimeHardware();
int64_t pbRuntimeHardwareFromString(PbString* pbs);
New<PbString> pbRuntimeHardwareToString(int64_t hw);
int64_t pbRuntimeHardwareFromIdentifier(PbString* pbs);
New<PbString> pbRuntimeHardwareToIdentifier(int64_t hw);
New<PbString> pbRuntimeHardwareFriendlyName(int64_t hw);
const char* pb___RuntimeHardwareFriendlyNameCstr(int64_t hw);
int pbRuntimeHardwareIsIntel(int64_t hw);
int pbRuntimeHardwareIsArm(int64_t hw);
int pbRuntimeHardwareIsRiscv(int64_t hw);
int pbRuntimeHardwareIsLittleEndian(int64_t hw);
int pbRuntimeHardwareIsBigEndian(int64_t hw);
void pb___RuntimeHardwareStartup();
void pb___RuntimeHardwareShutdown();

int64_t pbRuntimeVariant();
int64_t pbRuntimeVariantFromString(PbString* pbs);
New<PbString> pbRuntimeVariantToString(int64_t var);
int64_t pbRuntimeVariantFromIdentifier(PbString* pbs);
New<PbString> pbRuntimeVariantToIdentifier(int64_t var);
New<PbString> pbRuntimeVariantFriendlyName(int64_t var);
const char* pb___RuntimeVariantFriendlyNameCstr(int64_t var);
void pb___RuntimeVariantStartup();
void pb___RuntimeVariantShutdown();
}
