// The settings of a filter. A value: any thread may read it, and a setter copies it first when others hold it too. Two
// options are equal only when they are the same object.
#pragma once
#include "in/filter/in_filter_entry.h"

struct InStack;

extern "C" {
PB_TYPE(InFilterOptions, inFilterOptions, in, IN_FILTER_OPTIONS);
New<InFilterOptions> inFilterOptionsCreate();
New<InFilterOptions> inFilterOptionsCreateFrom(InFilterOptions* source);
New<PbStore> inFilterOptionsStore(InFilterOptions* opt, int includeDefaults);
New<InFilterOptions> inFilterOptionsRestore(PbStore* store);  // what is invalid is skipped

// InFilterEntry values. Indexes are those of a vector.
int64_t inFilterOptionsEntriesLength(InFilterOptions* opt);
New<PbVector> inFilterOptionsEntriesVector(InFilterOptions* opt);
void inFilterOptionsSetEntriesVector(Ref<InFilterOptions>* opt, PbVector* vec);
void inFilterOptionsClearEntries(Ref<InFilterOptions>* opt);
New<InFilterEntry> inFilterOptionsEntryAt(InFilterOptions* opt, int64_t idx);
void inFilterOptionsSetEntryAt(Ref<InFilterOptions>* opt, int64_t idx, InFilterEntry* entry);
void inFilterOptionsDelEntryAt(Ref<InFilterOptions>* opt, int64_t idx);
void inFilterOptionsAppendEntry(Ref<InFilterOptions>* opt, InFilterEntry* entry);
void inFilterOptionsPrependEntry(Ref<InFilterOptions>* opt, InFilterEntry* entry);
void inFilterOptionsInsertEntry(Ref<InFilterOptions>* opt, int64_t idx, InFilterEntry* entry);

// The stack that makes the lookups, as an object or as the name of a configured one; null when not set. The object goes
// before the name, and is not stored. A name that fails csObjectRecordNameOk ends the process.
New<InStack> inFilterOptionsStack(InFilterOptions* opt);
int inFilterOptionsHasStack(InFilterOptions* opt);
void inFilterOptionsSetStack(Ref<InFilterOptions>* opt, InStack* stack);
void inFilterOptionsDelStack(Ref<InFilterOptions>* opt);
New<PbString> inFilterOptionsStackName(InFilterOptions* opt);
int inFilterOptionsHasStackName(InFilterOptions* opt);
void inFilterOptionsSetStackName(Ref<InFilterOptions>* opt, PbString* stackName);
void inFilterOptionsDelStackName(Ref<InFilterOptions>* opt);

// Whether the stack's own address is admitted. Default true.
int inFilterOptionsStackAddressPermitted(InFilterOptions* opt);
int inFilterOptionsStackAddressPermittedDefault(InFilterOptions* opt);
void inFilterOptionsSetStackAddressPermitted(Ref<InFilterOptions>* opt, int permitted);
void inFilterOptionsSetStackAddressPermittedDefault(Ref<InFilterOptions>* opt);

// The milliseconds from the end of one rebuild to the start of the next. Default 600000; 0 or less ends the process.
int64_t inFilterOptionsRebuildInterval(InFilterOptions* opt);
int inFilterOptionsRebuildIntervalDefault(InFilterOptions* opt);
void inFilterOptionsSetRebuildInterval(Ref<InFilterOptions>* opt, int64_t interval);
void inFilterOptionsSetRebuildIntervalDefault(Ref<InFilterOptions>* opt);
}
