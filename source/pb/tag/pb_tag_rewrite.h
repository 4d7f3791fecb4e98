// Makes one set of tags from another: from a copy of it, or with clear from nothing, by one operation for each tag.
#pragma once
#include "pb/tag/pb_tag_rewrite_operation.h"
#include "pb/tag/pb_tag_set.h"

extern "C" {
PB_TYPE(PbTagRewrite, pbTagRewrite, pb, PB_TAG_REWRITE);
New<PbTagRewrite> pbTagRewriteCreate();
New<PbTagRewrite> pbTagRewriteCreateFrom(PbTagRewrite* source);
New<PbStore> pbTagRewriteStore(PbTagRewrite* rewrite);
New<PbTagRewrite> pbTagRewriteRestore(PbStore* store);
New<PbTagSet> pbTagRewriteApply(PbTagRewrite* rewrite, PbTagSet* tagSet);

int pbTagRewriteClear(PbTagRewrite* rewrite);
void pbTagRewriteSetClear(PbTagRewrite** rewrite, int clear);
int64_t pbTagRewriteOperationsLength(PbTagRewrite* rewrite);
New<PbTagRewriteOperation> pbTagRewriteOperationAt(PbTagRewrite* rewrite, int64_t idx);
New<PbVector> pbTagRewriteOperationsVector(PbTagRewrite* rewrite);
New<PbTagRewriteOperation> pbTagRewriteOperation(PbTagRewrite* rewrite, PbString* tag);
int pbTagRewriteHasOperation(PbTagRewrite* rewrite, PbString* tag);
void pbTagRewriteSetOperation(PbTagRewrite** rewrite, PbTagRewriteOperation* op);
void pbTagRewriteDelOperation(PbTagRewrite** rewrite, PbString* tag);
void pbTagRewriteDelOperationAt(PbTagRewrite** rewrite, int64_t idx);
void pbTagRewriteClearOperations(PbTagRewrite** rewrite);
void pbTagRewriteSetOperationsVector(PbTagRewrite** rewrite, PbVector* vec);
}
