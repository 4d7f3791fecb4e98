// A module that prints when it is called. Built several times, with other names, dependencies and ways to fail.
#include "pb/pb.h"

#ifdef FOREIGN
#undef PB_PRODUCT
#define PB_PRODUCT "other", "other", 4, 14, 13, nullptr, nullptr, nullptr
#endif
#ifndef FAILS
#define FAILS false
#endif

static void say(const char* what) { pb___RuntimePrintFormatCstr("%lc %lc", -1, NAME, what); }

static int startup() {
    say("startup");
    return !FAILS;
}

static void halt() { say("halt"); }

static void shutdown() {  // what waits for the last lock does not wait for the loader
    pb___MonitorAfterLast([](PbObj*) { say("shutdown"); }, pbStringObj(pbStringCreate().obj));
}

static void shutdownWait() { say("shutdownWait"); }

static void* fail(PbVector*, void*, void*) { pb___Abort("failed", nullptr, 0, nullptr); }

#define DEFINE(name, ...) PB_MODULE(name, __VA_ARGS__)
DEFINE(MODULE, "Test", "1.0", DEPS, EXTS, startup, halt, shutdown, shutdownWait, fail);
