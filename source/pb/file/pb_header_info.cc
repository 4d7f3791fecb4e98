#include "pb/file/pb_header_info.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/time/pb_time.h"
#include "pb/object/pb_record.h"
#include "pb/runtime/pb_runtime_version.h"

struct PbHeaderInfo : pb::Object<PbHeaderInfo, pb___sort_PB_HEADER_INFO> {
    Ref<PbString> productName;
    Ref<PbString> productFriendlyName;
    Ref<PbString> productVersion;
    Ref<PbTime> productBuildTime;
    Ref<PbTime> generateTime;
};

PB_DEFINE_TYPE(PbHeaderInfo, pbHeaderInfo, pb, PB_HEADER_INFO);
PB_OPTIONAL(pbHeaderInfo, hi, ProductName, productName, productName, pbRuntimeValidateProductName( productName ));
PB_OPTIONAL(pbHeaderInfo, hi, ProductFriendlyName, productFriendlyName, productFriendlyName,
            pbRuntimeValidateProductFriendlyName( productFriendlyName ));
PB_OPTIONAL(pbHeaderInfo, hi, ProductVersion, productVersion, productVersion,
            pbRuntimeValidateProductVersion( productVersion ));
PB_OPTIONAL(pbHeaderInfo, hi, ProductBuildTime, productBuildTime, productBuildTime, productBuildTime);
PB_OPTIONAL(pbHeaderInfo, hi, GenerateTime, generateTime, generateTime, generateTime);

New<PbHeaderInfo> pbHeaderInfoCreate() { return pb::make<PbHeaderInfo>(); }

New<PbHeaderInfo> pbHeaderInfoCreateFrom(PbHeaderInfo* source) {
    PB_CHECK( source );
    return pb::make<PbHeaderInfo>(*source);
}

New<PbHeaderInfo> pbHeaderInfoGenerate() {
    Ref<PbHeaderInfo> hi = pbHeaderInfoCreate();
    hi->productName = pbRuntimeVersionProductName();
    hi->productFriendlyName = pbRuntimeVersionProductFriendlyName();
    hi->productVersion = pbRuntimeVersionProductVersion();
    hi->productBuildTime = pbRuntimeVersionProductBuildTime();
    hi->generateTime = pbTimeNow();
    return hi;
}

New<PbStore> pbHeaderInfoStore(PbHeaderInfo* hi) {
    PB_CHECK( hi );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "productName", hi->productName);
    pb::put(&store, "productFriendlyName", hi->productFriendlyName);
    pb::put(&store, "productVersion", hi->productVersion);
    pb::put(&store, "productBuildTime", hi->productBuildTime, pbTimeToString);
    pb::put(&store, "generateTime", hi->generateTime, pbTimeToString);
    return store;
}

// These two return false when the member is there but invalid.
static bool restoreText(PbStore* store, const char* key, Ref<PbString>& text, int (*isValid)(PbString*)) {
    text = pbStoreValueCstr(store, key, -1);
    return !text || isValid(text);
}

static bool restoreTime(PbStore* store, const char* key, Ref<PbTime>& time) {
    Ref<PbString> text = pbStoreValueCstr(store, key, -1);
    if (text) time = pbTimeTryCreateFromString(text);
    return !text || time;
}

New<PbHeaderInfo> pbHeaderInfoTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbHeaderInfo> hi = pbHeaderInfoCreate();
    bool isValid =
        restoreText(store, "productName", hi->productName, pbRuntimeValidateProductName) &&
        restoreText(store, "productFriendlyName", hi->productFriendlyName, pbRuntimeValidateProductFriendlyName) &&
        restoreText(store, "productVersion", hi->productVersion, pbRuntimeValidateProductVersion) &&
        restoreTime(store, "productBuildTime", hi->productBuildTime) &&
        restoreTime(store, "generateTime", hi->generateTime);
    if (!isValid) return nullptr;
    return hi;
}
