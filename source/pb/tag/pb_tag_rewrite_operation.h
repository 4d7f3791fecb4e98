// What a rewrite does to one tag: sets it, deletes it, or takes it over from the input.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_TAG_REWRITE_OPERATION_TYPE_SET,
    PB_TAG_REWRITE_OPERATION_TYPE_DELETE,
    PB_TAG_REWRITE_OPERATION_TYPE_PASSTHROUGH
};

constexpr bool PB_TAG_REWRITE_OPERATION_TYPE_OK(int64_t type) {
    return type >= 0 && type <= PB_TAG_REWRITE_OPERATION_TYPE_PASSTHROUGH;
}

struct PbStore;

extern "C" {
int64_t pbTagRewriteOperationTypeFromString(PbString* pbs);
New<PbString> pbTagRewriteOperationTypeToString(int64_t type);
void pb___TagRewriteOperationTypeStartup();
void pb___TagRewriteOperationTypeShutdown();

PB_TYPE(PbTagRewriteOperation, pbTagRewriteOperation, pb, PB_TAG_REWRITE_OPERATION);
New<PbTagRewriteOperation> pbTagRewriteOperationCreate(int64_t type, PbString* tag);
New<PbTagRewriteOperation> pbTagRewriteOperationCreateFrom(PbTagRewriteOperation* source);
New<PbStore> pbTagRewriteOperationStore(PbTagRewriteOperation* op);
New<PbTagRewriteOperation> pbTagRewriteOperationTryRestore(PbStore* store);  // null without a valid type and tag

int64_t pbTagRewriteOperationType(PbTagRewriteOperation* op);
void pbTagRewriteOperationSetType(PbTagRewriteOperation** op, int64_t type);
New<PbString> pbTagRewriteOperationTag(PbTagRewriteOperation* op);
void pbTagRewriteOperationSetTag(PbTagRewriteOperation** op, PbString* tag);
}
