// Everything but the user information is fixed after start-up.
#include "pb/runtime/pb_runtime_info.h"
#include <cpuid.h>
#include <sys/utsname.h>
#include <unistd.h>
#include <cstring>
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/time/pb_time.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/base/value/pb_dict.h"
#include "pb/file/pb_path_file.h"
#include "pb/io/pb_path.h"
#include "pb/object/pb_module.h"
#include "pb/object/pb_module_version.h"
#include "pb/runtime/pb_runtime_platform.h"
#include "pb/runtime/pb_runtime_version.h"

// Each is null when it was not found.
static PbString* operatingSystemInfo;
static PbString* cpuInfo;
static PbString* computerName;

static New<PbString> shared(PbString* info) { return New(pb::retain(info)); }

New<PbString> pbRuntimeOperatingSystemInfo() { return shared(operatingSystemInfo); }

New<PbString> pbRuntimeCpuInfo() { return shared(cpuInfo); }

New<PbString> pbRuntimeComputerName() { return shared(computerName); }

int pbRuntimeHasOperatingSystemInfo() { return operatingSystemInfo != nullptr; }

int pbRuntimeHasCpuInfo() { return cpuInfo != nullptr; }

int pbRuntimeHasComputerName() { return computerName != nullptr; }

static void forget(PbString*& info) { pb::release(std::exchange(info, nullptr)); }

static std::string contentOf(const char* file) {  // "" when it can't be read
    Ref<PbPath> path = pbPathUnixTryDecode(Ref(pb::string(file)));
    constexpr int64_t maxBytes = 1 << 20;
    Ref<PbBuffer> content = pbPathFileReadBuffer(path, maxBytes);
    return content ? std::string(pb::bytes(content)) : "";
}

static New<PbString> trimmed(const std::string& text) {
    Ref<PbString> pbs = pb::string(text);
    pbStringTrim(&pbs);
    return pbs;
}

static New<PbString> describeSystem() {
    utsname name;
    if (uname(&name)) return nullptr;
    Ref<PbString> system = pbStringCreateFromFormatCstr("%lc, %lc, %lc", -1, name.release, name.version, name.machine);
    std::string release = contentOf("/etc/oracle-release");
    if (release.empty()) release = contentOf("/etc/redhat-release");
    Ref<PbString> distribution = trimmed(release);
    if (!pbStringLength(distribution)) return system;
    return pb::format("%s [%s]", distribution, system);
}

// The text after ": " in the first line with this beginning; "" when there is none.
static std::string valueOf(const std::string& lines, const char* beginning) {
    size_t at = lines.starts_with(beginning) ? 0 : lines.find(std::string("\n") + beginning);
    size_t begin = at == lines.npos ? lines.npos : lines.find(": ", at);
    if (begin == lines.npos) return "";
    return pb::text(Ref(trimmed(lines.substr(begin + 2, lines.find('\n', begin) - begin - 2))));
}

static std::string describeProcessorByFile() {
    std::string lines = contentOf("/proc/cpuinfo");
    std::string model = valueOf(lines, "model name");
    std::string hardware = valueOf(lines, "Hardware");
    std::string revision = valueOf(lines, "Revision");
    if (hardware.empty()) return model.empty() ? "CPU unknown" : model;
    if (!revision.empty()) hardware += " (" + revision + ")";
    return model.empty() ? hardware : model + " / " + hardware;
}

static New<PbString> describeProcessor() {
    enum : unsigned { vendorLeaf = 0, versionLeaf = 1, frequencyLeaf = 22 };  // of the CPUID instruction

    unsigned highestLeaf = 0;
    unsigned eax, ebx, ecx, edx;
    char vendor[13] = "";
    if (__get_cpuid(vendorLeaf, &highestLeaf, &ebx, &ecx, &edx)) {
        memcpy(vendor, &ebx, 4);
        memcpy(vendor + 4, &edx, 4);
        memcpy(vendor + 8, &ecx, 4);
    }
    Ref<PbString> info = pb::string(highestLeaf ? vendor : describeProcessorByFile());

    if (__get_cpuid(versionLeaf, &eax, &ebx, &ecx, &edx)) {
        unsigned family = eax >> 8 & 0xF;
        if (family == 0xF) family += eax >> 20 & 0xFF;  // the extended family
        unsigned extendedModel = eax >> 16 & 0xF;
        unsigned model = extendedModel << 4 | (eax >> 4 & 0xF);
        pbStringAppendFormatCstr(&info, ", family:%!16i, model:%!16i", -1, int64_t(family), int64_t(model));
    }
    if (int64_t cores = sysconf(_SC_NPROCESSORS_ONLN); cores > 0)
        pbStringAppendFormatCstr(&info, ", cores:%i", -1, cores);
    if (highestLeaf >= frequencyLeaf && __get_cpuid(frequencyLeaf, &eax, &ebx, &ecx, &edx))
        pbStringAppendFormatCstr(&info, ", base:%i MHz, max: %i MHz", -1, int64_t(eax), int64_t(ebx));
    return info;
}

