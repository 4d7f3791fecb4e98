#include "trio/trio_file_options.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_ENUM(trio, Version, version, TRIO_VERSION_OK( version ), PB_NAME(TRIO_VERSION_TEXT));
PB_DEFINE_FLAGS(trio, Flags, PB_NAME(TRIO_FLAG_HIGH_VOLUME));

int64_t trioFlagsNormalize(int64_t flags) { return flags & TRIO_FLAG_HIGH_VOLUME; }

struct TrioFileOptions : pb::Object<TrioFileOptions, trio___sort_TRIO_FILE_OPTIONS> {
    Ref<PbString> filename;
    pb::Setting<int64_t> version{TRIO_VERSION_TEXT};
    pb::Setting<int64_t> flags{0};
};
PB_DEFINE_TYPE(TrioFileOptions, trioFileOptions, trio, TRIO_FILE_OPTIONS)
PB_OPTIONAL(trioFileOptions, opt, Filename, filename, filename, filename);
PB_SETTING(trioFileOptions, opt, Version, version, version, TRIO_VERSION_OK( version ));
PB_GET(trioFileOptions, opt, Flags, flags);
PB_DEFAULT(trioFileOptions, opt, Flags, flags);

void trioFileOptionsSetFlags(Ref<TrioFileOptions>* opt, int64_t flags) {
    PB_EDIT( opt ).flags = trioFlagsNormalize(flags);
}

New<TrioFileOptions> trioFileOptionsCreate() { return pb::make<TrioFileOptions>(); }

New<PbStore> trioFileOptionsStore(TrioFileOptions* opt, int includeDefaults) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "filename", opt->filename);
    pb::put(&store, "version", opt->version, includeDefaults, trioVersionToString);
    pb::put(&store, "flags", opt->flags, includeDefaults, trioFlagsToString);
    return store;
}

New<TrioFileOptions> trioFileOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<TrioFileOptions> opt = trioFileOptionsCreate();
    pb::take(store, "filename", opt->filename);
    pb::restore(store, "version", opt->version, trioVersionFromString);
    pb::restore(store, "flags", opt->flags, trioFlagsFromString);
    return opt;
}
