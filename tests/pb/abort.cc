/*
 * Lets child processes die by pb___Abort(), by a signal or by a damaged heap, and checks the
 * report they leave. The first tests match it on standard error. Those on AbortFile call prepare()
 * in the child, which restarts the runtime with a report directory set, and after the death the
 * parent collects the files with takeReport(). As that also empties the directory, each count
 * concerns one death only.
 */
#include <dlfcn.h>
#include <fcntl.h>
#include <malloc.h>
#include <sched.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <functional>
#include <thread>
#include "pb/pb.h"
#include "support/files.h"
#include "support/network.h"

TEST(Abort, ReportsAFailedCondition) {
    // The pattern may match anywhere in the output. The frame is 70 wide: an asterisk and a space,
    // 28 characters of title, 39 spaces and an asterisk. The last line asks for a first entry
    // below STACK, not just for the heading.
    EXPECT_EXIT(pb___Abort(nullptr, "source/x.cc", 7, "a && b"), testing::KilledBySignal(SIGABRT),
                "\n\n\n  \\*{70}\n"
                "  \\* ABNORMAL PROGRAM TERMINATION {39}\\*\n"
                "  \\*{70}\n\n"
                "  PRODUCT\n"
                "    Name      : marovex\n"
                "    Friendly  : quenlo frontend\n"
                "    Version   : 4.14.13\n"
                "    OS        : RHEL 10\n"
                "    Hardware  : x86 \\(64 bit\\)\n"
                "    Variant   : Release\n"
                "    Build Time: UTC [^\n]*\n\n"
                "  APPLICATION\n"
                "    Identifier: test\n"
                "    Friendly  : \n"
                "    Version   : \n\n"
                "  ABORT\n"
                "    File      : source/x.cc\n"
                "    Line      : 7\n"
                "    Expression: a && b\n\n"
                "  STACK\n    [^ ]");
}

TEST(Abort, ReportsSignals) {
    // Volatile, so that the compiler cannot foresee the bad address and replace the write by
    // something else. 16 is the 0x10 of the report.
    static volatile intptr_t nowhere = 16;
    EXPECT_EXIT(*reinterpret_cast<volatile int*>(nowhere) = 1, testing::KilledBySignal(SIGABRT),
                "  SIGNAL\n"
                "    Signal    : 11 \\(SIGSEGV, invalid memory reference\\)\n"
                "    Code      : 1 \\(SEGV_MAPERR, address not mapped to object\\)\n"
                "    Sender    : kernel\n"
                "    Address   : 0x10\n");
    EXPECT_EXIT(kill(getpid(), SIGABRT), testing::KilledBySignal(SIGABRT),
                "Signal    : 6 \\(SIGABRT, abort signal\\)\n"
                "    Code      : 0 \\(SI_USER, kill, sigsend, raise\\)\n"
                "    Sender    : user\n\n  STACK");
}

// The allocator finds the damage while it holds its own lock.
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
TEST(Abort, EndsAlsoWithADamagedHeap) {
    // 2100 bytes written into a block of 2000 run over the bookkeeping of the block behind it. If
    // free() does not notice, the later requests, from 3000 to 4584 bytes, give the allocator
    // further chances. The report has to get as far as STACK.
    EXPECT_EXIT(
        {
            std::thread([] { free(malloc(100)); }).join();
            auto* block = static_cast<volatile char*>(malloc(2000));
            (void)!malloc(2000);
            for (int i = 0; i < 2100; ++i) block[i] = 0x55;
            free(const_cast<char*>(block));
            for (int i = 0; i < 100; ++i) (void)!malloc(3000 + i * 16);
        },
        testing::KilledBySignal(SIGABRT), "Signal    : 6 (.|\n)*STACK");
}
#endif

// What a program that has died leaves behind.
struct AbortFile : testing::Test {
    Directory directory{"abort"};

    // For the program that is to die.
    void prepare() const {
        // Ends a child that hangs, unless it blocks the signal; the test then sees SIGALRM instead
        // of SIGABRT and fails rather than waiting for good.
        alarm(20);
        // The path is set between shutdown and startup, so that the new runtime finds it from its
        // beginning.
        pbRuntimeShutdown();
        setenv("QJ_MAROVEX_ABORT_PATH", (directory / "").c_str(), true);
        pbRuntimeStartup(0, -1, nullptr, "test", nullptr, nullptr);
    }

    // Joins the contents of all files, so a cause that was reported in two files is counted twice.
    // Removing them matters for the next case, which may wait for the directory to be no longer
    // empty.
    std::string takeReport() const {
        std::string report;
        for (auto& file : std::filesystem::directory_iterator(directory)) {
            report += contentOf(file);
            std::filesystem::remove(file);
        }
        return report;
    }
};

// The search goes on one character behind each hit, so overlapping ones count too: "aaa" holds
// "aa" twice.
static int countOf(const std::string& text, std::string_view part) {
    int count = 0;
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++count;
    return count;
}

