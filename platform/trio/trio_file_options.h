// Where a trace file lies and what it holds.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t TRIO_VERSION_TEXT = 0;

constexpr bool TRIO_VERSION_OK(int64_t version) { return version == TRIO_VERSION_TEXT; }

constexpr int64_t TRIO_FLAG_HIGH_VOLUME = 1;  // also the bytes that are sent and received

struct PbStore;

extern "C" {
// FromString returns -1 for an unknown name. ToString ends the process for an unknown number.
int64_t trioVersionFromString(PbString* pbs);
New<PbString> trioVersionToString(int64_t version);
void trio___VersionStartup();
void trio___VersionShutdown();

int64_t trioFlagsNormalize(int64_t flags);
int64_t trioFlagsFromString(PbString* pbs);
New<PbString> trioFlagsToString(int64_t flags);
void trio___FlagsStartup();
void trio___FlagsShutdown();

PB_TYPE(TrioFileOptions, trioFileOptions, trio, TRIO_FILE_OPTIONS);
New<TrioFileOptions> trioFileOptionsCreate();

// A name with a slash is used as it is; one without lies in the trace directory. Null, the default, stands for
// "trace-<process id>.txt".
New<PbString> trioFileOptionsFilename(TrioFileOptions* opt);
int trioFileOptionsHasFilename(TrioFileOptions* opt);
void trioFileOptionsSetFilename(Ref<TrioFileOptions>* opt, PbString* filename);
void trioFileOptionsDelFilename(Ref<TrioFileOptions>* opt);

// The format of the file. Setting any but TRIO_VERSION_TEXT ends the process.
int64_t trioFileOptionsVersion(TrioFileOptions* opt);
int trioFileOptionsVersionDefault(TrioFileOptions* opt);
void trioFileOptionsSetVersion(Ref<TrioFileOptions>* opt, int64_t version);
void trioFileOptionsSetVersionDefault(Ref<TrioFileOptions>* opt);

// TRIO_FLAG_* bits, by default none. Unknown bits are dropped.
int64_t trioFileOptionsFlags(TrioFileOptions* opt);
int trioFileOptionsFlagsDefault(TrioFileOptions* opt);
void trioFileOptionsSetFlags(Ref<TrioFileOptions>* opt, int64_t flags);
void trioFileOptionsSetFlagsDefault(Ref<TrioFileOptions>* opt);

New<PbStore> trioFileOptionsStore(TrioFileOptions* opt, int includeDefaults);

// Keeps the default for members that are missing or invalid.
New<TrioFileOptions> trioFileOptionsRestore(PbStore* store);
}
