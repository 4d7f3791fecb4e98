// What tests of files need.
#pragma once
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/fsuid.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include <thread>

// A new directory, which goes with all that is in it. Others may run the same test at the same time. Death tests run it
// again in a child, which shares the directory.
struct Directory : std::filesystem::path {
    explicit Directory(const std::string& name) : path(testing::TempDir() + name + '-' + owner()) {
        std::filesystem::create_directory(*this);
    }

    Directory(const Directory&) = delete;

    ~Directory() { std::filesystem::remove_all(*this); }

private:
    static std::string owner() {
        setenv("TEST_PROCESS", std::to_string(getpid()).c_str(), false);  // the child inherits it
        return getenv("TEST_PROCESS");
    }
};

// Of this program. It ends with a slash.
inline std::string dataPath() { return getenv("QJ_MAROVEX_DATA_PATH"); }

inline std::string contentOf(const std::filesystem::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

inline void writeFile(const std::filesystem::path& path, std::string_view content) { std::ofstream(path) << content; }

// The path as one word of a shell command, whatever blanks it has.
inline std::string shellWord(const std::filesystem::path& path) { return "'" + path.string() + "'"; }

// While this lives, this process can make no file longer than 100 bytes, as on a full disk.
struct FullDisk {
    rlimit limit;
    sighandler_t handler = signal(SIGXFSZ, SIG_IGN);

    FullDisk() {
        getrlimit(RLIMIT_FSIZE, &limit);
        rlimit small = {100, limit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }

    FullDisk(const FullDisk&) = delete;

    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &limit);
        signal(SIGXFSZ, handler);
    }
};

// Mounts a file over itself or another one while this lives, as in a container that gets one file from outside: nothing
// else can be renamed to its name. The test needs a network of its own (support/network.h), whose mounts are its own,
// too.
struct MountedFile {
    const std::string name;

    explicit MountedFile(const std::filesystem::path& path) : MountedFile(path, path) {}

    MountedFile(const std::filesystem::path& source, const std::filesystem::path& path) : name(path) {
        EXPECT_EQ(mount(source.c_str(), name.c_str(), nullptr, MS_BIND, nullptr), 0) << name;
    }

    MountedFile(const MountedFile&) = delete;

    ~MountedFile() { umount2(name.c_str(), MNT_DETACH); }
};

// A disk of 64 KiB. While this lives, a log grows there, and takes whatever room there is. The test needs a network of
// its own.
class CrowdedDisk {
    Directory directory{"disk"};
    std::jthread log;

public:
    const std::filesystem::path file = directory / "file";

    explicit CrowdedDisk(std::string_view content) {
        EXPECT_EQ(mount("tmpfs", directory.c_str(), "tmpfs", 0, "size=64k"), 0);
        writeFile(file, content);
        log = std::jthread([name = directory / "log"](std::stop_token stop) {
            int log = open(name.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
            while (!stop.stop_requested()) (void)!write(log, "line\n", 5);
            close(log);
        });
    }

    ~CrowdedDisk() {
        log = {};
        umount2(directory.c_str(), MNT_DETACH);
    }
};

// The rights of this thread, as files see them, are those of a service while this lives.
struct AsService {
    static constexpr int id = 1234;

    AsService() {
        setfsgid(id);
        setfsuid(id);
    }

    ~AsService() {
        setfsuid(0);
        setfsgid(0);
    }

    static bool isPossible() {
        AsService service;
        return setfsuid(uid_t(-1)) == id;
    }
};
