// Two sets of flags: how a path begins and ends, and how pbPathDirectoryList lists a directory. Their texts are the
// names joined by "|"; both directions normalize the flags, and unknown names are ignored. Any thread may call.
#pragma once
#include "pb/base/text/pb_string.h"

constexpr int64_t PB_PATH_FLAG_DIRECTORY = 1;       // ends with a separator
constexpr int64_t PB_PATH_FLAG_CWD = 2;             // begins with "./"
constexpr int64_t PB_PATH_FLAG_FSROOT = 4;          // begins with "/"
constexpr int64_t PB_PATH_FLAG_WINDOWS_VOLUME = 8;  // begins with a drive, such as "C:"
constexpr int64_t PB_PATH_FLAG_WINDOWS_UNC = 16;    // begins with a server, such as "\\server"

constexpr int64_t PB_PATH_DIRECTORY_LIST_FLAG_RECURSIVE = 1;  // also what lies in subdirectories
constexpr int64_t PB_PATH_DIRECTORY_LIST_FLAG_RELATIVE = 2;   // without the directory's own path in front
constexpr int64_t PB_PATH_DIRECTORY_LIST_FLAG_EXCLUDE_FILES = 4;
constexpr int64_t PB_PATH_DIRECTORY_LIST_FLAG_EXCLUDE_DIRECTORIES = 8;  // a recursive list still looks into them
constexpr int64_t PB_PATH_DIRECTORY_LIST_FLAG_SORT = 16;

extern "C" {
// Clears unknown bits and contradictions: WINDOWS_UNC clears all others but DIRECTORY, and FSROOT clears CWD.
int64_t pbPathFlagsNormalize(int64_t flags);
int64_t pbPathFlagsFromString(PbString* pbs);
New<PbString> pbPathFlagsToString(int64_t flags);
void pb___PathFlagsStartup();
void pb___PathFlagsShutdown();

int64_t pbPathDirectoryListFlagsNormalize(int64_t flags);  // clears unknown bits
int64_t pbPathDirectoryListFlagsFromString(PbString* pbs);
New<PbString> pbPathDirectoryListFlagsToString(int64_t flags);
void pb___PathDirectoryListFlagsStartup();
void pb___PathDirectoryListFlagsShutdown();
}
