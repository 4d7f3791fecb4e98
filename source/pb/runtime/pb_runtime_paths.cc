#include "pb/runtime/pb_runtime_paths.h"
#include <unistd.h>
#include <array>
#include "pb/base/command/pb_environment.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_enum.h"
#include "pb/base/value/pb_vector.h"
#include "pb/io/pb_path.h"
#include "pb/io/pb_path_directory.h"
#include "pb/runtime/pb_runtime_flags.h"
#include "pb/runtime/pb_runtime_version.h"

PB_DEFINE_ENUM(pb, RuntimePath, rtp, PB_RUNTIME_PATH_OK( rtp ), PB_NAME(PB_RUNTIME_PATH_INSTALL),
               PB_NAME(PB_RUNTIME_PATH_PRODUCT), PB_NAME(PB_RUNTIME_PATH_PRODUCT_BIN),
               PB_NAME(PB_RUNTIME_PATH_PRODUCT_RES), PB_NAME(PB_RUNTIME_PATH_DATA),
               PB_NAME(PB_RUNTIME_PATH_DATA_STORAGE), PB_NAME(PB_RUNTIME_PATH_DATA_TRACE),
               PB_NAME(PB_RUNTIME_PATH_DATA_ABORT), PB_NAME(PB_RUNTIME_PATH_DATA_TEMP));

constexpr int64_t pathCount = PB_RUNTIME_PATH_DATA_TEMP + 1;

struct PbRuntimePaths : pb::Object<PbRuntimePaths, pb___sort_PB_RUNTIME_PATHS> {
    std::array<Ref<PbPath>, pathCount> paths;
};

PB_DEFINE_TYPE(PbRuntimePaths, pbRuntimePaths, pb, PB_RUNTIME_PATHS);

New<PbRuntimePaths> pbRuntimePathsCreate() { return pb::make<PbRuntimePaths>(); }

New<PbRuntimePaths> pbRuntimePathsCreateFrom(PbRuntimePaths* source) {
    PB_CHECK( source );
    return pb::make<PbRuntimePaths>(*source);
}

New<PbPath> pbRuntimePathsPath(PbRuntimePaths* paths, int64_t rtp) {
    PB_CHECK( paths );
    PB_CHECK( PB_RUNTIME_PATH_OK( rtp ) );
    return paths->paths[rtp];
}

int pbRuntimePathsHasPath(PbRuntimePaths* paths, int64_t rtp) { return Ref(pbRuntimePathsPath(paths, rtp)) != nullptr; }

void pbRuntimePathsSetPath(Ref<PbRuntimePaths>* paths, int64_t rtp, PbPath* path) {
    PB_CHECK( PB_RUNTIME_PATH_OK( rtp ) );
    PB_CHECK( pbPathFlags( path ) & PB_PATH_FLAG_DIRECTORY );
    PB_EDIT( paths ).paths[rtp] = path;
}

void pbRuntimePathsDelPath(Ref<PbRuntimePaths>* paths, int64_t rtp) {
    PB_CHECK( PB_RUNTIME_PATH_OK( rtp ) );
    PB_EDIT( paths ).paths[rtp] = nullptr;
}

New<PbStore> pbRuntimePathsStore(PbRuntimePaths* paths) {
    PB_CHECK( paths );
    Ref<PbStore> store = pbStoreCreate();
    for (int64_t rtp = 0; rtp < pathCount; ++rtp) {
        PbPath* path = paths->paths[rtp];
        Ref<PbString> text = path ? pbPathTryEncode(path) : nullptr;
        if (text) pbStoreSetValue(&store, Ref(pbRuntimePathToString(rtp)), text);
    }
    return store;
}

New<PbRuntimePaths> pbRuntimePathsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbRuntimePaths> paths = pbRuntimePathsCreate();
    for (int64_t rtp = 0; rtp < pathCount; ++rtp) {
        Ref<PbString> text = pbStoreValue(store, Ref(pbRuntimePathToString(rtp)));
        Ref<PbPath> path = text ? pbPathTryDecode(text) : nullptr;
        if (path && pbPathFlags(path) & PB_PATH_FLAG_DIRECTORY) pbRuntimePathsSetPath(&paths, rtp, path);
    }
    return paths;
}

static PbEnvironment* environment;
static PbRuntimePaths* ownPaths;

// A directory below another one, given by names that each end in "/".
static New<PbPath> below(PbPath* base, const char* names, bool create) {
    Ref<PbPath> path = base;
    Ref<PbPath> relative = pbPathUnixTryDecode(Ref(pb::string(names)));
    for (int64_t i = 0; i < pbPathComponentsLength(relative); ++i) {
        pbPathAppendComponentDirectory(&path, Ref(pbPathComponentAt(relative, i)));
        if (create) pbPathDirectoryCreate(path);  // a failure shows when somebody writes there
    }
    return path;
}

