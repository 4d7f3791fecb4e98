#include <gtest/gtest.h>
#include <malloc.h>
#include <sys/wait.h>
#include <filesystem>
#include <fstream>
#include <thread>
#include "pb/pb.h"

TEST(Abort, ReportsAFailedCondition) {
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
