// A place in a file system, independent of how a platform writes it: flags for its beginning and end, a number of ".."
// steps, and a list of names, the components.
//
// Components are not checked when they are set, but when the path is turned into text. One such as ".." or "a/b" makes
// the path invalid, and file functions fail for it. So a name from outside can't lead out of its directory.
//
// A value: any thread may read it, and a function that takes Ref<PbPath>* first copies one that is shared. A null
// argument or an index out of range ends the process.
#pragma once
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"
#include "pb/io/pb_path_flags.h"

extern "C" {
PB_TYPE(PbPath, pbPath, pb, PB_PATH);
New<PbPath> pbPathCreate();  // relative and empty
New<PbPath> pbPathCreateFrom(PbPath* source);

int64_t pbPathFlags(PbPath* path);
void pbPathSetFlags(Ref<PbPath>* path, int64_t flags);  // PB_PATH_FLAG_* bits, which it normalizes
int64_t pbPathUp(PbPath* path);                         // how many ".." come first
void pbPathSetUp(Ref<PbPath>* path, int64_t up);        // a negative number ends the process
int64_t pbPathComponentsLength(PbPath* path);
New<PbVector> pbPathComponentsVector(PbPath* path);
void pbPathSetComponentsVector(Ref<PbPath>* path, PbVector* vec);  // anything but strings ends the process
New<PbString> pbPathComponentAt(PbPath* path, int64_t idx);
void pbPathSetComponentAt(Ref<PbPath>* path, int64_t idx, PbString* component);
void pbPathDelComponentAt(Ref<PbPath>* path, int64_t idx);
void pbPathPrependComponent(Ref<PbPath>* path, PbString* component);
void pbPathInsertComponent(Ref<PbPath>* path, int64_t idx, PbString* component);

// These append a component, and set (Directory) or clear (Filename) PB_PATH_FLAG_DIRECTORY.
void pbPathAppendComponentDirectory(Ref<PbPath>* path, PbString* dir);
void pbPathAppendComponentDirectoryCstr(Ref<PbPath>* path, const char* dir, int64_t length);
void pbPathAppendComponentDirectoryWcstr(Ref<PbPath>* path, const wchar_t* dir, int64_t length);
void pbPathAppendComponentFilename(Ref<PbPath>* path, PbString* fn);
void pbPathAppendComponentFilenameCstr(Ref<PbPath>* path, const char* fn, int64_t length);
void pbPathAppendComponentFilenameWcstr(Ref<PbPath>* path, const wchar_t* fn, int64_t length);

// The drive letter, 0 when there is none, and the server, null when there is none. Each counts only while its flag is
// set, which the setters leave alone. Setting a drive that is no ASCII letter ends the process.
uint32_t pbPathWindowsVolumeDesignator(PbPath* path);
int pbPathHasWindowsVolumeDesignator(PbPath* path);
void pbPathSetWindowsVolumeDesignator(Ref<PbPath>* path, uint32_t designator);
void pbPathDelWindowsVolumeDesignator(Ref<PbPath>* path);
int pbPathWindowsVolumeDesignatorOk(uint32_t designator);
New<PbString> pbPathWindowsUncServer(PbPath* path);
int pbPathHasWindowsUncServer(PbPath* path);
void pbPathSetWindowsUncServer(Ref<PbPath>* path, PbString* server);
void pbPathDelWindowsUncServer(Ref<PbPath>* path);

// CanAppend tells whether a path is plainly relative: it has no ".." and no flag but PB_PATH_FLAG_DIRECTORY. Append and
// Prepend join two paths, and end the process unless that holds for the one that comes second.
int pbPathCanAppend(PbPath* path);
void pbPathAppend(Ref<PbPath>* path, PbPath* append);
void pbPathPrepend(Ref<PbPath>* path, PbPath* prepend);

// Paths as text, in the syntax of Unix, of Windows, or of this platform, which is that of Unix. The functions that name
// no syntax try both: they encode the Unix way first, but decode the Windows way first, so that a backslash becomes a
// separator. Encode returns null for a path that is not valid in the syntax.
int pbPathIsValid(PbPath* path);
int pbPathUnixIsValid(PbPath* path);
int pbPathWindowsIsValid(PbPath* path);
int pbPathPlatformIsValid(PbPath* path);
New<PbString> pbPathTryEncode(PbPath* path);
New<PbString> pbPathUnixTryEncode(PbPath* path);
New<PbString> pbPathWindowsTryEncode(PbPath* path);
New<PbString> pbPathPlatformTryEncode(PbPath* path);

// Decoding resolves "." and ".." without looking at the file system. It returns null for a character that the syntax
// forbids, and for ".." above the root.
New<PbPath> pbPathTryDecode(PbString* pbs);
New<PbPath> pbPathTryDecodeCstr(const char* text, int64_t length);
New<PbPath> pbPathTryDecodeWcstr(const wchar_t* text, int64_t length);
New<PbPath> pbPathUnixTryDecode(PbString* pbs);
New<PbPath> pbPathWindowsTryDecode(PbString* pbs);
New<PbPath> pbPathPlatformTryDecode(PbString* pbs);

void pb___PathStartup();
void pb___PathShutdown();
}
