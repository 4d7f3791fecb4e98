/*
 * Passes existence tests, creation, renaming and deletion straight to the platform layer, and
 * builds directory lists itself. A list starts with the platform's entries of one directory, which
 * go on a stack of relative paths. Each path popped is added to the result if wanted, and in a
 * recursive list a directory's own entries are then pushed in its place. Sorting, if asked for,
 * comes last.
 */
#include "pb/io/pb_path_directory.h"
#include <vector>
#include "pb/io/pb_io_platform.h"

int pbPathDirectoryExists(PbPath* path) { return pb___IoPlatformDirectoryExists(path); }

int pbPathDirectoryCreate(PbPath* path) { return pb___IoPlatformDirectoryCreate(path); }

int pbPathDirectoryRename(PbPath* path, PbPath* newPath) { return pb___IoPlatformDirectoryRename(path, newPath); }

int pbPathDirectoryDelete(PbPath* path) { return pb___IoPlatformDirectoryDelete(path); }

int pbPathDirectoryDeleteRecursively(PbPath* path) { return pb___IoPlatformDirectoryDeleteRecursively(path); }

static New<PbPath> join(PbPath* path, PbPath* append) {
    Ref<PbPath> joined = path;
    pbPathAppend(&joined, append);
    return joined;
}

New<PbVector> pbPathDirectoryList(PbPath* path, int64_t flags) {
    bool isRecursive = flags & PB_PATH_DIRECTORY_LIST_FLAG_RECURSIVE;
    bool isRelative = flags & PB_PATH_DIRECTORY_LIST_FLAG_RELATIVE;
    bool excludesDirectories = flags & PB_PATH_DIRECTORY_LIST_FLAG_EXCLUDE_DIRECTORIES;
    // Entries are asked for in relative form whatever the caller wants, since both forms of the
    // result are made from the relative path on the stack.
    int64_t platformFlags = PB_PATH_DIRECTORY_LIST_FLAG_RELATIVE | (flags & PB_PATH_DIRECTORY_LIST_FLAG_EXCLUDE_FILES);
    // A recursive list must see the directories to descend into them, so their exclusion waits
    // until the result is filled.
    if (!isRecursive) platformFlags |= flags & PB_PATH_DIRECTORY_LIST_FLAG_EXCLUDE_DIRECTORIES;

    std::vector<Ref<PbPath>> pending;  // a stack of paths that are relative to the listed directory
    auto push = [&pending](PbPath* parent, PbVector* entries) {
        // Pushed last to first, so that they pop in the platform's order: with a/ and b, the
        // result is a/, a/x, b.
        for (int64_t i = pbVectorLength(entries); i-- > 0;) {
            Ref<PbPath> entry = pbPathFrom(Ref(pbVectorObjAt(entries, i)));
            pending.push_back(parent ? Ref(join(parent, entry)) : entry);
        }
    };
    Ref<PbVector> entries = pb___IoPlatformDirectoryList(path, platformFlags);
    if (!entries) return nullptr;
    push(nullptr, entries);

    Ref<PbVector> result = pbVectorCreate();
    while (!pending.empty()) {
        Ref<PbPath> entry = std::move(pending.back());
        Ref<PbPath> fullPath = join(path, entry);
        pending.pop_back();
        bool isDirectory = pbPathFlags(entry) & PB_PATH_FLAG_DIRECTORY;
        if (!isDirectory || !excludesDirectories) pbVectorAppendObj(&result, pbPathObj(isRelative ? entry : fullPath));
        if (!isDirectory || !isRecursive) continue;
        if (Ref<PbVector> children = pb___IoPlatformDirectoryList(fullPath, platformFlags)) push(entry, children);
    }
    if (flags & PB_PATH_DIRECTORY_LIST_FLAG_SORT) pbVectorQsort(&result);
    return result;
}
