#include "pb/runtime/pb_stack_trace.h"
#include <execinfo.h>
#include <algorithm>
#include <cstdlib>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"
#include "pb/runtime/pb_runtime_print.h"

struct PbStackTrace : pb::Object<PbStackTrace, pb___sort_PB_STACK_TRACE> {
    char** symbols = nullptr;
    int64_t symbolsLength = 0;

    ~PbStackTrace() { free(symbols); }
};

PB_DEFINE_TYPE(PbStackTrace, pbStackTrace, pb, PB_STACK_TRACE);

void pb___StackTraceStartup() {}

void pb___StackTraceShutdown() {}

void pb___StackTraceUpdateSymbols() {}

[[gnu::noinline]] New<PbStackTrace> pbStackTraceCreate(int64_t skip, int64_t maxLength) {
    PB_CHECK( skip >= 0 );
    PB_CHECK( maxLength >= -1 );
    Ref<PbStackTrace> st = pb::make<PbStackTrace>();
    if (maxLength == 0) return st;
    constexpr int64_t limit = 4000;
    void* frames[limit];
    int64_t count = backtrace(frames, limit);
    int64_t first = std::min(skip, limit) + 1;  // this function's own frame is skipped, too
    if (count <= first) return st;
    st->symbolsLength = maxLength == -1 ? count - first : std::min(count - first, maxLength);
    st->symbols = backtrace_symbols(frames + first, int(st->symbolsLength));
    PB_CHECK( st->symbols );
    return st;
}

int64_t pbStackTraceLength(PbStackTrace* st) {
    PB_CHECK( st );
    return st->symbolsLength;
}

New<PbString> pbStackTraceAt(PbStackTrace* st, int64_t idx) {
    PB_CHECK( st );
    PB_CHECK( idx >= 0 && idx < st->symbolsLength );
    return pbStringCreateFromCstr(st->symbols[idx], -1);
}

New<PbVector> pbStackTraceVector(PbStackTrace* st) {
    Ref<PbVector> lines = pbVectorCreate();
    for (int64_t i = 0; i < pbStackTraceLength(st); ++i) pbVectorAppendString(&lines, Ref(pbStackTraceAt(st, i)));
    return lines;
}

void pbStackTracePrint(PbStackTrace* st) { pb___RuntimePrintLines(Ref(pbStackTraceVector(st))); }
