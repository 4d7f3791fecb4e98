/*
 * Keeps the host and the two lists of port mappings as one value that can be copied, stored and
 * restored. Changes go through PB_EDIT on the caller's reference, so options that someone else
 * shares stay as they were. The TCP and UDP functions mirror each other and differ only in the
 * list and the mapping type. The order within a list matters, because a mapping run uses the first
 * entry that holds the port.
 */
#include "in/map_static/in_map_static_options.h"
#include "in/name/in_dns_idna.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_vector.h"

// Both vectors start out empty instead of null, so new options can be read at once and leave ports
// unshifted. The host starts as null and has to be set before a mapping can succeed.
struct InMapStaticOptions : pb::Object<InMapStaticOptions, in___sort_IN_MAP_STATIC_OPTIONS> {
    Ref<PbString> host;
    Ref<PbVector> tcpPortMappings = pbVectorCreate();
    Ref<PbVector> udpPortMappings = pbVectorCreate();
};

PB_DEFINE_TYPE(InMapStaticOptions, inMapStaticOptions, in, IN_MAP_STATIC_OPTIONS);

New<InMapStaticOptions> inMapStaticOptionsCreate() { return pb::make<InMapStaticOptions>(); }

// Copies the references, so the new options share the host and the vectors with their source at
// first.
New<InMapStaticOptions> inMapStaticOptionsCreateFrom(InMapStaticOptions* source) {
    PB_CHECK( source );
    return pb::make<InMapStaticOptions>(*source);
}

// The keys must match those in inMapStaticOptionsRestore(), or the settings are lost on the way
// back.
New<PbStore> inMapStaticOptionsStore(InMapStaticOptions* opt) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "host", opt->host);
    pb::put(&store, "tcpPortMappings", Ref(pb::storeEach(opt->tcpPortMappings, inMapStaticTcpPortMappingStore)));
    pb::put(&store, "udpPortMappings", Ref(pb::storeEach(opt->udpPortMappings, inMapStaticUdpPortMappingStore)));
    return store;
}

New<InMapStaticOptions> inMapStaticOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InMapStaticOptions> opt = inMapStaticOptionsCreate();
    // Uses the same check as the setter, so restored options can't hold a host that
    // inMapStaticOptionsSetHost() would refuse.
    pb::take(store, "host", opt->host, in___MapStaticOptionsHostOk);
    opt->tcpPortMappings = pb::restoreEach(store, "tcpPortMappings", inMapStaticTcpPortMappingTryRestore);
    opt->udpPortMappings = pb::restoreEach(store, "udpPortMappings", inMapStaticUdpPortMappingTryRestore);
    return opt;
}

// Null is not valid here; the host is removed with inMapStaticOptionsDelHost() instead. The
// address is parsed only to see whether that works, and the Ref releases it at once.
int in___MapStaticOptionsHostOk(PbString* host) {
    return host && (inDnsIdnaDomainNameOk(host) || Ref(inAddressTryCreateFromString(host)) != nullptr);
}

PB_OPTIONAL(inMapStaticOptions, opt, Host, host, host, in___MapStaticOptionsHostOk( host ));

int64_t inMapStaticOptionsTcpPortMappingsLength(InMapStaticOptions* opt) {
    PB_CHECK( opt );
    return pbVectorLength(opt->tcpPortMappings);
}

// The check on the elements' sort is what lets the code that reads the vector treat each one as a
// TCP mapping.
PB_FIELD(inMapStaticOptions, opt, TcpPortMappingsVector, tcpPortMappings, vec,
         pbVectorContainsOnly( vec, inMapStaticTcpPortMappingSort() ));

// Afterwards every TCP port stays as it is, including those that no mapping held before.
void inMapStaticOptionsClearTcpPortMappings(Ref<InMapStaticOptions>* opt) {
    pbVectorClear(&PB_EDIT( opt ).tcpPortMappings);
}

New<InMapStaticTcpPortMapping> inMapStaticOptionsTcpPortMappingAt(InMapStaticOptions* opt, int64_t idx) {
    PB_CHECK( opt );
    return pb::from<InMapStaticTcpPortMapping>(pbVectorObjAt(opt->tcpPortMappings, idx));
}

// The null check keeps empty entries out of the vector, whose readers use each element without a
// test.
void inMapStaticOptionsSetTcpPortMappingAt(Ref<InMapStaticOptions>* opt, int64_t idx,
                                           InMapStaticTcpPortMapping* mapping) {
    PB_CHECK( mapping );
    pbVectorSetObjAt(&PB_EDIT( opt ).tcpPortMappings, idx, inMapStaticTcpPortMappingObj(mapping));
}

