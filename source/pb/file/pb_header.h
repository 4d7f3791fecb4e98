// The text header in front of everything that is stored: the type of the data, the version of the module that wrote it,
// and a store of further facts.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbHeaderDecodeResult;
struct PbLocation;
struct PbModuleVersion;
struct PbStore;

extern "C" {
PB_TYPE(PbHeader, pbHeader, pb, PB_HEADER);
New<PbHeader> pbHeaderCreate(PbString* type);
New<PbHeader> pbHeaderCreateFrom(PbHeader* source);
New<PbHeader> pbHeaderCreateFromSort(PbSort* sort, int withModuleVersion);
New<PbString> pbHeaderType(PbHeader* hdr);
void pbHeaderSetType(PbHeader** hdr, PbString* type);
void pbHeaderSetTypeFromSort(PbHeader** hdr, PbSort* sort, int withModuleVersion);
int pbHeaderIsType(PbHeader* hdr, PbString* type);
int pbHeaderIsTypeSort(PbHeader* hdr, PbSort* sort);
New<PbModuleVersion> pbHeaderModuleVersion(PbHeader* hdr);
int pbHeaderHasModuleVersion(PbHeader* hdr);
void pbHeaderSetModuleVersion(PbHeader** hdr, PbModuleVersion* ver);
void pbHeaderDelModuleVersion(PbHeader** hdr);
void pbHeaderUpdateModuleVersionFromSort(PbHeader** hdr, PbSort* sort);
New<PbStore> pbHeaderStore(PbHeader* hdr);
void pbHeaderSetStore(PbHeader** hdr, PbStore* st);
New<PbBuffer> pbHeaderEncode(PbHeader* hdr);
New<PbHeaderDecodeResult> pbHeaderDecode(PbBuffer* buf, PbLocation* baseLocation);
New<PbHeader> pbHeaderTryDecode(PbBuffer** buf, PbLocation** location);  // leaves what follows the header in both
}
