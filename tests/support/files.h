// What tests of files need.
#pragma once
#include <gtest/gtest.h>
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
