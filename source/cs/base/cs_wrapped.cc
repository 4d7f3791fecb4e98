/*
 * Keeps the wrapped settings of another sort and offers them to the configuration system through a
 * sort backend. A wrapper holds a reference to one options value, which is read and replaced under
 * its monitor. The backend's callbacks convert between that value and a store: creating, setting
 * and normalizing restore options from a store, while reading and normalizing both end in storeOf,
 * which filters out private settings. Startup creates the backend and shutdown drops it.
 */
#include "cs/base/cs_wrapped.h"
#include "cs/sort/cs_sort_table.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_monitor.h"

struct CsWrapped : pb::Object<CsWrapped, cs___sort_CS_WRAPPED> {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<CsWrappedOptions> opt PB_GUARDED_BY(monitor);

    explicit CsWrapped(CsWrappedOptions* opt) : opt(opt) {}
};

PB_DEFINE_TYPE(CsWrapped, csWrapped, cs, CS_WRAPPED);

New<CsWrapped> csWrappedCreate(CsWrappedOptions* opt) {
    PB_CHECK( opt );
    return pb::make<CsWrapped>(opt);
}

PB_GET_LOCKED(csWrapped, wrapped, Options, opt, monitor);

void csWrappedSetOptions(CsWrapped* wrapped, CsWrappedOptions* opt) {
    PB_CHECK( wrapped );
    PB_CHECK( opt );
    pb::Guard guard(wrapped->monitor);
    pb::replace(wrapped->opt, opt);
}

// Only the wrapped sort knows which of its settings are private. If it has no backend, all count as private.
static New<PbStore> storeOf(CsWrappedOptions* opt, int includePrivate) {
    if (includePrivate) return csWrappedOptionsStore(opt);
    // A second reference to the caller's options, so that csWrappedOptionsSetConfig finds them
    // shared, makes a copy and leaves the original as it was.
    Ref<CsWrappedOptions> shown = opt;
    Ref<PbString> sortName = csWrappedOptionsSortName(opt);
    Ref<CsSortRecord> rec = sortName ? cs___SortTableRecordBySortName(sortName) : nullptr;
    Ref<PbStore> config = csWrappedOptionsConfig(opt);
    // Without a sort name or a record there is nobody to filter the settings, so an empty store
    // takes their place. The sort name and the mode are still stored.
    config = pb::orEmpty(rec ? cs___SortRecordNormalizeConfig(rec, config, PB_FALSE, PB_FALSE) : nullptr);
    csWrappedOptionsSetConfig(&shown, config);
    return csWrappedOptionsStore(shown);
}

static CsSortBackend* backend;

void cs___WrappedCsStartup() {
    auto tryCreate = [](PbObj*, PbStore* config, TrAnchor*) {
        // Without a store the wrapper begins with default options: no sort name, the fallback mode
        // and an empty configuration.
        Ref<CsWrappedOptions> opt = config ? csWrappedOptionsRestore(config) : csWrappedOptionsCreate();
        return New(csWrappedObj(csWrappedCreate(opt).obj));
    };
    auto getConfig = [](PbObj*, PbObj* object, int, int includePrivate) {
        return storeOf(Ref(csWrappedOptions(csWrappedFrom(object))), includePrivate);
    };
    auto setConfig = [](PbObj*, PbObj* object, PbStore* config) {
        csWrappedSetOptions(csWrappedFrom(object), Ref(csWrappedOptionsRestore(config)));
    };
    auto normalize = [](PbObj*, PbStore* config, int, int includePrivate) {
        return storeOf(Ref(csWrappedOptionsRestore(config)), includePrivate);
    };
    backend =
        csSortBackendCreate(csWrappedSort(), tryCreate, getConfig, setConfig, normalize, nullptr, nullptr, nullptr).obj;
}

void cs___WrappedCsShutdown() { pb::drop(backend); }
