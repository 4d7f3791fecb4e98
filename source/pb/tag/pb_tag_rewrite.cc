#include "pb/tag/pb_tag_rewrite.h"
#include "pb/tag/pb_tag_entries.h"

struct PbTagRewrite : pb::Object<PbTagRewrite, pb___sort_PB_TAG_REWRITE> {
    bool clear = false;
    Ref<PbDict> operations = pbDictCreate();
    auto operator<=>(const PbTagRewrite&) const = default;
};

PB_DEFINE_TYPE(PbTagRewrite, pbTagRewrite, pb, PB_TAG_REWRITE);
PB_FIELD(pbTagRewrite, rewrite, Clear, clear, clear);
PB_TAG_ENTRIES(pbTagRewrite, rewrite, Operation, operations, pbTagRewriteOperation, op);

New<PbTagRewrite> pbTagRewriteCreate() { return pb::make<PbTagRewrite>(); }

New<PbTagRewrite> pbTagRewriteCreateFrom(PbTagRewrite* source) {
    PB_CHECK( source );
    return pb::make<PbTagRewrite>(*source);
}

New<PbStore> pbTagRewriteStore(PbTagRewrite* rewrite) {
    PB_CHECK( rewrite );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "clear", rewrite->clear);
    storeEntries(rewrite, &store);
    return store;
}

New<PbTagRewrite> pbTagRewriteRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbTagRewrite> rewrite = pbTagRewriteCreate();
    pb::take(store, "clear", rewrite->clear);
    restoreEntries(&rewrite, store);
    return rewrite;
}

New<PbTagSet> pbTagRewriteApply(PbTagRewrite* rewrite, PbTagSet* tagSet) {
    PB_CHECK( rewrite );
    PB_CHECK( tagSet );
    Ref<PbTagSet> result = rewrite->clear ? pbTagSetCreate() : New(pb::retain(tagSet));
    for (int64_t i = 0; i < pbTagRewriteOperationsLength(rewrite); ++i) {
        Ref<PbTagRewriteOperation> op = pbTagRewriteOperationAt(rewrite, i);
        Ref<PbString> tag = pbTagRewriteOperationTag(op);
        int64_t type = pbTagRewriteOperationType(op);
        bool isKept = type == PB_TAG_REWRITE_OPERATION_TYPE_PASSTHROUGH && pbTagSetHasTag(tagSet, tag);
        if (isKept || type == PB_TAG_REWRITE_OPERATION_TYPE_SET) pbTagSetSetTag(&result, tag);
        else pbTagSetDelTag(&result, tag);
    }
    return result;
}
