/*
 * Runs the real host program as a child process and judges it by its messages, its exit code and
 * the configuration files it leaves. Each test gets its own data directory with a main and a
 * backup file. One test runs the host once over missing, damaged or cut files, the other stops it
 * while it runs.
 */
#include <signal.h>
#include "cs/cs.h"
#include "support/files.h"
#include "support/probe.h"
#include "support/values.h"

// The host program with a data directory of its own.
struct Host : testing::Test {
    // The host is expected beside the test program, so the working directory doesn't matter.
    std::filesystem::path bin = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    Directory directory{"host"};
    std::filesystem::path main = directory / "cs.qjconfig", backup = directory / "cs-backup.qjconfig";

    FILE* start(const std::string& arguments) const {
        // With exec the shell gives way to env, and env to the host, so the child's process number
        // is the host's own.
        return popen((std::string("exec env QJ_MAROVEX_ABORT_PATH=/dev/null/") +
                      " QJ_MAROVEX_DATA_PATH=" + directory.string() + "/ " + (bin / "host").string() + ' ' + arguments)
                         .c_str(),
                     "r");
    }

    std::string run(const std::string& arguments) const {  // its output, and its exit code
        FILE* output = start(arguments);
        std::string text;
        for (int ch; (ch = fgetc(output)) != EOF;) text += char(ch);
        return text + std::to_string(WEXITSTATUS(pclose(output)));
    }
};

TEST_F(Host, KeepsTheConfigurationAndSaysWhatIsWrong) {
    std::ofstream(main) << "modules { in { version \"3.0\" } }\n"
                           "objects { a { sort IN_STACK }\n b { sort lower }\n c { sort CS_STUB } }\n";
    std::ofstream(backup) << "damaged {";
    // The order of the redirections matters: errors go to the pipe, then plain output is thrown
    // away.
    EXPECT_EQ(run("--once cs 2>&1 >/dev/null"), backup.string() +
                                                    " can't be read\n"
                                                    "module in is not loaded: its settings are kept\n"
                                                    "object a can't be made: its settings are kept\n"
                                                    "object b has no valid entry: it is dropped\n0");
    std::string saved = contentOf(backup);
    EXPECT_TRUE(saved.find("3.0") != saved.npos && saved.find("IN_STACK") != saved.npos);
    // Cuts the file at the end of a line, just before its sorts. The 0 expected below is the exit
    // code of head, the last in the pipe.
    std::filesystem::resize_file(main, contentOf(main).find("\nsorts") + 1);
    EXPECT_EQ(run("--once cs 2>&1 >/dev/null | head -1"), main.string() + " can't be read\n0") << "but in part";
    std::ofstream(main) << "damaged {";
    std::ofstream(backup) << "damaged {";
    EXPECT_EQ(run("--once cs >/dev/null 2>&1"), "1");
    EXPECT_EQ(contentOf(main), "damaged {") << "somebody may still mend it";
}

TEST_F(Host, SavesWhatIsNewWhileItRuns) {
    // A directory of this name blocks the file that a save needs, until it is removed.
    auto obstacle = main.string() + ".new";
    std::filesystem::create_directory(obstacle);
    FILE* output = start("cs 2>&1 >/dev/null");
    char line[100];
    EXPECT_STREQ(fgets(line, sizeof line, output), "the configuration can't be saved\n");
    std::filesystem::remove(obstacle);
    EXPECT_TRUE(eventually([&] { return std::filesystem::exists(backup); }));
    // SIGKILL leaves no time to save on the way out, so what main holds was written while the host
    // ran.
    kill(pid_t(std::stoi(contentOf("/proc/self/task/" + std::to_string(getpid()) + "/children"))), SIGKILL);
    pclose(output);
    EXPECT_NE(contentOf(main).find("systemIdentifier"), std::string::npos);
}