static New<PbPath> directoryOf(const std::string& text) {
    Ref<PbPath> path = pbPathUnixTryDecode(Ref(pb::string(text)));
    if (path) pbPathSetFlags(&path, pbPathFlags(path) | PB_PATH_FLAG_DIRECTORY);
    return path;
}

static New<PbString> variable(const std::string& name) {
    return pbEnvironmentVariableCstr(environment, name.data(), int64_t(name.size()));
}

struct Default {
    int64_t kind;
    int64_t base;
    const char* variable;  // as in QJ_MAROVEX_BIN_PATH
    const char* names;     // below the directory of kind base
    bool create;
};

constexpr Default defaults[] = {
    {PB_RUNTIME_PATH_PRODUCT, PB_RUNTIME_PATH_INSTALL, "PRODUCT", "", false},
    {PB_RUNTIME_PATH_PRODUCT_BIN, PB_RUNTIME_PATH_PRODUCT, "BIN", "bin/", false},
    {PB_RUNTIME_PATH_PRODUCT_RES, PB_RUNTIME_PATH_PRODUCT, "RES", "res/", false},
    {PB_RUNTIME_PATH_DATA, -1, "DATA", "", false},
    {PB_RUNTIME_PATH_DATA_STORAGE, PB_RUNTIME_PATH_DATA, "STORAGE", "storage/", true},
    {PB_RUNTIME_PATH_DATA_TRACE, PB_RUNTIME_PATH_DATA, "TRACE", "trace/", true},
    {PB_RUNTIME_PATH_DATA_ABORT, PB_RUNTIME_PATH_DATA, "ABORT", "abort/", true},
    {PB_RUNTIME_PATH_DATA_TEMP, PB_RUNTIME_PATH_DATA, "TEMP", "temp/", true},
};

static New<PbPath> defaultData(int64_t flags, const std::string& product, bool create) {
    if (flags & PB_RUNTIME_FLAG_SYSTEM) return directoryOf("/var/opt/kestralon/" + product + "/");
    Ref<PbString> value = variable("HOME");
    Ref<PbPath> home = directoryOf((value ? pb::text(value) : "") + "/");
    return home ? below(home, (".opt/kestralon/" + product + "/").c_str(), create) : nullptr;
}

New<PbRuntimePaths> pb___RuntimePathsForProduct(int64_t flags, PbString* productName) {
    PB_CHECK( pbRuntimeValidateProductName( productName ) );
    Ref<PbRuntimePaths> paths = pbRuntimePathsCreate();
    if (flags & PB_RUNTIME_FLAG_MINIMAL) return paths;

    std::string product = pb::text(productName);
    std::string upper = product;
    for (char& ch : upper) ch = char(toupper(ch));
    bool isOwn = product == pb___RuntimeVersionProductNameCstr();
    Ref<PbPath> path = directoryOf("/opt/kestralon/" + product + "/");
    PB_CHECK( path );
    pbRuntimePathsSetPath(&paths, PB_RUNTIME_PATH_INSTALL, path);

    for (const Default& row : defaults) {
        Ref<PbString> value = variable("QJ_" + upper + "_" + row.variable + "_PATH");
        path = value ? directoryOf(pb::text(value)) : nullptr;
        if (!path && row.kind == PB_RUNTIME_PATH_DATA) {
            path = defaultData(flags, product, isOwn);
        } else if (!path) {
            Ref<PbPath> base = pbRuntimePathsPath(paths, row.base);
            if (base) path = below(base, row.names, row.create && isOwn);
        }
        if (path) pbRuntimePathsSetPath(&paths, row.kind, path);
    }
    return paths;
}

void pb___RuntimePlatformStartup() {
    Ref<PbVector> variables = pbVectorCreate();
    for (char** text = environ; text && *text; ++text) pbVectorAppendString(&variables, Ref(pb::string(*text)));
    environment = pbEnvironmentConvertFromStringVector(variables).obj;
    ownPaths = pb___RuntimePathsForProduct(pbRuntimeFlags(), Ref(pbRuntimeVersionProductName())).obj;
}

void pb___RuntimePlatformShutdown() {
    pbRuntimePathsRelease(std::exchange(ownPaths, nullptr));
    pbEnvironmentRelease(std::exchange(environment, nullptr));
}

New<PbRuntimePaths> pbRuntimePaths() {
    PB_CHECK_AS("pb___RuntimePaths", ownPaths);
    return New(pb::retain(ownPaths));
}

New<PbEnvironment> pbRuntimeEnvironment() {
    PB_CHECK_AS("pb___RuntimeEnvironment", environment);
    return New(pb::retain(environment));
}
