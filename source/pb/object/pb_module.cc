#include "pb/object/pb_module.h"
#include <cstring>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"
#include "pb/object/pb_module_version.h"
#include "pb/runtime/pb_object_database.h"

static void pb___ModuleFreeFunc(PbObj*) { pb___Abort("module free", __FILE__, __LINE__, nullptr); }

static int64_t pb___ModuleCompareFunc(PbObj* a, PbObj* b) {
    if (a == b) return 0;
    int order = strcmp(pbModuleFrom(a)->moduleRecord->name, pbModuleFrom(b)->moduleRecord->name);
    if (order == 0) pb___Abort(nullptr, __FILE__, __LINE__, nullptr);  // two modules with the same name
    return order < 0 ? -1 : 1;
}

static New<PbString> pb___ModuleToStringFunc(PbObj* module) {
    return pbStringCreateFromCstr(pbModuleFrom(module)->moduleRecord->name, -1);
}

constinit PbSort pb___sort_PB_MODULE = {{PB___OBJ_TYPE_SORT}, &pb___module,           "PB_MODULE",
                                        pb___ModuleFreeFunc,  pb___ModuleCompareFunc, pb___ModuleToStringFunc};
PB_DEFINE_FAMILY(PbModule, pbModule, pb, PB_MODULE)

int pbModuleNameOk(PbString* moduleName) {
    PB_CHECK( moduleName );
    constexpr int64_t maxLength = 32;
    int64_t length = pbStringLength(moduleName);
    const uint32_t* chs = pbStringBacking(moduleName);
    if (length < 1 || length > maxLength || chs[length - 1] == '_') return false;
    for (int64_t i = 0; i < length; ++i) {
        bool isLetter = pb::isLower(chs[i]);
        bool isDigit = pb::isDigit(chs[i]);
        bool isSeparator = chs[i] == '_' && i > 0 && chs[i - 1] != '_';
        if (!isLetter && !(isDigit && i > 0) && !isSeparator) return false;
    }
    return true;
}

New<PbString> pbModuleName(PbModule* module) {
    PB_CHECK( module );
    PB_CHECK( module->moduleRecord );
    return pbStringCreateFromCstr(module->moduleRecord->name, -1);
}

New<PbString> pbModuleDescription(PbModule* module) {
    PB_CHECK( module );
    PB_CHECK( module->moduleRecord );
    return pbStringCreateFromCstr(module->moduleRecord->description, -1);
}

New<PbModuleVersion> pbModuleVersion(PbModule* module) {
    PB_CHECK( module );
    PB_CHECK( module->moduleRecord );
    Ref<PbModuleVersion> ver = pbModuleVersionTryCreateFromCstr(module->moduleRecord->version, -1);
    PB_CHECK( ver );
    return ver;
}

static New<PbVector> namesOf(const char* text) {
    if (!*text) return pbVectorCreate();
    return pbStringSplitChar(Ref(pbStringCreateFromCstr(text, -1)), ' ', -1);
}

static bool contains(PbVector* names, PbString* name) {
    return pbVectorIndexOfObj(names, pbStringObj(name), PB_TRUE) != -1;
}

New<PbVector> pbModuleDependenciesModuleNamesVector(PbModule* module) {
    PB_CHECK( module );
    PB_CHECK( module->moduleRecord );
    PB_CHECK( module->moduleRecord->deps );
    return namesOf(module->moduleRecord->deps);
}

New<PbVector> pbModuleExtensionsModuleNamesVector(PbModule* module) {
    PB_CHECK( module );
    PB_CHECK( module->moduleRecord );
    PB_CHECK( module->moduleRecord->exts );
    return namesOf(module->moduleRecord->exts);
}

int pbModuleHasDependency(PbModule* module, PbString* moduleName) {
    PB_CHECK( pbModuleNameOk( moduleName ) );
    return contains(Ref(pbModuleDependenciesModuleNamesVector(module)), moduleName);
}

int pbModuleHasExtension(PbModule* module, PbString* moduleName) {
    PB_CHECK( pbModuleNameOk( moduleName ) );
    return contains(Ref(pbModuleExtensionsModuleNamesVector(module)), moduleName);
}

int pbModuleHasPersonality(PbModule* module) {
    PB_CHECK( module );
    return module->personalityFunc != nullptr;
}

void* pbModuleRunPersonality(PbModule* module, PbVector* argv, void* out, void* argument) {
    PB_CHECK( module );
    PB_CHECK( module->personalityFunc );
    PB_CHECK( argv );
    PB_CHECK( out );
    return module->personalityFunc(argv, out, argument);
}

// A text or number that a record leaves open matches everything.
constexpr int64_t anyVersion = -1;

static bool matches(const char* text, const char* own) { return !text || !strcmp(text, own); }

static bool matches(int64_t version, int64_t own) { return version == anyVersion || version == own; }

static bool leavesProductOpen(const PbModuleRecord& record) {
    return record.productVersionMajor == anyVersion && record.productVersionMinor == anyVersion &&
           record.productVersionRelease == anyVersion && !record.productFriendlyName && !record.productBuildTime &&
           !record.productVendorName && !record.productCopyright;
}

// A version may be left open only from the right: 4.14 and 4 will do, but a release without a minor number will not.
static bool isOfThisVersion(const PbModuleRecord& record) {
    int64_t major = record.productVersionMajor;
    int64_t minor = record.productVersionMinor;
    int64_t release = record.productVersionRelease;
    if (major == anyVersion && minor != anyVersion) return false;
    if (minor == anyVersion && release != anyVersion) return false;

    const PbModuleRecord& own = pb___module_record;
    return matches(major, own.productVersionMajor) && matches(minor, own.productVersionMinor) &&
           matches(release, own.productVersionRelease);
}

static bool isOfThisProduct(const PbModuleRecord& record) {
    if (!record.productName) return leavesProductOpen(record);
    const PbModuleRecord& own = pb___module_record;
    return matches(record.productName, own.productName) && isOfThisVersion(record) &&
           matches(record.productFriendlyName, own.productFriendlyName) &&
           matches(record.productBuildTime, own.productBuildTime) &&
           matches(record.productVendorName, own.productVendorName) &&
           matches(record.productCopyright, own.productCopyright);
}

static bool areNames(const char* text) {
    if (!text) return false;
    for (PbString* name : pb::elements<PbString>(namesOf(text)))
        if (!pbModuleNameOk(name)) return false;
    return true;
}

int pb___ModuleCheckCompatibility(PbModule* module) {
    PB_CHECK( module );
    if (module->type != PB___OBJ_TYPE_MODULE || module->sort) return false;

    const PbModuleRecord* record = module->moduleRecord;
    if (!record || record->format != PB___MODULE_RECORD_FORMAT || !isOfThisProduct(*record)) return false;
    if (!record->name || !pbModuleNameOk(Ref(pbModuleName(module)))) return false;
    if (!record->description) return false;
    if (!record->version || !Ref(pbModuleVersionTryCreateFromCstr(record->version, -1))) return false;
    return areNames(record->deps) && areNames(record->exts);
}
