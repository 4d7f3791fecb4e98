#include "pb/runtime/pb_runtime_platform.h"
#include <iterator>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_enum.h"

struct Names {
    const char* identifier;
    const char* friendlyName;
};

static constexpr Names osNames[] = {
    {"windows", "Windows"},
    {"debian9", "Debian 9"},
    {"debian10", "Debian 10"},
    {"debian11", "Debian 11"},
    {"debian12", "Debian 12"},
    {"debian13", "Debian 13"},
    {"ubuntu1804", "Ubuntu 18.04"},
    {"ubuntu2004", "Ubuntu 20.04"},
    {"ubuntu2204", "Ubuntu 22.04"},
    {"ubuntu2404", "Ubuntu 24.04"},
    {"ubuntu2604", "Ubuntu 26.04"},
    {"rhel8", "RHEL 8"},
    {"rhel9", "RHEL 9"},
    {"rhel10", "RHEL 10"},
    {"macosx", "MacOSX"},
};
static constexpr Names hardwareNames[] = {
    {"x32", "x86 (32 bit)"},       {"x64", "x86 (64 bit)"},          {"rpi2", "Raspberry Pi 2"},
    {"rpi3", "Raspberry Pi 3"},    {"armhf", "Generic ARM (armhf)"}, {"arm64", "Generic ARM (arm64)"},
    {"riscv64", "Generic RISC-V"},
};
static constexpr Names variantNames[] = {
    {"release", "Release"}, {"debug", "Debug"}, {"profile", "Profile"}, {"check", "Check"}};

template <const auto& names> static int64_t fromIdentifier(PbString* pbs) {
    PB_CHECK( pbs );
    for (size_t i = 0; i < std::size(names); ++i)
        if (pbStringEqualsCstr(pbs, names[i].identifier, -1)) return int64_t(i);
    return -1;
}

PB_DEFINE_ENUM(pb, RuntimeOs, os, PB_RUNTIME_OS_OK( os ), PB_NAME(PB_RUNTIME_OS_WINDOWS),
               PB_NAME(PB_RUNTIME_OS_DEBIAN_9), PB_NAME(PB_RUNTIME_OS_DEBIAN_10), PB_NAME(PB_RUNTIME_OS_DEBIAN_11),
               PB_NAME(PB_RUNTIME_OS_DEBIAN_12), PB_NAME(PB_RUNTIME_OS_DEBIAN_13), PB_NAME(PB_RUNTIME_OS_UBUNTU_1804),
               PB_NAME(PB_RUNTIME_OS_UBUNTU_2004), PB_NAME(PB_RUNTIME_OS_UBUNTU_2204),
               PB_NAME(PB_RUNTIME_OS_UBUNTU_2404), PB_NAME(PB_RUNTIME_OS_UBUNTU_2604), PB_NAME(PB_RUNTIME_OS_RHEL_8),
               PB_NAME(PB_RUNTIME_OS_RHEL_9), PB_NAME(PB_RUNTIME_OS_RHEL_10), PB_NAME(PB_RUNTIME_OS_MACOSX));
PB_DEFINE_ENUM(pb, RuntimeHardware, hw, PB_RUNTIME_HARDWARE_OK( hw ), PB_NAME(PB_RUNTIME_HARDWARE_X32),
               PB_NAME(PB_RUNTIME_HARDWARE_X64), PB_NAME(PB_RUNTIME_HARDWARE_RPI2), PB_NAME(PB_RUNTIME_HARDWARE_RPI3),
               PB_NAME(PB_RUNTIME_HARDWARE_ARMHF), PB_NAME(PB_RUNTIME_HARDWARE_ARM64),
               PB_NAME(PB_RUNTIME_HARDWARE_RISCV64));
PB_DEFINE_ENUM(pb, RuntimeVariant, var, PB_RUNTIME_VARIANT_OK( var ), PB_NAME(PB_RUNTIME_VARIANT_RELEASE),
               PB_NAME(PB_RUNTIME_VARIANT_DEBUG), PB_NAME(PB_RUNTIME_VARIANT_PROFILE),
               PB_NAME(PB_RUNTIME_VARIANT_CHECK));

static const Names& namesOfOs(int64_t os) {
    PB_CHECK( PB_RUNTIME_OS_OK( os ) );
    return osNames[os];
}

int64_t pbRuntimeOsFromIdentifier(PbString* pbs) { return fromIdentifier<osNames>(pbs); }

New<PbString> pbRuntimeOsToIdentifier(int64_t os) { return pb::string(namesOfOs(os).identifier); }

New<PbString> pbRuntimeOsFriendlyName(int64_t os) { return pb::string(namesOfOs(os).friendlyName); }

const char* pb___RuntimeOsFriendlyNameCstr(int64_t os) { return namesOfOs(os).friendlyName; }

static const Names& namesOfHardware(int64_t hw) {
    PB_CHECK( PB_RUNTIME_HARDWARE_OK( hw ) );
    return hardwareNames[hw];
}

int64_t pbRuntimeHardwareFromIdentifier(PbString* pbs) { return fromIdentifier<hardwareNames>(pbs); }

New<PbString> pbRuntimeHardwareToIdentifier(int64_t hw) { return pb::string(namesOfHardware(hw).identifier); }

New<PbString> pbRuntimeHardwareFriendlyName(int64_t hw) { return pb::string(namesOfHardware(hw).friendlyName); }