void pb___RuntimeComputerInfoStartup() {
    operatingSystemInfo = describeSystem().obj;
    cpuInfo = describeProcessor().obj;
}

void pb___RuntimeComputerInfoShutdown() {
    forget(operatingSystemInfo);
    forget(cpuInfo);
}

void pb___RuntimeComputerNameStartup() {
    char name[256] = "";
    if (!gethostname(name, sizeof name - 1)) computerName = pb::string(name).obj;
}

void pb___RuntimeComputerNameShutdown() { forget(computerName); }

struct UserInformation {
    const Ref<PbRegion> region = pbRegionCreate();
    Ref<PbDict> entries PB_GUARDED_BY(region) = pbDictCreate();
};

static UserInformation* userInformation;

void pb___RuntimeUserInformationStartup() { userInformation = new UserInformation; }

void pb___RuntimeUserInformationShutdown() { delete std::exchange(userInformation, nullptr); }

static New<PbDict> currentUserInformation() {
    pb::Guard guard(userInformation->region);
    return userInformation->entries;
}

void pbRuntimeSetUserInformationKey(PbString* key, PbStore* store) {
    PB_CHECK( key );
    PB_CHECK( store );
    Ref<PbDict> old = currentUserInformation();  // keeps what is replaced until the lock is left
    pb::Guard guard(userInformation->region);
    pbDictSetStringKey(&userInformation->entries, key, pbStoreObj(store));
}

void pbRuntimeDelUserInformationKey(PbString* key) {
    PB_CHECK( key );
    Ref<PbDict> old = currentUserInformation();
    pb::Guard guard(userInformation->region);
    pbDictDelStringKey(&userInformation->entries, key);
}

New<PbStore> pbRuntimeUserInformationKey(PbString* key) {
    PB_CHECK( key );
    return pb::from<PbStore>(pbDictStringKey(Ref(currentUserInformation()), key));
}

int pbRuntimeHasUserInformationKey(PbString* key) { return Ref(pbRuntimeUserInformationKey(key)) != nullptr; }

New<PbStore> pbRuntimeUserInformation() {
    Ref<PbDict> entries = currentUserInformation();
    Ref<PbStore> store = pbStoreCreateArray();
    for (int64_t i = 0; i < pbDictLength(entries); ++i) {
        Ref<PbStore> entry = pbStoreCreate();
        pb::put(&entry, "key", pbStringFrom(Ref(pbDictKeyAt(entries, i))));
        pb::put(&entry, "store", pbStoreFrom(Ref(pbDictValueAt(entries, i))));
        pbStoreAppendStore(&store, entry);
    }
    return store;
}

New<PbStore> pbRuntimeInfo() {
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "os", Ref(pbRuntimeOsFriendlyName(pbRuntimeOs())));
    pb::put(&store, "hardware", Ref(pbRuntimeHardwareFriendlyName(pbRuntimeHardware())));
    pb::put(&store, "variant", Ref(pbRuntimeVariantFriendlyName(pbRuntimeVariant())));
    pb::put(&store, "product", Ref(pbRuntimeVersionProductName()));
    pb::put(&store, "friendlyName", Ref(pbRuntimeVersionProductFriendlyName()));
    pb::put(&store, "version", Ref(pbRuntimeVersionProductVersion()));
    pb::put(&store, "versionMajor", pbRuntimeVersionProductVersionMajor());
    pb::put(&store, "versionMinor", pbRuntimeVersionProductVersionMinor());
    pb::put(&store, "versionRelease", pbRuntimeVersionProductVersionRelease());
    pb::put(&store, "buildTime", Ref(pbTimeToString(Ref(pbRuntimeVersionProductBuildTime()))));
    Ref<PbModuleVersion> version = pbModuleVersion(pbModule());
    pb::put(&store, "compatibility", pbModuleVersionCompatibility(version));
    pb::put(&store, "applicationIdentifier", Ref(pbRuntimeVersionApplicationIdentifier()));
    pb::put(&store, "applicationFriendlyName", Ref(pbRuntimeVersionApplicationFriendlyName()));
    pb::put(&store, "applicationVersion", Ref(pbRuntimeVersionApplicationVersion()));
    pb::put(&store, "computerName", Ref(pbRuntimeComputerName()));
    pb::put(&store, "operatingSystemInfo", Ref(pbRuntimeOperatingSystemInfo()));
    pb::put(&store, "cpuInfo", Ref(pbRuntimeCpuInfo()));
    pb::put(&store, "startTime", Ref(pbTimeToString(Ref(pb___TimeStarted()))));
    pb::put(&store, "userInformation", Ref(pbRuntimeUserInformation()));
    return store;
}