TEST_F(AbortFile, TellsTheCauseThoughNobodyReadsStandardError) {
    enum Reader { Stuck, StuckWithinAWrite, Gone };

    for (Reader reader : {Stuck, StuckWithinAWrite, Gone}) {
        auto abortWithoutReader = [&] {
            prepare();
            int ends[2];
            // Not blocking at first, so that the loop below can fill the pipe and end when nothing
            // more fits.
            PB_CHECK( pipe2(ends, O_NONBLOCK) == 0 );
            char bytes[4096] = {};
            while (write(ends[1], bytes, sizeof bytes) > 0) {
            }
            // Blocking again: from here on a write to the full pipe waits for a reader that never
            // comes.
            fcntl(ends[1], F_SETFL, 0);
            // Makes room for 8192 bytes, while the message alone has 10 + 8192. A write can thus
            // begin but not end.
            for (int page = 0; reader == StuckWithinAWrite && page < 2; ++page)
                (void)!read(ends[0], bytes, sizeof bytes);
            if (reader == Gone) close(ends[0]);
            for (int output : {STDOUT_FILENO, STDERR_FILENO}) dup2(ends[1], output);
#ifndef __SANITIZE_THREAD__  // it writes the streams' buffers when the program aborts
            // Without a newline the text stays in the buffer, and whoever flushed it on the way
            // out would get stuck on the pipe.
            printf("this is still in the stream's buffer");
#endif
            std::string message = "the cause\n" + std::string(2 * sizeof bytes, 'x');
            pb___Abort(message.c_str(), nullptr, 0, nullptr);
        };
        // The child's standard error goes into its own pipe, so there is nothing to match here;
        // the file has to tell everything.
        EXPECT_EXIT(abortWithoutReader(), testing::KilledBySignal(SIGABRT), "") << reader;
        std::string report = takeReport();
        EXPECT_EQ(countOf(report, "Message   : the cause\n"), 1) << reader << report;
        EXPECT_EQ(countOf(report, "  STACK\n"), 1) << reader << report;
    }
}

// The system ignores SIGABRT for the first process of a container, so abort() has to find another way out.
TEST_F(AbortFile, TellsTheCauseInAContainer) {
    NEEDS_OWN_NETWORK();
    auto abortAsFirstProcess = [&] {
        prepare();
        // This does not move the caller but its next child into the new namespace, hence the fork:
        // that child is process 1 there.
        PB_CHECK( unshare(CLONE_NEWPID) == 0 );
        pid_t first = fork();
        if (first == 0) pb___Abort("the cause", nullptr, 0, nullptr);
        waitpid(first, nullptr, 0);
        // Exits with 0 however the first process ended, so only the report shows whether the abort
        // worked.
        _exit(0);
    };
    EXPECT_EXIT(abortAsFirstProcess(), testing::ExitedWithCode(0), "");
    std::string report = takeReport();
    EXPECT_EQ(countOf(report, "Message   : the cause\n"), 1) << report;
}

// The names on the stack come from the loader, whose lock may be held for good: by a thread that has crashed, too, or
// waits for what the first one held. Here it waits for the bytes of a library that is a pipe.
#ifndef __SANITIZE_THREAD__  // it keeps back the signal that ends the wait
TEST_F(AbortFile, TellsTheCauseThoughTheLoaderIsBusyForGood) {
    Directory libraries{"libraries"};
    auto abortWhileAnotherLoads = [&] {
        sigset_t all;
        sigfillset(&all);
        pthread_sigmask(SIG_BLOCK, &all, nullptr);  // as in a server that waits for them, also for its threads
        prepare();
        std::string library = libraries / "pipe";
        PB_CHECK( mkfifo(library.c_str(), 0600) == 0 );
        // dlopen() opens the pipe for reading and waits. Opening the other end without blocking
        // fails until that reader is there, so the loop ends once the loader is at it. The end
        // stays open and unwritten, so that the loader gets neither bytes nor an end of file.
        std::thread([&] { dlopen(library.c_str(), RTLD_NOW); }).detach();
        while (open(library.c_str(), O_WRONLY | O_NONBLOCK) == -1) std::this_thread::yield();
        pb___Abort("the cause", nullptr, 0, nullptr);
    };
    EXPECT_EXIT(abortWhileAnotherLoads(), testing::KilledBySignal(SIGABRT), "Message   : the cause\n");
    std::string report = takeReport();
    EXPECT_EQ(countOf(report, "Message   : the cause\n"), 1) << report;
}
#endif

// Leaves one frame on the stack for each level and calls func in the deepest.
[[gnu::noinline]] static void callBelow(int depth, const std::function<void()>& func) {
    if (depth == 0) func();
    else callBelow(depth - 1, func);
    std::atomic_signal_fence(std::memory_order_seq_cst);  // so that this is no tail call
}

TEST_F(AbortFile, IsWholeWhateverComesMeanwhile) {
    constexpr int depth = 3000;  // so that the report takes its time
    auto killAgainAndAgain = [] {
        while (kill(getpid(), SIGABRT) == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"another thread aborts", [] { pb___Abort("the second", nullptr, 0, nullptr); }},
        {"somebody loses patience", killAgainAndAgain},
    };
    for (const auto& [what, disturb] : cases) {
        auto abortMeanwhile = [&, &disturb = disturb] {
            prepare();
            // The report's file shows that the first abort is under way; only then does the
            // disturbance begin, while thousands of frames are still to be written.
            std::jthread second([&] {
                while (std::filesystem::is_empty(directory)) std::this_thread::yield();
                disturb();
            });
            callBelow(depth, [] { pb___Abort("the first", nullptr, 0, nullptr); });
        };
        EXPECT_EXIT(abortMeanwhile(), testing::KilledBySignal(SIGABRT), "");
        std::string report = takeReport();
        EXPECT_EQ(countOf(report, "Message   : the first\n"), 1) << what << report.substr(0, 1000);
        // A report that was cut short would have fewer lines than there are frames.
        EXPECT_GT(countOf(report, "\n"), depth) << what;
    }
}
