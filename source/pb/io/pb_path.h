// A place in the file system, apart from how a platform writes it. The names are checked when it becomes text, so that
// one component never leads anywhere else.
#pragma once
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"
#include "pb/io/pb_path_flags.h"

extern "C" {
PB_TYPE(PbPath, pbPath, pb, PB_PATH);
New<PbPath> pbPathCreate();
New<PbPath> pbPathCreateFrom(PbPath* source);

int64_t pbPathFlags(PbPath* path);
void pbPathSetFlags(PbPath** path, int64_t flags);
int64_t pbPathUp(PbPath* path);  // how many ".." come first
void pbPathSetUp(PbPath** path, int64_t up);
int64_t pbPathComponentsLength(PbPath* path);
New<PbVector> pbPathComponentsVector(PbPath* path);
void pbPathSetComponentsVector(PbPath** path, PbVector* vec);
New<PbString> pbPathComponentAt(PbPath* path, int64_t idx);
void pbPathSetComponentAt(PbPath** path, int64_t idx, PbString* component);
void pbPathDelComponentAt(PbPath** path, int64_t idx);
void pbPathPrependComponent(PbPath** path, PbString* component);
void pbPathInsertComponent(PbPath** path, int64_t idx, PbString* component);
void pbPathAppendComponentDirectory(PbPath** path, PbString* dir);
void pbPathAppendComponentDirectoryCstr(PbPath** path, const char* dir, int64_t length);
void pbPathAppendComponentDirectoryWcstr(PbPath** path, const wchar_t* dir, int64_t length);
void pbPathAppendComponentFilename(PbPath** path, PbString* fn);
void pbPathAppendComponentFilenameCstr(PbPath** path, const char* fn, int64_t length);
void pbPathAppendComponentFilenameWcstr(PbPath** path, const wchar_t* fn, int64_t length);

uint32_t pbPathWindowsVolumeDesignator(PbPath* path);  // 0 when there is none
int pbPathHasWindowsVolumeDesignator(PbPath* path);
void pbPathSetWindowsVolumeDesignator(PbPath** path, uint32_t designator);
void pbPathDelWindowsVolumeDesignator(PbPath** path);
int pbPathWindowsVolumeDesignatorOk(uint32_t designator);
New<PbString> pbPathWindowsUncServer(PbPath* path);
int pbPathHasWindowsUncServer(PbPath* path);
void pbPathSetWindowsUncServer(PbPath** path, PbString* server);
void pbPathDelWindowsUncServer(PbPath** path);

int pbPathCanAppend(PbPath* path);  // whether it begins nowhere in particular
void pbPathAppend(PbPath** path, PbPath* append);
void pbPathPrepend(PbPath** path, PbPath* prepend);

// Platform is the syntax of this one. Without any of the three words, text is read the Windows way first and written
// the Unix way first. Null stands for no valid path or text.
int pbPathIsValid(PbPath* path);
int pbPathUnixIsValid(PbPath* path);
int pbPathWindowsIsValid(PbPath* path);
int pbPathPlatformIsValid(PbPath* path);
New<PbString> pbPathTryEncode(PbPath* path);
New<PbString> pbPathUnixTryEncode(PbPath* path);
New<PbString> pbPathWindowsTryEncode(PbPath* path);
New<PbString> pbPathPlatformTryEncode(PbPath* path);
New<PbPath> pbPathTryDecode(PbString* pbs);
New<PbPath> pbPathTryDecodeCstr(const char* text, int64_t length);
New<PbPath> pbPathTryDecodeWcstr(const wchar_t* text, int64_t length);
New<PbPath> pbPathUnixTryDecode(PbString* pbs);
New<PbPath> pbPathWindowsTryDecode(PbString* pbs);
New<PbPath> pbPathPlatformTryDecode(PbString* pbs);

void pb___PathStartup();
void pb___PathShutdown();
}
