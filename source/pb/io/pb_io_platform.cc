#include "pb/io/pb_io_platform.h"
#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <memory>
#include <optional>
#include <sstream>
#include <thread>
#include "pb/base/time/pb_time.h"
#include "pb/base/value/pb_boxed.h"
#include "pb/sys/pb_int.h"

// An invalid path gets the empty name, for which every system call fails.
static std::string nameOf(PbPath* path) {
    Ref<PbString> text = pbPathUnixTryEncode(path);
    return text ? pb::text(text) : "";
}

// EINVAL is no failure: a pipe or a device has nothing to bring to the disk.
static bool sync(int fd) { return fsync(fd) == 0 || errno == EINVAL; }

// The closure of a byte source or sink is a boxed FILE, which is closed when the closure is freed.
static FILE* fileOf(PbObj* closure) {
    return static_cast<FILE*>(pb___BoxedPointerValue(pb___BoxedPointerFrom(closure)));
}

static New<PbBoxedPointer> open(PbPath* path, const char* mode) {
    FILE* file = fopen(nameOf(path).c_str(), mode);
    if (!file) return nullptr;
    return pb___BoxedPointerCreate(file, [](void* pointer) { fclose(static_cast<FILE*>(pointer)); });
}

static int read(PbObj* closure, uint8_t* bytes, int64_t maxByteCount, int64_t* bytesRead) {
    *bytesRead = int64_t(fread(bytes, 1, size_t(maxByteCount), fileOf(closure)));
    return !ferror(fileOf(closure));
}

static int write(PbObj* closure, const uint8_t* bytes, int64_t byteCount) {
    return fwrite(bytes, size_t(byteCount), 1, fileOf(closure)) == 1;
}

static int flush(PbObj* closure) { return fflush(fileOf(closure)) == 0 && sync(fileno(fileOf(closure))); }

New<PbByteSource> pb___IoPlatformFileOpenByteSource(PbPath* path) {
    Ref<PbBoxedPointer> file = open(path, "rbe");
    return file ? pb___ByteSourceCreate(read, nullptr, pb___BoxedPointerObj(file)) : nullptr;
}

New<PbByteSink> pb___IoPlatformFileOpenByteSink(PbPath* path) {
    Ref<PbBoxedPointer> file = open(path, "wbe");
    if (!file) return nullptr;

    // Without a buffer, a full disk makes the write itself fail, and not the close, whose result nobody sees.
    setvbuf(fileOf(pb___BoxedPointerObj(file)), nullptr, _IONBF, 0);
    return pb___ByteSinkCreate(write, flush, pb___BoxedPointerObj(file));
}

int pb___IoPlatformFileExists(PbPath* path) {
    std::error_code error;
    return std::filesystem::exists(nameOf(path), error);
}

int pb___IoPlatformFileRename(PbPath* path, PbPath* newPath) {
    return rename(nameOf(path).c_str(), nameOf(newPath).c_str()) == 0;
}

int pb___IoPlatformFileDelete(PbPath* path) { return unlink(nameOf(path).c_str()) == 0; }

struct Descriptor {
    int fd;

    ~Descriptor() {
        if (fd >= 0) close(fd);
    }

    operator int() const { return fd; }
};

// Another program or thread may hold the lock for this long before somebody who waits for it gives up.
constexpr int lockTries = 3000;
constexpr auto timeBetweenTries = std::chrono::milliseconds(1);

