// What tests of files need.
#pragma once
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>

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

// Mounts a file over itself while this lives, as in a container that gets one file from outside: nothing else can be
// renamed to its name. The test needs a network of its own (support/network.h), whose mounts are its own, too.
struct MountedFile {
    const std::string name;

    explicit MountedFile(const std::filesystem::path& path) : name(path) {
        EXPECT_EQ(mount(name.c_str(), name.c_str(), nullptr, MS_BIND, nullptr), 0) << name;
    }

    MountedFile(const MountedFile&) = delete;

    ~MountedFile() { umount2(name.c_str(), MNT_DETACH); }
};
