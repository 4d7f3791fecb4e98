/*
 * Holds the settings of a stack as one comparable value, and turns them into a store and back.
 * Storing and restoring must use the same keys. The accessors come from the macros at the end,
 * whose tests are those of restoring, except that restoring also takes -1 for a port.
 */
#include "inws/stack/inws_stack_options.h"
#include "cs/object/cs_object_record.h"
#include "pb/base/store/pb_store.h"
#include "sipsn/text/sipsn_host.h"

struct InwsStackOptions : pb::Object<InwsStackOptions, inws___sort_INWS_STACK_OPTIONS> {
    Ref<PbString> inStackName;
    Ref<PbString> insStackName;
    Ref<PbString> host;
    pb::Setting<int64_t> port{80};
    pb::Setting<int64_t> tlsPort{443};

    // Compares all members, so a new field takes part without further code.
    auto operator<=>(const InwsStackOptions&) const = default;
};

PB_DEFINE_TYPE(InwsStackOptions, inwsStackOptions, inws, INWS_STACK_OPTIONS);

New<InwsStackOptions> inwsStackOptionsCreate() { return pb::make<InwsStackOptions>(); }

New<InwsStackOptions> inwsStackOptionsCreateFrom(InwsStackOptions* source) {
    PB_CHECK( source );
    return pb::make<InwsStackOptions>(*source);
}

New<PbStore> inwsStackOptionsStore(InwsStackOptions* opt, int includeDefaults) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "inStackName", opt->inStackName);
    pb::put(&store, "insStackName", opt->insStackName);
    pb::put(&store, "host", opt->host);
    // Without includeDefaults a port left at its default is not written. Restoring such a store
    // starts from fresh options and so gives 80 again.
    pb::put(&store, "port", opt->port, includeDefaults);
    pb::put(&store, "tlsPort", opt->tlsPort, includeDefaults);
    return store;
}

New<InwsStackOptions> inwsStackOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InwsStackOptions> opt = inwsStackOptionsCreate();
    // A deleted port reads -1. If -1 were refused here, the default would come back and the stack
    // would listen again.
    auto isPortOrNone = [](int64_t port) { return port == -1 || sipsnPortOk(port); };
    pb::take(store, "inStackName", opt->inStackName, csObjectRecordNameOk);
    pb::take(store, "insStackName", opt->insStackName, csObjectRecordNameOk);
    pb::take(store, "host", opt->host, sipsnHostOk);
    pb::take(store, "port", opt->port, isPortOrNone);
    pb::take(store, "tlsPort", opt->tlsPort, isPortOrNone);
    return opt;
}

PB_OPTIONAL(inwsStackOptions, opt, InStackName, inStackName, inStackName, csObjectRecordNameOk( inStackName ));
PB_OPTIONAL(inwsStackOptions, opt, InsStackName, insStackName, insStackName, csObjectRecordNameOk( insStackName ));
PB_OPTIONAL(inwsStackOptions, opt, Host, host, host, sipsnHostOk( host ));
// To have no port, callers use the Del function, not a setter with -1.
PB_LIMIT(inwsStackOptions, opt, Port, port, port, sipsnPortOk( port ));
PB_LIMIT(inwsStackOptions, opt, TlsPort, tlsPort, tlsPort, sipsnPortOk( tlsPort ));
