/*
 * Keeps the type, module version, info and encoding that describe a stored store, and converts
 * them to and from a PbHeader. There the type and version have places of their own, while info and
 * encoding become members of the header's store. The two conversions must therefore agree on the
 * member names. An encoding that is present but not understood makes the whole decoding fail.
 */
#include "pb/file/pb_store_header.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"
#include "pb/file/pb_header.h"
#include "pb/file/pb_header_info.h"
#include "pb/file/pb_header_type.h"
#include "pb/file/pb_store_encoding.h"

struct PbStoreHeader : pb::Object<PbStoreHeader, pb___sort_PB_STORE_HEADER> {
    Ref<PbString> type;
    Ref<PbModuleVersion> moduleVersion;
    Ref<PbHeaderInfo> info;
    // -1 means absent. pbStoreEncodingFromString gives the same number for an unknown name, so
    // decoding has to tell the two apart.
    int64_t encoding = -1;

    explicit PbStoreHeader(PbString* type) : type(type) {}
};

PB_DEFINE_TYPE(PbStoreHeader, pbStoreHeader, pb, PB_STORE_HEADER);

New<PbStoreHeader> pbStoreHeaderCreate(PbString* type) {
    PB_CHECK( pbNameOk( type, PB_TRUE ) );
    return pb::make<PbStoreHeader>(type);
}

New<PbStoreHeader> pbStoreHeaderCreateFrom(PbStoreHeader* source) {
    PB_CHECK( source );
    // Copies the references, so both headers share the type, version and info until one of them is
    // edited.
    return pb::make<PbStoreHeader>(*source);
}

New<PbStoreHeader> pbStoreHeaderCreateFromSort(PbSort* sort, int withModuleVersion) {
    Ref<PbStoreHeader> sth = pbStoreHeaderCreate(Ref(pbSortName(sort)));
    if (withModuleVersion) pbStoreHeaderUpdateModuleVersionFromSort(&sth, sort);
    return sth;
}

void pbStoreHeaderSetTypeFromSort(Ref<PbStoreHeader>* sth, PbSort* sort, int withModuleVersion) {
    pbStoreHeaderSetType(sth, Ref(pbSortName(sort)));
    if (withModuleVersion) pbStoreHeaderUpdateModuleVersionFromSort(sth, sort);
}

int pbStoreHeaderIsType(PbStoreHeader* sth, PbString* type) {
    PB_CHECK( sth );
    return pbStringEquals(sth->type, type);
}

int pbStoreHeaderIsTypeSort(PbStoreHeader* sth, PbSort* sort) {
    return pbStoreHeaderIsType(sth, Ref(pbSortName(sort)));
}

void pbStoreHeaderUpdateModuleVersionFromSort(Ref<PbStoreHeader>* sth, PbSort* sort) {
    // The edit may put a copy into *sth, so a plain pointer taken from it earlier can still mean
    // the old header.
    PB_EDIT( sth ).moduleVersion = pb::moduleVersionOf(sort);
}

PB_FIELD(pbStoreHeader, sth, Type, type, type, pbNameOk( type, PB_TRUE ));
PB_OPTIONAL(pbStoreHeader, sth, ModuleVersion, moduleVersion, ver, ver);
PB_OPTIONAL(pbStoreHeader, sth, Info, info, hi, hi);
PB_OPTIONAL(pbStoreHeader, sth, Encoding, encoding, enc, PB_STORE_ENCODING_OK( enc ));

void pbStoreHeaderGenerateInfo(Ref<PbStoreHeader>* sth) { pbStoreHeaderSetInfo(sth, Ref(pbHeaderInfoGenerate())); }

New<PbHeader> pbStoreHeaderEncodeToHeader(PbStoreHeader* sth) {
    PB_CHECK( sth );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "info", sth->info, pbHeaderInfoStore);
    pb::put(&store, "encoding", sth->encoding, pbStoreEncodingToString);
    Ref<PbHeader> hdr = pbHeaderCreate(sth->type);
    if (sth->moduleVersion) pbHeaderSetModuleVersion(&hdr, sth->moduleVersion);
    pbHeaderSetStore(&hdr, store);
    return hdr;
}

New<PbStoreHeader> pbStoreHeaderTryDecodeFromHeader(PbHeader* hdr) {
    PB_CHECK( hdr );
    Ref<PbStoreHeader> sth = pbStoreHeaderCreate(Ref(pbHeaderType(hdr)));
    sth->moduleVersion = pbHeaderModuleVersion(hdr);
    Ref<PbStore> store = pbHeaderStore(hdr);
    pb::restore(store, "info", sth->info, pbHeaderInfoTryRestore);
    pb::restore(store, "encoding", sth->encoding, pbStoreEncodingFromString);
    // No encoding and an unknown one both leave -1, and the stored value tells which it was.
    // Without this test an encoding named FOO would count as absent, and pbStoreDecode would go on
    // to guess at the data.
    if (sth->encoding == -1 && pbStoreHasValueCstr(store, "encoding", -1)) return nullptr;
    return sth;
}
