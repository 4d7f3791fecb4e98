// The text header in front of stored data. It names the type of the data, most often a sort, and may add the version of
// the module that wrote it and a store of further facts. It stands between two lines of "=":
//     ========================================================================
//     CS_CONFIG 1.0
//     encoding "PB_STORE_ENCODING_STANDARD"
//     ========================================================================
//
// A value: any thread may read it, and a function that takes Ref<PbHeader>* first copies one that is shared. A type
// that pbNameOk refuses ends the process, and so does a null argument other than a location.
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

// The FromSort functions take the sort's name as the type. If withModuleVersion is true, they also do what
// pbHeaderUpdateModuleVersionFromSort does.
New<PbHeader> pbHeaderCreateFromSort(PbSort* sort, int withModuleVersion);
New<PbString> pbHeaderType(PbHeader* hdr);
void pbHeaderSetType(Ref<PbHeader>* hdr, PbString* type);
void pbHeaderSetTypeFromSort(Ref<PbHeader>* hdr, PbSort* sort, int withModuleVersion);
int pbHeaderIsType(PbHeader* hdr, PbString* type);
int pbHeaderIsTypeSort(PbHeader* hdr, PbSort* sort);

New<PbModuleVersion> pbHeaderModuleVersion(PbHeader* hdr);  // null when it has none
int pbHeaderHasModuleVersion(PbHeader* hdr);
void pbHeaderSetModuleVersion(Ref<PbHeader>* hdr, PbModuleVersion* ver);
void pbHeaderDelModuleVersion(Ref<PbHeader>* hdr);

// Sets the version to that of the sort's module, or deletes it if the sort has no module.
void pbHeaderUpdateModuleVersionFromSort(Ref<PbHeader>* hdr, PbSort* sort);

New<PbStore> pbHeaderStore(PbHeader* hdr);  // may be empty, but is never null
void pbHeaderSetStore(Ref<PbHeader>* hdr, PbStore* st);

New<PbBuffer> pbHeaderEncode(PbHeader* hdr);  // UTF-8, with LF as the line end

// Reads the header at the start of the buffer, which may hold anything. Never returns null: the result has the header
// and the data after it, or an error. baseLocation says where the buffer begins, for messages.
New<PbHeaderDecodeResult> pbHeaderDecode(PbBuffer* buf, PbLocation* baseLocation);

// The same, but returns null for an error and changes nothing then. On success it replaces *buf with the data after the
// header, and *location with the place where that begins.
New<PbHeader> pbHeaderTryDecode(Ref<PbBuffer>* buf, Ref<PbLocation>* location);
}
