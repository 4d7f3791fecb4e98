// How a path begins and ends, and how a directory is listed.
#pragma once
#include "pb/base/text/pb_string.h"

constexpr int64_t PB_PATH_FLAG_DIRECTORY = 1, PB_PATH_FLAG_CWD = 2, PB_PATH_FLAG_FSROOT = 4,
                  PB_PATH_FLAG_WINDOWS_VOLUME = 8, PB_PATH_FLAG_WINDOWS_UNC = 16;
constexpr int64_t PB_PATH_DIRECTORY_LIST_FLAG_RECURSIVE = 1, PB_PATH_DIRECTORY_LIST_FLAG_RELATIVE = 2,
                  PB_PATH_DIRECTORY_LIST_FLAG_EXCLUDE_FILES = 4, PB_PATH_DIRECTORY_LIST_FLAG_EXCLUDE_DIRECTORIES = 8,
                  PB_PATH_DIRECTORY_LIST_FLAG_SORT = 16;

extern "C" {
int64_t pbPathFlagsNormalize(int64_t flags);
int64_t pbPathFlagsFromString(PbString* pbs);
New<PbString> pbPathFlagsToString(int64_t flags);
void pb___PathFlagsStartup();
void pb___PathFlagsShutdown();

int64_t pbPathDirectoryListFlagsNormalize(int64_t flags);
int64_t pbPathDirectoryListFlagsFromString(PbString* pbs);
New<PbString> pbPathDirectoryListFlagsToString(int64_t flags);
void pb___PathDirectoryListFlagsStartup();
void pb___PathDirectoryListFlagsShutdown();
}
