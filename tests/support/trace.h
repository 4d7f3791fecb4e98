// What a module has traced, for tests of modules that use module tr.
#pragma once
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <unistd.h>
#include <string>
#include "support/waiting.h"
#include "tr/tr_system.h"

// Collects what is traced while it lives, in place of the test program's trace. It begins with the state of all
// streams.
class TraceRecord {
    int file = memfd_create("trace", MFD_CLOEXEC);

public:
    explicit TraceRecord(bool withPayloads = false) { tr___SystemOpen(file, withPayloads); }

    TraceRecord(const TraceRecord&) = delete;

    ~TraceRecord() {
        tr___SystemClose(file);
        close(file);
    }

    std::string text() const {
        std::string content(size_t(lseek(file, 0, SEEK_END)), '\0');
        EXPECT_EQ(pread(file, content.data(), content.size(), 0), std::ssize(content));
        return content;
    }

    bool has(std::string_view part) const { return text().find(part) != std::string::npos; }

    int countOf(std::string_view part) const {
        std::string content = text();
        int count = 0;
        for (size_t at = 0; (at = content.find(part, at)) != std::string::npos; ++at) ++count;
        return count;
    }

    bool waitFor(std::string_view part) const {
        return eventually([&] { return has(part); });
    }
};
