#include "pb/sys/pb_abort.h"
#include <execinfo.h>
#include <signal.h>
#include <unistd.h>
#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include "pb/runtime/pb_module.h"

// Nothing here allocates: the heap may be damaged.
[[gnu::format(printf, 1, 2)]] static void print(const char* format, ...) {
    char text[1000];
    va_list args;
    va_start(args, format);
    int length = vsnprintf(text, sizeof text, format, args);
    va_end(args);
    (void)!write(2, text, std::min(size_t(length), sizeof text - 1));
}
[[noreturn]] static void end(const char* message, const char* file, int64_t line, const char* expression,
                             siginfo_t* info) {
    const PbModuleRecord& product = pb___module_record;
    print("\n\n\n  PRODUCT\n    Name      : %s\n    Version   : %d.%d.%d\n", product.productName,
          int(product.productVersionMajor), int(product.productVersionMinor), int(product.productVersionRelease));
    if (!info) print("\n  ABORT\n");
    if (message) print("    Message   : %s\n", message);
    if (file) print("    File      : %s\n    Line      : %d\n", file, int(line));
    if (expression) print("    Expression: %s\n", expression);
    if (info) print("\n  SIGNAL\n    Signal    : %d\n    Code      : %d\n", info->si_signo, info->si_code);
    print("\n  STACK\n");
    void* frames[100];
    backtrace_symbols_fd(frames, backtrace(frames, 100), 2);
    signal(SIGABRT, SIG_DFL);
    abort();
}
void pb___Abort(const char* message, const char* file, int64_t line, const char* expression) {
    end(message, file, line, expression, nullptr);
}

using Handler = void (*)(int, siginfo_t*, void*);
static void report(int, siginfo_t* info, void*) { end(nullptr, nullptr, 0, nullptr, info); }

// Leaves the handlers of others alone: a sanitizer's own report says more.
static void exchangeHandlers(Handler from, Handler to) {
    for (int signum : {SIGABRT, SIGBUS, SIGFPE, SIGILL, SIGSEGV}) {
        struct sigaction now, act = {};
        PB_CHECK( 0 == sigaction( signum, NULL, &now ) );
        if (now.sa_sigaction != from) continue;
        act.sa_sigaction = to;
        act.sa_flags = SA_SIGINFO;
        PB_CHECK( 0 == sigaction( signum, &act, NULL ) );
    }
}
void pb___AbortStartup() {
    void* frame;
    backtrace(&frame, 1);  // its first call allocates
    exchangeHandlers(nullptr, report);
}
void pb___AbortShutdown() { exchangeHandlers(report, nullptr); }
