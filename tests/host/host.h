// The built host program, with a data directory of its own.
#pragma once
#include <signal.h>
#include <memory>
#include "support/files.h"
#include "support/network.h"
#include "support/socket.h"

inline int countOf(const std::string& text, const std::string& part) {
    int count = 0;
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++count;
    return count;
}

inline std::string replaced(std::string text, const std::string& part, const std::string& replacement) {
    size_t at = text.find(part);
    EXPECT_NE(at, text.npos) << part << " in " << text;
    return at == text.npos ? text : text.replace(at, part.size(), replacement);
}

// What stands between two texts, with the first.
inline std::string partOf(const std::string& text, const std::string& begin, const std::string& end) {
    size_t at = text.find(begin);
    EXPECT_NE(at, text.npos) << begin << " in " << text;
    return text.substr(at, text.find(end, at) - at);
}

// The answer is to come back to the port that the request is sent from.
inline std::string optionsRequest(const std::string& transport) {
    return "OPTIONS sip:service@127.0.0.1 SIP/2.0\r\n"
           "Via: SIP/2.0/" +
           transport +
           " 127.0.0.1:9;branch=z9hG4bK1;rport\r\n"
           "From: <sip:a@example.test>;tag=1\r\n"
           "To: <sip:service@example.test>\r\n"
           "Call-ID: 4711\r\n"
           "CSeq: 1 OPTIONS\r\n"
           "Content-Length: 0\r\n\r\n";
}

struct Host : testing::Test {
    struct Result {
        int exitCode;
        std::string output;
        std::string errors;
    };

    Directory directory{"host"};
    std::filesystem::path main = directory / "cs.qjconfig";
    std::filesystem::path backup = directory / "cs-backup.qjconfig";
    std::filesystem::path keptEdit = directory / "cs-backup.qjconfig.edited";  // what was refused of the backup
    std::unique_ptr<Program> running;

    void SetUp() override { NEEDS_OWN_NETWORK(); }

    static std::string programPath() {
        return shellWord(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "host");
    }

    // Standard error goes to a file of that name.
    std::string command(const std::string& arguments, const std::string& errorFile) const {
        return "exec env QJ_MAROVEX_DATA_PATH=" + shellWord(directory / "") + ' ' + programPath() + ' ' + arguments +
               " 2>" + shellWord(directory / errorFile);
    }

    Result run(const std::string& arguments) const {
        Program program(command(arguments, "errors-of-run"));
        int exitCode = program.waitForEnd();
        return {exitCode, program.output(), contentOf(directory / "errors-of-run")};
    }

    bool waitForScreens(int count) const {
        return eventually([&] { return countOf(running->output(), "Ctrl-C ends") == count; });
    }

    void start(const std::string& arguments = "") {
        running = std::make_unique<Program>(command(arguments, "errors"));
        ASSERT_TRUE(waitForScreens(1)) << running->output() << errors();
    }

    std::string errors() const { return contentOf(directory / "errors"); }

    // Returns the new screen.
    std::string applyAnew() {
        std::string before = running->output();
        running->signal(SIGUSR1);
        EXPECT_TRUE(waitForScreens(countOf(before, "Ctrl-C ends") + 1)) << errors();
        return running->output().substr(before.size());
    }

    int stop(std::chrono::milliseconds limit = patience) {
        running->signal(SIGTERM);
        return running->waitForEnd(limit);
    }

    static std::string askOverUdp(const std::string& request, int port = 5060,
                                  std::chrono::milliseconds limit = patience) {
        Socket client = Socket::udp();
        client.sendTo(request, port);
        return client.receiveFrom(limit).bytes;
    }
};