const char* pb___RuntimeHardwareFriendlyNameCstr(int64_t hw) { return namesOfHardware(hw).friendlyName; }

static const Names& namesOfVariant(int64_t var) {
    PB_CHECK( PB_RUNTIME_VARIANT_OK( var ) );
    return variantNames[var];
}

int64_t pbRuntimeVariantFromIdentifier(PbString* pbs) { return fromIdentifier<variantNames>(pbs); }

New<PbString> pbRuntimeVariantToIdentifier(int64_t var) { return pb::string(namesOfVariant(var).identifier); }

New<PbString> pbRuntimeVariantFriendlyName(int64_t var) { return pb::string(namesOfVariant(var).friendlyName); }

const char* pb___RuntimeVariantFriendlyNameCstr(int64_t var) { return namesOfVariant(var).friendlyName; }

int64_t pbRuntimeOs() { return PB_RUNTIME_OS_RHEL_10; }

int64_t pbRuntimeHardware() { return PB_RUNTIME_HARDWARE_X64; }

int64_t pbRuntimeVariant() { return PB_RUNTIME_VARIANT_RELEASE; }

static bool isOsFrom(int64_t os, int64_t first, int64_t last) {
    PB_CHECK( PB_RUNTIME_OS_OK( os ) );
    return os >= first && os <= last;
}

int pbRuntimeOsIsWindows(int64_t os) { return isOsFrom(os, PB_RUNTIME_OS_WINDOWS, PB_RUNTIME_OS_WINDOWS); }

int pbRuntimeOsIsLinux(int64_t os) { return isOsFrom(os, PB_RUNTIME_OS_DEBIAN_9, PB_RUNTIME_OS_RHEL_10); }

int pbRuntimeOsIsDebian(int64_t os) { return isOsFrom(os, PB_RUNTIME_OS_DEBIAN_9, PB_RUNTIME_OS_UBUNTU_2604); }

int pbRuntimeOsIsRhel(int64_t os) { return isOsFrom(os, PB_RUNTIME_OS_RHEL_8, PB_RUNTIME_OS_RHEL_10); }

int pbRuntimeOsIsUnix(int64_t os) { return isOsFrom(os, PB_RUNTIME_OS_DEBIAN_9, PB_RUNTIME_OS_MACOSX); }

int pbRuntimeOsSupportsHardware(int64_t os, int64_t hw) {
    PB_CHECK( PB_RUNTIME_OS_OK( os ) );
    PB_CHECK( PB_RUNTIME_HARDWARE_OK( hw ) );
    bool x32 = hw == PB_RUNTIME_HARDWARE_X32;
    bool x64 = hw == PB_RUNTIME_HARDWARE_X64;
    bool arm64 = hw == PB_RUNTIME_HARDWARE_ARM64;
    bool riscv64 = hw == PB_RUNTIME_HARDWARE_RISCV64;
    if (os == PB_RUNTIME_OS_WINDOWS) return x32 || x64 || arm64;
    if (os <= PB_RUNTIME_OS_DEBIAN_11) return !riscv64;
    if (os <= PB_RUNTIME_OS_DEBIAN_13) return true;
    if (os <= PB_RUNTIME_OS_UBUNTU_2004) return x32 || x64;
    if (os <= PB_RUNTIME_OS_UBUNTU_2604) return x32 || x64 || arm64 || riscv64;
    return os != PB_RUNTIME_OS_MACOSX && x64;
}

New<PbString> pbRuntimeOsHardwarePlatformName(int64_t os, int64_t hw) {
    PB_CHECK( PB_RUNTIME_HARDWARE_OK( hw ) );
    static constexpr const char* names[] = {"i386", "amd64", "armhf", "armhf", "armhf", "arm64", "riscv64"};
    return pbRuntimeOsIsLinux(os) ? pbStringCreateFromCstr(names[hw], -1) : nullptr;
}

int pbRuntimeOsHasHardwarePlatformName(int64_t os, int64_t hw) {
    PB_CHECK( PB_RUNTIME_HARDWARE_OK( hw ) );
    return pbRuntimeOsIsLinux(os);
}

static bool isHardwareFrom(int64_t hw, int64_t first, int64_t last) {
    PB_CHECK( PB_RUNTIME_HARDWARE_OK( hw ) );
    return hw >= first && hw <= last;
}

int pbRuntimeHardwareIsIntel(int64_t hw) {
    return isHardwareFrom(hw, PB_RUNTIME_HARDWARE_X32, PB_RUNTIME_HARDWARE_X64);
}

int pbRuntimeHardwareIsArm(int64_t hw) {
    return isHardwareFrom(hw, PB_RUNTIME_HARDWARE_RPI2, PB_RUNTIME_HARDWARE_ARM64);
}

int pbRuntimeHardwareIsRiscv(int64_t hw) {
    return isHardwareFrom(hw, PB_RUNTIME_HARDWARE_RISCV64, PB_RUNTIME_HARDWARE_RISCV64);
}

int pbRuntimeHardwareIsLittleEndian(int64_t hw) {
    PB_CHECK( PB_RUNTIME_HARDWARE_OK( hw ) );
    return true;
}

int pbRuntimeHardwareIsBigEndian(int64_t hw) { return !pbRuntimeHardwareIsLittleEndian(hw); }
