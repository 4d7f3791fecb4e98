// The header of a stored store: its type, most often a sort, and optionally the version of the module that wrote it,
// the product and time (info), and its encoding. The getter of an absent field returns null or -1. In a file it takes
// the form of pb_header.h.
//
// A value: any thread may read it, and a function that takes Ref<PbStoreHeader>* first copies one that is shared. A
// null argument, a type that pbNameOk refuses and an invalid encoding end the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbHeader;
struct PbHeaderInfo;
struct PbModuleVersion;

extern "C" {
PB_TYPE(PbStoreHeader, pbStoreHeader, pb, PB_STORE_HEADER);
New<PbStoreHeader> pbStoreHeaderCreate(PbString* type);
New<PbStoreHeader> pbStoreHeaderCreateFrom(PbStoreHeader* source);

// The FromSort functions take the sort's name as the type. If withModuleVersion is true, they also do what
// pbStoreHeaderUpdateModuleVersionFromSort does.
New<PbStoreHeader> pbStoreHeaderCreateFromSort(PbSort* sort, int withModuleVersion);
New<PbString> pbStoreHeaderType(PbStoreHeader* sth);
void pbStoreHeaderSetType(Ref<PbStoreHeader>* sth, PbString* type);
void pbStoreHeaderSetTypeFromSort(Ref<PbStoreHeader>* sth, PbSort* sort, int withModuleVersion);
int pbStoreHeaderIsType(PbStoreHeader* sth, PbString* type);
int pbStoreHeaderIsTypeSort(PbStoreHeader* sth, PbSort* sort);

New<PbModuleVersion> pbStoreHeaderModuleVersion(PbStoreHeader* sth);
int pbStoreHeaderHasModuleVersion(PbStoreHeader* sth);
void pbStoreHeaderSetModuleVersion(Ref<PbStoreHeader>* sth, PbModuleVersion* ver);
void pbStoreHeaderDelModuleVersion(Ref<PbStoreHeader>* sth);

// Sets the version to that of the sort's module, or deletes it if the sort has no module.
void pbStoreHeaderUpdateModuleVersionFromSort(Ref<PbStoreHeader>* sth, PbSort* sort);

New<PbHeaderInfo> pbStoreHeaderInfo(PbStoreHeader* sth);
int pbStoreHeaderHasInfo(PbStoreHeader* sth);
void pbStoreHeaderSetInfo(Ref<PbStoreHeader>* sth, PbHeaderInfo* hi);
void pbStoreHeaderGenerateInfo(Ref<PbStoreHeader>* sth);  // sets it to pbHeaderInfoGenerate()
void pbStoreHeaderDelInfo(Ref<PbStoreHeader>* sth);

int64_t pbStoreHeaderEncoding(PbStoreHeader* sth);  // a PB_STORE_ENCODING_*
int pbStoreHeaderHasEncoding(PbStoreHeader* sth);
void pbStoreHeaderSetEncoding(Ref<PbStoreHeader>* sth, int64_t enc);
void pbStoreHeaderDelEncoding(Ref<PbStoreHeader>* sth);

// TryDecode returns null when the header names an unknown encoding. Info that is invalid is left out.
New<PbHeader> pbStoreHeaderEncodeToHeader(PbStoreHeader* sth);
New<PbStoreHeader> pbStoreHeaderTryDecodeFromHeader(PbHeader* hdr);
}
