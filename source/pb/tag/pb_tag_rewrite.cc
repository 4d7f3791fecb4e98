/*
 * Applies operations on single tags to a set of tags, starting from the input or, with clear, from
 * nothing. The operations live in a dictionary keyed by their own tag, so a tag has at most one,
 * and the order in which they are applied cannot change the result. Restore and the vector setter
 * fill the dictionary through pbTagRewriteSetOperation, one operation at a time.
 */
#include "pb/tag/pb_tag_rewrite.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_dict.h"
#include "pb/tag/pb_tag.h"

struct PbTagRewrite : pb::Object<PbTagRewrite, pb___sort_PB_TAG_REWRITE> {
    bool clear = false;
    Ref<PbDict> operations = pbDictCreate();  // from tags to operations
    auto operator<=>(const PbTagRewrite&) const = default;
};

PB_DEFINE_TYPE(PbTagRewrite, pbTagRewrite, pb, PB_TAG_REWRITE);
PB_FIELD(pbTagRewrite, rewrite, Clear, clear, clear);

New<PbTagRewrite> pbTagRewriteCreate() { return pb::make<PbTagRewrite>(); }

New<PbTagRewrite> pbTagRewriteCreateFrom(PbTagRewrite* source) {
    PB_CHECK( source );
    return pb::make<PbTagRewrite>(*source);
}

New<PbStore> pbTagRewriteStore(PbTagRewrite* rewrite) {
    PB_CHECK( rewrite );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "clear", rewrite->clear);
    pb::put(&store, "operations",
            Ref(pb::storeEach(pbDictValuesVector(rewrite->operations), pbTagRewriteOperationStore)));
    return store;
}

New<PbTagRewrite> pbTagRewriteRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbTagRewrite> rewrite = pbTagRewriteCreate();
    pb::take(store, "clear", rewrite->clear);
    // Of two operations on the same tag in the array, the later one replaces the earlier.
    for (PbTagRewriteOperation* op : pb::restoreEach(store, "operations", pbTagRewriteOperationTryRestore))
        pbTagRewriteSetOperation(&rewrite, op);
    return rewrite;
}

// With a, b, c as input and the operations PASSTHROUGH a, DELETE b and SET d, the result is a, d
// when clear is set, and a, c, d when it is not.
New<PbTagSet> pbTagRewriteApply(PbTagRewrite* rewrite, PbTagSet* tagSet) {
    PB_CHECK( rewrite );
    PB_CHECK( tagSet );
    // Without clear, result starts as another reference to the caller's set. The first edit
    // replaces it by a copy, and with no operations the same object is returned.
    Ref<PbTagSet> result = rewrite->clear ? pbTagSetCreate() : New(pb::retain(tagSet));
    for (PbTagRewriteOperation* op : pb::elements<PbTagRewriteOperation>(pbTagRewriteOperationsVector(rewrite))) {
        Ref<PbString> tag = pbTagRewriteOperationTag(op);
        int64_t type = pbTagRewriteOperationType(op);
        // Asks tagSet and not result, because with clear the result starts empty and would lack
        // the tag.
        bool isKept = type == PB_TAG_REWRITE_OPERATION_TYPE_PASSTHROUGH && pbTagSetHasTag(tagSet, tag);
        // The other branch covers DELETE and also a PASSTHROUGH of a tag that the input lacks,
        // where there is nothing to remove.
        if (isKept || type == PB_TAG_REWRITE_OPERATION_TYPE_SET) pbTagSetSetTag(&result, tag);
        else pbTagSetDelTag(&result, tag);
    }
    return result;
}

int64_t pbTagRewriteOperationsLength(PbTagRewrite* rewrite) {
    PB_CHECK( rewrite );
    return pbDictLength(rewrite->operations);
}

New<PbTagRewriteOperation> pbTagRewriteOperationAt(PbTagRewrite* rewrite, int64_t idx) {
    PB_CHECK( rewrite );
    return pb::from<PbTagRewriteOperation>(pbDictValueAt(rewrite->operations, idx));
}

New<PbVector> pbTagRewriteOperationsVector(PbTagRewrite* rewrite) {
    PB_CHECK( rewrite );
    return pbDictValuesVector(rewrite->operations);
}

New<PbTagRewriteOperation> pbTagRewriteOperation(PbTagRewrite* rewrite, PbString* tag) {
    PB_CHECK( rewrite );
    PB_CHECK( pbTagOk( tag ) );
    return pb::from<PbTagRewriteOperation>(pbDictStringKey(rewrite->operations, tag));
}

int pbTagRewriteHasOperation(PbTagRewrite* rewrite, PbString* tag) {
    // An invalid tag does not give false here: the getter ends the process.
    return Ref(pbTagRewriteOperation(rewrite, tag)) != nullptr;
}

void pbTagRewriteSetOperation(Ref<PbTagRewrite>* rewrite, PbTagRewriteOperation* op) {
    PB_CHECK( op );
    pbDictSetStringKey(&PB_EDIT( rewrite ).operations, Ref(pbTagRewriteOperationTag(op)), pbTagRewriteOperationObj(op));
}

void pbTagRewriteDelOperation(Ref<PbTagRewrite>* rewrite, PbString* tag) {
    PB_CHECK( pbTagOk( tag ) );
    pbDictDelStringKey(&PB_EDIT( rewrite ).operations, tag);
}

void pbTagRewriteDelOperationAt(Ref<PbTagRewrite>* rewrite, int64_t idx) {
    pbDictDelAt(&PB_EDIT( rewrite ).operations, idx);
}

void pbTagRewriteClearOperations(Ref<PbTagRewrite>* rewrite) { pbDictClear(&PB_EDIT( rewrite ).operations); }

void pbTagRewriteSetOperationsVector(Ref<PbTagRewrite>* rewrite, PbVector* vec) {
    PB_CHECK( pbVectorContainsOnly( vec, pbTagRewriteOperationSort() ) );
    pbTagRewriteClearOperations(rewrite);
    for (PbTagRewriteOperation* op : pb::elements<PbTagRewriteOperation>(vec)) pbTagRewriteSetOperation(rewrite, op);
}
