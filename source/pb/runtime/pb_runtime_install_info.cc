#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/file/pb_path_file.h"
#include "pb/file/pb_store_header.h"
#include "pb/io/pb_path.h"
#include "pb/object/pb_record.h"
#include "pb/runtime/pb_runtime_info.h"
#include "pb/runtime/pb_runtime_paths.h"
#include "pb/runtime/pb_runtime_platform.h"
#include "pb/runtime/pb_runtime_version.h"

struct PbRuntimeInstallInfo : pb::Object<PbRuntimeInstallInfo, pb___sort_PB_RUNTIME_INSTALL_INFO> {
    int64_t os;
    int64_t hardware;
    int64_t variant;
    Ref<PbString> productName;
    Ref<PbString> productFriendlyName;
    Ref<PbString> productVersion;
    Ref<PbString> productVendorName;
    Ref<PbString> productCopyright;
};

PB_DEFINE_TYPE(PbRuntimeInstallInfo, pbRuntimeInstallInfo, pb, PB_RUNTIME_INSTALL_INFO);

New<PbRuntimeInstallInfo> pb___RuntimeInstallInfoCreate(int64_t os, int64_t hardware, int64_t variant,
                                                        PbString* productName, PbString* productFriendlyName,
                                                        PbString* productVersion, PbString* productVendorName,
                                                        PbString* productCopyright) {
    PB_CHECK( PB_RUNTIME_OS_OK( os ) );
    PB_CHECK( PB_RUNTIME_HARDWARE_OK( hardware ) );
    PB_CHECK( PB_RUNTIME_VARIANT_OK( variant ) );
    PB_CHECK( pbRuntimeValidateProductName( productName ) );
    PB_CHECK( pbRuntimeValidateProductFriendlyName( productFriendlyName ) );
    PB_CHECK( pbRuntimeValidateProductVersion( productVersion ) );
    PB_CHECK( pbRuntimeValidateProductVendorName( productVendorName ) );
    PB_CHECK( pbRuntimeValidateProductCopyright( productCopyright ) );
    Ref<PbRuntimeInstallInfo> info = pb::make<PbRuntimeInstallInfo>();
    info->os = os;
    info->hardware = hardware;
    info->variant = variant;
    info->productName = productName;
    info->productFriendlyName = productFriendlyName;
    info->productVersion = productVersion;
    info->productVendorName = productVendorName;
    info->productCopyright = productCopyright;
    return info;
}

PB_GET(pbRuntimeInstallInfo, info, Os, os);
PB_GET(pbRuntimeInstallInfo, info, Hardware, hardware);
PB_GET(pbRuntimeInstallInfo, info, Variant, variant);
PB_GET(pbRuntimeInstallInfo, info, ProductName, productName);
PB_GET(pbRuntimeInstallInfo, info, ProductFriendlyName, productFriendlyName);
PB_GET(pbRuntimeInstallInfo, info, ProductVersion, productVersion);
PB_GET(pbRuntimeInstallInfo, info, ProductVendorName, productVendorName);
PB_GET(pbRuntimeInstallInfo, info, ProductCopyright, productCopyright);

New<PbStore> pbRuntimeInstallInfoStore(PbRuntimeInstallInfo* info) {
    PB_CHECK( info );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "os", info->os, pbRuntimeOsToIdentifier);
    pb::put(&store, "hardware", info->hardware, pbRuntimeHardwareToIdentifier);
    pb::put(&store, "variant", info->variant, pbRuntimeVariantToIdentifier);
    pb::put(&store, "productName", info->productName);
    pb::put(&store, "productFriendlyName", info->productFriendlyName);
    pb::put(&store, "productVersion", info->productVersion);
    pb::put(&store, "productVendorName", info->productVendorName);
    pb::put(&store, "productCopyright", info->productCopyright);
    return store;
}

New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryRestore(PbStore* store) {
    PB_CHECK( store );
    auto identified = [&](const char* key, int64_t (*fromIdentifier)(PbString*)) {
        Ref<PbString> text = pbStoreValueCstr(store, key, -1);
        return text ? fromIdentifier(text) : -1;
    };
    auto valid = [&](const char* key, int (*validate)(PbString*)) {
        Ref<PbString> text = pbStoreValueCstr(store, key, -1);
        return text && validate(text) ? text : Ref<PbString>();
    };
    int64_t os = identified("os", pbRuntimeOsFromIdentifier);
    int64_t hardware = identified("hardware", pbRuntimeHardwareFromIdentifier);
    int64_t variant = identified("variant", pbRuntimeVariantFromIdentifier);
    Ref<PbString> name = valid("productName", pbRuntimeValidateProductName);
    Ref<PbString> friendlyName = valid("productFriendlyName", pbRuntimeValidateProductFriendlyName);
    Ref<PbString> version = valid("productVersion", pbRuntimeValidateProductVersion);
    Ref<PbString> vendorName = valid("productVendorName", pbRuntimeValidateProductVendorName);
    Ref<PbString> copyright = valid("productCopyright", pbRuntimeValidateProductCopyright);
    if (os == -1 || hardware == -1 || variant == -1) return nullptr;
    if (!name || !friendlyName || !version || !vendorName || !copyright) return nullptr;
    return pb___RuntimeInstallInfoCreate(os, hardware, variant, name, friendlyName, version, vendorName, copyright);
}

New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryLoadFromFile(PbPath* path) {
    PB_CHECK( path );
    Ref<PbStoreHeader> header;
    Ref<PbStore> store = pbPathFileReadStore(path, &header);
    if (!store || (header && !pbStoreHeaderIsTypeSort(header, pbRuntimeInstallInfoSort()))) return nullptr;
    return pbRuntimeInstallInfoTryRestore(store);
}

New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryLoadWithRuntimePaths(PbRuntimePaths* paths) {
    Ref<PbPath> path = pbRuntimePathsPath(paths, PB_RUNTIME_PATH_INSTALL);
    if (!path) path = pbRuntimePathsPath(paths, PB_RUNTIME_PATH_PRODUCT);
    if (!path) return nullptr;
    pbPathAppendComponentFilenameCstr(&path, "install-info", -1);
    return pbRuntimeInstallInfoTryLoadFromFile(path);
}

New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryLoadForProduct(PbString* productName) {
    return pbRuntimeInstallInfoTryLoadWithRuntimePaths(Ref(pb___RuntimePathsForProduct(0, productName)));
}

New<PbRuntimeInstallInfo> pbRuntimeInstallInfoTryLoad() {
    return pbRuntimeInstallInfoTryLoadWithRuntimePaths(Ref(pbRuntimePaths()));
}
