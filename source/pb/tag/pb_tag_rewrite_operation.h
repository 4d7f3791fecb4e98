// What a rewrite (pb_tag_rewrite.h) does to one tag, as a value. As with every value (see pb_object.h), any thread may
// read it, and a function that changes it first replaces the caller's reference by a copy if others hold it too. A null
// argument, an unknown type and a tag that fails pbTagOk end the process.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_TAG_REWRITE_OPERATION_TYPE_SET,         // the result has the tag
    PB_TAG_REWRITE_OPERATION_TYPE_DELETE,      // the result lacks it
    PB_TAG_REWRITE_OPERATION_TYPE_PASSTHROUGH  // the result has it if the input has it, even when the rewrite clears
};

constexpr bool PB_TAG_REWRITE_OPERATION_TYPE_OK(int64_t type) {
    return type >= 0 && type <= PB_TAG_REWRITE_OPERATION_TYPE_PASSTHROUGH;
}

struct PbStore;

extern "C" {
int64_t pbTagRewriteOperationTypeFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbTagRewriteOperationTypeToString(int64_t type);
void pb___TagRewriteOperationTypeStartup();
void pb___TagRewriteOperationTypeShutdown();

PB_TYPE(PbTagRewriteOperation, pbTagRewriteOperation, pb, PB_TAG_REWRITE_OPERATION);
New<PbTagRewriteOperation> pbTagRewriteOperationCreate(int64_t type, PbString* tag);
New<PbTagRewriteOperation> pbTagRewriteOperationCreateFrom(PbTagRewriteOperation* source);

// The store has the members "type" and "tag". TryRestore returns null unless both are valid.
New<PbStore> pbTagRewriteOperationStore(PbTagRewriteOperation* op);
New<PbTagRewriteOperation> pbTagRewriteOperationTryRestore(PbStore* store);

int64_t pbTagRewriteOperationType(PbTagRewriteOperation* op);
void pbTagRewriteOperationSetType(Ref<PbTagRewriteOperation>* op, int64_t type);
New<PbString> pbTagRewriteOperationTag(PbTagRewriteOperation* op);
void pbTagRewriteOperationSetTag(Ref<PbTagRewriteOperation>* op, PbString* tag);
}