// Deleting the last mapping turns ports that could not be mapped into ports that are kept
// unchanged.
void inMapStaticOptionsDelTcpPortMappingAt(Ref<InMapStaticOptions>* opt, int64_t idx) {
    pbVectorDelAt(&PB_EDIT( opt ).tcpPortMappings, idx);
}

// The new mapping comes last, so it only decides for ports that no earlier range holds.
void inMapStaticOptionsAppendTcpPortMapping(Ref<InMapStaticOptions>* opt, InMapStaticTcpPortMapping* mapping) {
    PB_CHECK( mapping );
    pbVectorAppendObj(&PB_EDIT( opt ).tcpPortMappings, inMapStaticTcpPortMappingObj(mapping));
}

// The new mapping wins over all others. With 5000 to 5999 at offset 0 in the list, prepending 5000
// to 5009 at offset 100 sends port 5005 to 5105, while 5010 stays.
void inMapStaticOptionsPrependTcpPortMapping(Ref<InMapStaticOptions>* opt, InMapStaticTcpPortMapping* mapping) {
    inMapStaticOptionsInsertTcpPortMapping(opt, 0, mapping);
}

void inMapStaticOptionsInsertTcpPortMapping(Ref<InMapStaticOptions>* opt, int64_t idx,
                                            InMapStaticTcpPortMapping* mapping) {
    PB_CHECK( mapping );
    pbVectorInsertObj(&PB_EDIT( opt ).tcpPortMappings, idx, inMapStaticTcpPortMappingObj(mapping));
}

int64_t inMapStaticOptionsUdpPortMappingsLength(InMapStaticOptions* opt) {
    PB_CHECK( opt );
    return pbVectorLength(opt->udpPortMappings);
}

// Refuses a vector that holds TCP mappings, since the elements are later read as UDP mappings.
PB_FIELD(inMapStaticOptions, opt, UdpPortMappingsVector, udpPortMappings, vec,
         pbVectorContainsOnly( vec, inMapStaticUdpPortMappingSort() ));

void inMapStaticOptionsClearUdpPortMappings(Ref<InMapStaticOptions>* opt) {
    pbVectorClear(&PB_EDIT( opt ).udpPortMappings);
}

New<InMapStaticUdpPortMapping> inMapStaticOptionsUdpPortMappingAt(InMapStaticOptions* opt, int64_t idx) {
    PB_CHECK( opt );
    return pb::from<InMapStaticUdpPortMapping>(pbVectorObjAt(opt->udpPortMappings, idx));
}

void inMapStaticOptionsSetUdpPortMappingAt(Ref<InMapStaticOptions>* opt, int64_t idx,
                                           InMapStaticUdpPortMapping* mapping) {
    PB_CHECK( mapping );
    pbVectorSetObjAt(&PB_EDIT( opt ).udpPortMappings, idx, inMapStaticUdpPortMappingObj(mapping));
}

void inMapStaticOptionsDelUdpPortMappingAt(Ref<InMapStaticOptions>* opt, int64_t idx) {
    pbVectorDelAt(&PB_EDIT( opt ).udpPortMappings, idx);
}

// Gets the address of the vector's reference, so the call can put another vector in its place.
void inMapStaticOptionsAppendUdpPortMapping(Ref<InMapStaticOptions>* opt, InMapStaticUdpPortMapping* mapping) {
    PB_CHECK( mapping );
    pbVectorAppendObj(&PB_EDIT( opt ).udpPortMappings, inMapStaticUdpPortMappingObj(mapping));
}

void inMapStaticOptionsPrependUdpPortMapping(Ref<InMapStaticOptions>* opt, InMapStaticUdpPortMapping* mapping) {
    inMapStaticOptionsInsertUdpPortMapping(opt, 0, mapping);
}

// The index sets the priority: the mapping gives way to overlapping ranges before it and hides
// those after it.
void inMapStaticOptionsInsertUdpPortMapping(Ref<InMapStaticOptions>* opt, int64_t idx,
                                            InMapStaticUdpPortMapping* mapping) {
    PB_CHECK( mapping );
    pbVectorInsertObj(&PB_EDIT( opt ).udpPortMappings, idx, inMapStaticUdpPortMappingObj(mapping));
}
