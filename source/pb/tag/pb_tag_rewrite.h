// A rule that makes one set of tags from another, as a value. It has at most one operation for each tag, indexed in the
// order of the tags. As with every value (see pb_object.h), any thread may read it, and a function that changes it
// first replaces the caller's reference by a copy if others hold it too. A null argument, a tag that fails pbTagOk and
// an index that no operation has end the process.
#pragma once
#include "pb/tag/pb_tag_rewrite_operation.h"
#include "pb/tag/pb_tag_set.h"

extern "C" {
PB_TYPE(PbTagRewrite, pbTagRewrite, pb, PB_TAG_REWRITE);
New<PbTagRewrite> pbTagRewriteCreate();  // one that changes nothing
New<PbTagRewrite> pbTagRewriteCreateFrom(PbTagRewrite* source);

// The store has "clear" and the array "operations". Restore never returns null: it skips what is not a valid operation.
New<PbStore> pbTagRewriteStore(PbTagRewrite* rewrite);
New<PbTagRewrite> pbTagRewriteRestore(PbStore* store);

// Returns the rewritten set, and leaves tagSet as it is.
New<PbTagSet> pbTagRewriteApply(PbTagRewrite* rewrite, PbTagSet* tagSet);

// With clear, tags that have no operation are dropped. Without it they are kept.
int pbTagRewriteClear(PbTagRewrite* rewrite);
void pbTagRewriteSetClear(Ref<PbTagRewrite>* rewrite, int clear);

int64_t pbTagRewriteOperationsLength(PbTagRewrite* rewrite);
New<PbTagRewriteOperation> pbTagRewriteOperationAt(PbTagRewrite* rewrite, int64_t idx);
New<PbVector> pbTagRewriteOperationsVector(PbTagRewrite* rewrite);

// The getter returns null for a tag without an operation, and deleting such a tag is no error. Set replaces an earlier
// operation on the same tag.
New<PbTagRewriteOperation> pbTagRewriteOperation(PbTagRewrite* rewrite, PbString* tag);
int pbTagRewriteHasOperation(PbTagRewrite* rewrite, PbString* tag);
void pbTagRewriteSetOperation(Ref<PbTagRewrite>* rewrite, PbTagRewriteOperation* op);
void pbTagRewriteDelOperation(Ref<PbTagRewrite>* rewrite, PbString* tag);
void pbTagRewriteDelOperationAt(Ref<PbTagRewrite>* rewrite, int64_t idx);
void pbTagRewriteClearOperations(Ref<PbTagRewrite>* rewrite);

// Replaces all operations. An element of another sort ends the process.
void pbTagRewriteSetOperationsVector(Ref<PbTagRewrite>* rewrite, PbVector* vec);
}