// Where the system knows no locks, everybody gets one.
static bool tryLock(int fd) { return flock(fd, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK; }

// Makes and locks a file that its holder removes in the end. A lock on a removed file keeps nobody out, so whoever gets
// one tries again. Returns a descriptor, or -1 with errno set.
static int openLocked(const std::string& name) {
    for (int i = 0; i < lockTries; ++i) {
        int fd = open(name.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600);
        if (fd < 0) return -1;
        struct stat status;
        if (tryLock(fd) && fstat(fd, &status) == 0 && status.st_nlink > 0) return fd;
        close(fd);
        std::this_thread::sleep_for(timeBetweenTries);
    }
    errno = EWOULDBLOCK;
    return -1;
}

// Makes the buffer the whole content of the file. The rest of an old content goes last, so that the file never gives up
// room that it may need again. This and the functions below return 0 or an errno value.
static int writeAll(int fd, PbBuffer* buf) {
    lseek(fd, 0, SEEK_SET);
    const uint8_t* bytes = pbBufferBacking(buf);
    for (int64_t left = pbBufferLength(buf); left > 0;) {
        ssize_t count = write(fd, bytes, size_t(left));
        if (count < 0 && errno != EINTR) return errno;
        if (count < 0) continue;
        bytes += count;
        left -= count;
    }
    if (ftruncate(fd, pbBufferLength(buf)) != 0 && errno != EINVAL) return errno;  // EINVAL: a device has no length
    return sync(fd) ? 0 : errno;
}

// Empty when there is no file, or none that can be read.
static std::string contentOf(const std::string& name) {
    std::ostringstream content;
    content << std::ifstream(name, std::ios::binary).rdbuf();
    return content.str();
}

// What a file must still hold when it is replaced: a content, or, for null, no file at all. Without a value, anything.
using Expected = std::optional<PbBuffer*>;

static bool isStill(const std::string& name, Expected expected) {
    if (!expected) return true;
    struct stat status;
    if (!*expected) return stat(name.c_str(), &status) != 0 && errno == ENOENT;
    return contentOf(name) == pb::bytes(*expected);
}

// Gives the target's name to the fresh file. Somebody may change the target at the last moment, so the two exchange
// their names, and do so once more when it was not the expected content that gave way. That misses only who has opened
// the old file and not written yet. Where the file system knows no exchange, the last moment stays open.
static int takeName(const std::string& fresh, const std::string& target, Expected expected) {
    auto renameAs = [&](unsigned flag) {
        return renameat2(AT_FDCWD, fresh.c_str(), AT_FDCWD, target.c_str(), flag) == 0 ? 0 : errno;
    };
    if (!expected) return renameAs(0);
    if (!isStill(target, expected)) return ECANCELED;
    int error = renameAs(*expected ? RENAME_EXCHANGE : RENAME_NOREPLACE);
    if (error == EEXIST || error == ENOENT) return ECANCELED;
    if (error) return renameAs(0);
    if (!*expected || isStill(fresh, expected)) return 0;
    renameAs(RENAME_EXCHANGE);
    return ECANCELED;
}

// Writes a new file beside the target and renames it when it is on the disk. A new file that exists was left by a
// crash.
static int renameNew(const std::filesystem::path& target, const struct stat* old, PbBuffer* buf, int64_t mode,
                     Expected expected) {
    std::string fresh = target.string() + ".unfinished";
    unlink(fresh.c_str());
    Descriptor file = {open(fresh.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode == -1 ? 0666 : 0600)};
    if (file < 0) return errno;

    // Only root may give a file away. Whoever can't even keep it in its group gives no rights to another one.
    if (old && fchown(file, old->st_uid, old->st_gid) != 0 && fchown(file, uid_t(-1), old->st_gid) != 0)
        mode &= ~S_IRWXG;
    int error = 0;
    if (mode != -1 && fchmod(file, mode_t(mode)) != 0) error = errno;
    if (!error) error = writeAll(file, buf);
    if (!error) error = takeName(fresh, target, expected);
    unlink(fresh.c_str());  // which has the old content after an exchange
    if (error) return error;
    Descriptor directory = {open((target.parent_path() / ".").c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)};
    return directory < 0 || sync(directory) ? 0 : errno;
}

static int replaceAsWhole(const std::string& name, PbBuffer* buf, int64_t mode, Expected expected) {
    std::error_code missing;
    std::filesystem::path target = std::filesystem::canonical(name, missing);  // so that a link is kept
    if (missing) target = name;
    struct stat old;
    bool isOld = lstat(target.c_str(), &old) == 0;
    if (isOld && !S_ISREG(old.st_mode)) return EPERM;
    if (isOld && faccessat(AT_FDCWD, target.c_str(), W_OK, AT_EACCESS) != 0) return errno;
    if (isOld && mode == -1) mode = old.st_mode & ALLPERMS;

    // The lock has a file of its own, because everybody who can read a file or a directory can lock that, too.
    std::string lockName = target.string() + ".unfinished-lock";
    Descriptor lock = {openLocked(lockName)};
    if (lock < 0) return errno;
    int error = renameNew(target, isOld ? &old : nullptr, buf, mode, expected);
    unlink(lockName.c_str());
    return error;
}

static bool holds(int fd, std::string_view bytes) {
    std::string present(bytes.size() + 1, '\0');
    return pread(fd, present.data(), present.size(), 0) == ssize_t(bytes.size()) && present.starts_with(bytes);
}

// Puts the old content back when the new one can't be written. Between the two the file has only line feeds: after a
// crash they pass for an empty file, where a mixture of both might pass for a whole one. The disk needs milliseconds
// for them, in which somebody may edit the file.
static int overwrite(int fd, const std::string& name, PbBuffer* buf, Expected expected) {
    int64_t length = pbBufferLength(buf);
    if (fallocate(fd, FALLOC_FL_KEEP_SIZE, 0, length) != 0 && (errno == ENOSPC || errno == EDQUOT)) return errno;
    Ref<PbBuffer> old = pb::buffer(contentOf(name));
    if (expected && pb::bytes(old) != (*expected ? pb::bytes(*expected) : "")) return ECANCELED;
    std::string blank(size_t(std::max(length, pbBufferLength(old))), '\n');
    int error = writeAll(fd, Ref(pb::buffer(blank)));
    if (!error && expected && !holds(fd, blank)) return ECANCELED;
    if (!error) error = writeAll(fd, buf);
    if (error) writeAll(fd, old);
    return error;
}

static int replaceInPlace(PbPath* path, PbBuffer* buf, int64_t mode, Expected expected) {
    int access = expected ? O_RDWR : O_WRONLY;  // some files may only be written
    Descriptor file = {open(nameOf(path).c_str(), access | O_CREAT | O_CLOEXEC, mode == -1 ? 0666 : mode_t(mode))};
    struct stat status;
    if (file < 0 || fstat(file, &status) != 0) return errno;
    if (!S_ISREG(status.st_mode)) return mode == -1 ? writeAll(file, buf) : EPERM;

    // Another user's file keeps its mode. That will do unless everybody could read what is written.
    if (mode != -1 && fchmod(file, mode_t(mode)) != 0 && status.st_mode & ~mode & S_IRWXO) return errno;

    // Everybody who can read the file can lock it. So this lock only delays.
    for (int i = 0; i < lockTries && !tryLock(file); ++i) std::this_thread::sleep_for(timeBetweenTries);
    return overwrite(file, nameOf(path), buf, expected);
}

static int replace(PbPath* path, PbBuffer* buf, int64_t mode, Expected expected) {
    std::string name = nameOf(path);
    if (name.empty()) return false;
    int error = isStill(name, expected) ? replaceAsWhole(name, buf, mode, expected) : ECANCELED;
    for (int refusal : {EACCES, EPERM, EBUSY, EROFS, ENAMETOOLONG, EINVAL})
        if (error == refusal) {
            error = replaceInPlace(path, buf, mode, expected);
            break;
        }
    errno = error;
    return !error;
}

int pb___IoPlatformFileReplace(PbPath* path, PbBuffer* buf, int64_t mode) { return replace(path, buf, mode, {}); }

int pb___IoPlatformFileReplaceUnchanged(PbPath* path, PbBuffer* optionalOld, PbBuffer* buf, int64_t mode) {
    return replace(path, buf, mode, optionalOld);
}

int pb___IoPlatformDirectoryExists(PbPath* path) {
    std::error_code error;
    return std::filesystem::is_directory(nameOf(path), error);
}

int pb___IoPlatformDirectoryCreate(PbPath* path) { return mkdir(nameOf(path).c_str(), 0711) == 0; }

int pb___IoPlatformDirectoryRename(PbPath* path, PbPath* newPath) { return pb___IoPlatformFileRename(path, newPath); }

int pb___IoPlatformDirectoryDelete(PbPath* path) { return rmdir(nameOf(path).c_str()) == 0; }

int pb___IoPlatformDirectoryDeleteRecursively(PbPath* path) {
    std::filesystem::path name = nameOf(path);
    if (!name.has_filename()) name = name.parent_path();  // with a trailing slash, a link would be followed
    std::error_code error;
    return is_directory(symlink_status(name, error)) && remove_all(name, error) > 0 && !error;
}

static bool isDirectory(DIR* directory, const dirent* entry) {
    if (entry->d_type != DT_UNKNOWN) return entry->d_type == DT_DIR;
    struct stat status;
    return fstatat(dirfd(directory), entry->d_name, &status, AT_SYMLINK_NOFOLLOW) == 0 && S_ISDIR(status.st_mode);
}

New<PbVector> pb___IoPlatformDirectoryList(PbPath* path, int64_t flags) {
    PB_CHECK( flags & PB_PATH_DIRECTORY_LIST_FLAG_RELATIVE );
    PB_CHECK( !(flags & PB_PATH_DIRECTORY_LIST_FLAG_RECURSIVE) );
    PB_CHECK( !(flags & PB_PATH_DIRECTORY_LIST_FLAG_SORT) );
    std::unique_ptr<DIR, int (*)(DIR*)> directory(opendir(nameOf(path).c_str()), closedir);
    if (!directory) return nullptr;
    Ref<PbVector> entries = pbVectorCreate();
    while (const dirent* entry = readdir(directory.get())) {
        std::string_view name = entry->d_name;
        if (name == "." || name == "..") continue;
        Ref<PbPath> found = pbPathCreate();
        if (isDirectory(directory.get(), entry)) {
            if (flags & PB_PATH_DIRECTORY_LIST_FLAG_EXCLUDE_DIRECTORIES) continue;
            pbPathAppendComponentDirectoryCstr(&found, entry->d_name, -1);
        } else {
            if (flags & PB_PATH_DIRECTORY_LIST_FLAG_EXCLUDE_FILES) continue;
            pbPathAppendComponentFilenameCstr(&found, entry->d_name, -1);
        }
        pbVectorAppendObj(&entries, pbPathObj(found));
    }
    return entries;
}

New<PbStat> pb___IoPlatformStat(PbPath* path) {
    struct stat status;
    if (stat(nameOf(path).c_str(), &status) != 0) return nullptr;
    Ref<PbStat> result = pbStatCreate();
    if (S_ISREG(status.st_mode)) pbStatSetSize(&result, status.st_size);
    if (Ref<PbTime> time = pbTimeTryCreateFromTimeT(status.st_mtime)) pbStatSetModificationTime(&result, time);
    return result;
}

New<PbStatFilesystem> pb___IoPlatformStatFilesystem(PbPath* path) {
    struct statvfs status;
    if (statvfs(nameOf(path).c_str(), &status) != 0) return nullptr;
    auto fragment = int64_t(status.f_frsize);
    auto blocks = int64_t(status.f_blocks);
    auto free = int64_t(status.f_bfree);
    if (fragment < 0 || blocks < 0 || free < 0) return nullptr;
    if (!PB_INT_MUL_OK(fragment, blocks) || !PB_INT_MUL_OK(fragment, free)) return nullptr;
    return pbStatFilesystemCreate(fragment * blocks, fragment * free);
}
