/*
 * Pairs a tag with what a rewrite does to it, and converts the pair to a store and back. Neither
 * part has a default, so both must be given on creation, and both are checked there and in the
 * setters.
 */
#include "pb/tag/pb_tag_rewrite_operation.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_enum.h"
#include "pb/tag/pb_tag.h"

PB_DEFINE_ENUM(pb, TagRewriteOperationType, type, PB_TAG_REWRITE_OPERATION_TYPE_OK( type ),
               PB_NAME(PB_TAG_REWRITE_OPERATION_TYPE_SET), PB_NAME(PB_TAG_REWRITE_OPERATION_TYPE_DELETE),
               PB_NAME(PB_TAG_REWRITE_OPERATION_TYPE_PASSTHROUGH));

struct PbTagRewriteOperation : pb::Object<PbTagRewriteOperation, pb___sort_PB_TAG_REWRITE_OPERATION> {
    int64_t operationType;
    Ref<PbString> tag;

    PbTagRewriteOperation(int64_t type, PbString* tag) : operationType(type), tag(tag) {}

    auto operator<=>(const PbTagRewriteOperation&) const = default;
};

PB_DEFINE_TYPE(PbTagRewriteOperation, pbTagRewriteOperation, pb, PB_TAG_REWRITE_OPERATION);
PB_FIELD(pbTagRewriteOperation, op, Type, operationType, type, PB_TAG_REWRITE_OPERATION_TYPE_OK( type ));
PB_FIELD(pbTagRewriteOperation, op, Tag, tag, tag, pbTagOk( tag ));

New<PbTagRewriteOperation> pbTagRewriteOperationCreate(int64_t type, PbString* tag) {
    PB_CHECK( PB_TAG_REWRITE_OPERATION_TYPE_OK( type ) );
    PB_CHECK( pbTagOk( tag ) );
    return pb::make<PbTagRewriteOperation>(type, tag);
}

New<PbTagRewriteOperation> pbTagRewriteOperationCreateFrom(PbTagRewriteOperation* source) {
    PB_CHECK( source );
    return pb::make<PbTagRewriteOperation>(*source);
}

New<PbStore> pbTagRewriteOperationStore(PbTagRewriteOperation* op) {
    PB_CHECK( op );
    Ref<PbStore> store = pbStoreCreate();
    // Written as a name, so the stored form does not depend on the numbers of the enum.
    pb::put(&store, "type", op->operationType, pbTagRewriteOperationTypeToString);
    pb::put(&store, "tag", op->tag);
    return store;
}

New<PbTagRewriteOperation> pbTagRewriteOperationTryRestore(PbStore* store) {
    PB_CHECK( store );
    // Is still -1 after the next line if the member is absent or its name unknown, so one test
    // covers both.
    int64_t type = -1;
    pb::restore(store, "type", type, pbTagRewriteOperationTypeFromString);
    Ref<PbString> tag = pbStoreValueCstr(store, "tag", -1);
    // The null test must precede pbTagOk, which ends the process on null. What gets past this line
    // also passes the checks in pbTagRewriteOperationCreate, so a bad member gives null and does
    // not end the process.
    if (type == -1 || !tag || !pbTagOk(tag)) return nullptr;
    return pbTagRewriteOperationCreate(type, tag);
}
