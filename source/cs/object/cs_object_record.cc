/*
 * Implements the record that ties a name to an object, with flags, a comment and meta data beside
 * them. Creation checks the name and the object, so the other functions can rely on both being
 * there. The setters take the address of the caller's reference, because changing a shared record
 * puts a copy in its place. The name check also serves observers and table lookups, and reports
 * unknown names while a thread has a list of expected ones.
 */
#include "cs/object/cs_object_record.h"
#include "cs/object/cs_object.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/object/pb_sort.h"
#include "tr/tr.h"

struct CsObjectRecord : pb::Object<CsObjectRecord, cs___sort_CS_OBJECT_RECORD> {
    Ref<PbString> name;
    Ref<PbObj> object;
    bool isVisible = true;
    bool isProtected = false;
    bool hasTrMark = false;
    Ref<PbString> comment;
    Ref<PbStore> metaData = pbStoreCreate();
};

PB_DEFINE_TYPE(CsObjectRecord, csObjectRecord, cs, CS_OBJECT_RECORD);

// Kept per thread, so judging settings on one thread does not affect name checks on others. It
// holds no reference to the store.
[[gnu::tls_model("initial-exec")]] static constinit thread_local PbStore* expectedNames;

void cs___ObjectRecordExpectNames(PbStore* optionalNames) { expectedNames = optionalNames; }

int csObjectRecordNameOk(PbString* name) {
    if (!pbStoreAddressOk(name)) return PB_FALSE;
    // An unexpected name is reported but still accepted, so callers that check the result carry
    // on. If the store has only "a", the well-formed name "b" yields the explanation "there is no
    // object b" and PB_TRUE.
    if (expectedNames && !pbStoreHasAddress(expectedNames, name))
        pb___StoreReadingExplain(("there is no object " + pb::text(name)).c_str());
    return PB_TRUE;
}

New<PbString> csObjectRecordNameRandom() { return pbIdentifierString(Ref(pbIdentifierCreate())); }

New<CsObjectRecord> csObjectRecordCreate(PbString* name, PbObj* object) {
    PB_CHECK( csObjectRecordNameOk( name ) );
    PB_CHECK( object );
    Ref<CsObjectRecord> rec = pb::make<CsObjectRecord>();
    rec->name = name;
    rec->object = object;
    return rec;
}

New<CsObjectRecord> csObjectRecordCreateWithRandomName(PbObj* object) {
    return csObjectRecordCreate(Ref(csObjectRecordNameRandom()), object);
}

// Copies the references, not what they point to: both records share the same object.
New<CsObjectRecord> csObjectRecordCreateFrom(CsObjectRecord* source) {
    PB_CHECK( source );
    return pb::make<CsObjectRecord>(*source);
}

// The last argument is the condition that a new value must meet. The flags have none.
PB_FIELD(csObjectRecord, rec, Name, name, name, csObjectRecordNameOk( name ));
PB_FIELD(csObjectRecord, rec, Object, object, object, object);
PB_FIELD(csObjectRecord, rec, Visible, isVisible, visible);
PB_FIELD(csObjectRecord, rec, Protected, isProtected, isProtected);
PB_FIELD(csObjectRecord, rec, TrMark, hasTrMark, trMark);
PB_OPTIONAL(csObjectRecord, rec, Comment, comment, comment, comment);
PB_FIELD(csObjectRecord, rec, MetaData, metaData, metaData, metaData);

void csObjectRecordSetNameRandom(Ref<CsObjectRecord>* rec) {
    csObjectRecordSetName(rec, Ref(csObjectRecordNameRandom()));
}

PbSort* csObjectRecordObjectSort(CsObjectRecord* rec) {
    PB_CHECK( rec );
    return pbObjSort(rec->object);
}

New<TrStream> cs___ObjectRecordTrace(CsObjectRecord* rec, TrAnchor* optionalAnchor, TrMark* optionalMark) {
    PB_CHECK( rec );
    Ref<TrStream> trs = tr::stream("CS_OBJECT_RECORD", optionalAnchor);
    tr::set(trs, "csObjectRecordName", rec->name);
    tr::set(trs, "csObjectRecordVisible", rec->isVisible);
    tr::set(trs, "csObjectRecordProtected", rec->isProtected);
    tr::set(trs, "csObjectRecordTrMark", rec->hasTrMark);
    if (rec->comment) tr::set(trs, "csObjectRecordComment", rec->comment);
    tr::set(trs, "csObjectRecordMetaData", rec->metaData);
    Ref<PbString> sort = pbSortToString(pbObjSort(rec->object));
    tr::set(trs, "csObjectRecordObjectSort", sort);
    if (optionalMark) trStreamSetExplicitMark(trs, optionalMark);
    csObjectTraceCompleteAnchor(rec->object, tr::anchor(trs, TR_ANCHOR_IS));
    return trs;
}
