// Which product has written a stored file, and when. Each field may be absent; then its getter returns null.
//
// A value: any thread may read it, and a function that takes Ref<PbHeaderInfo>* first copies one that is shared. A null
// argument ends the process, and so does setting a text that its pbRuntimeValidateProduct* function refuses.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;
struct PbTime;

extern "C" {
PB_TYPE(PbHeaderInfo, pbHeaderInfo, pb, PB_HEADER_INFO);
New<PbHeaderInfo> pbHeaderInfoCreate();  // all fields are absent
New<PbHeaderInfo> pbHeaderInfoCreateFrom(PbHeaderInfo* source);
New<PbHeaderInfo> pbHeaderInfoGenerate();  // describes the running product and the present time
New<PbStore> pbHeaderInfoStore(PbHeaderInfo* hi);
New<PbHeaderInfo> pbHeaderInfoTryRestore(PbStore* store);  // null if a member is there but invalid

New<PbString> pbHeaderInfoProductName(PbHeaderInfo* hi);
int pbHeaderInfoHasProductName(PbHeaderInfo* hi);
void pbHeaderInfoSetProductName(Ref<PbHeaderInfo>* hi, PbString* productName);
void pbHeaderInfoDelProductName(Ref<PbHeaderInfo>* hi);

New<PbString> pbHeaderInfoProductFriendlyName(PbHeaderInfo* hi);
int pbHeaderInfoHasProductFriendlyName(PbHeaderInfo* hi);
void pbHeaderInfoSetProductFriendlyName(Ref<PbHeaderInfo>* hi, PbString* productFriendlyName);
void pbHeaderInfoDelProductFriendlyName(Ref<PbHeaderInfo>* hi);

New<PbString> pbHeaderInfoProductVersion(PbHeaderInfo* hi);
int pbHeaderInfoHasProductVersion(PbHeaderInfo* hi);
void pbHeaderInfoSetProductVersion(Ref<PbHeaderInfo>* hi, PbString* productVersion);
void pbHeaderInfoDelProductVersion(Ref<PbHeaderInfo>* hi);

New<PbTime> pbHeaderInfoProductBuildTime(PbHeaderInfo* hi);
int pbHeaderInfoHasProductBuildTime(PbHeaderInfo* hi);
void pbHeaderInfoSetProductBuildTime(Ref<PbHeaderInfo>* hi, PbTime* productBuildTime);
void pbHeaderInfoDelProductBuildTime(Ref<PbHeaderInfo>* hi);

New<PbTime> pbHeaderInfoGenerateTime(PbHeaderInfo* hi);
int pbHeaderInfoHasGenerateTime(PbHeaderInfo* hi);
void pbHeaderInfoSetGenerateTime(Ref<PbHeaderInfo>* hi, PbTime* generateTime);
void pbHeaderInfoDelGenerateTime(Ref<PbHeaderInfo>* hi);
}
