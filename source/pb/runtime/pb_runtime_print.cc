#include "pb/runtime/pb_runtime_print.h"
#include <mutex>
#include "pb/base/sync/pb_held_lock.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"
#include "pb/io/pb_line_sink.h"
#include "pb/io/pb_message.h"
#include "pb/io/pb_message_sink.h"
#include "pb/runtime/pb_runtime_print_func.h"
#include "pb/runtime/pb_stack_trace.h"

// The lock is held while the host's function runs, so that it gets one line after the other.
static PbRuntimePrintFunc hostPrintFunc;
static constinit pb::HeldLock printLock;

void pb::startPrinting(PbRuntimePrintFunc printFunc) { hostPrintFunc = printFunc; }

void pb::stopPrinting() { hostPrintFunc = nullptr; }

void pb___RuntimePrintChars(const uint32_t* chs, int64_t chsLength) {
    PB_CHECK( chsLength >= 0 );
    PB_CHECK( chs || chsLength == 0 );
    if (!hostPrintFunc) return;
    std::lock_guard hold(printLock);
    hostPrintFunc(chs, chsLength);
}

void pb___RuntimePrint(PbString* pbs) { pb___RuntimePrintChars(pbStringBacking(pbs), pbStringLength(pbs)); }

void pb___RuntimePrintCstr(const char* text, int64_t length) {
    pb___RuntimePrint(Ref(pbStringCreateFromCstr(text, length)));
}

void pb___RuntimePrintWcstr(const wchar_t* text, int64_t length) {
    pb___RuntimePrint(Ref(pbStringCreateFromWcstr(text, length)));
}

void pb___RuntimePrintFormatArgList(PbString* format, va_list args) {
    pb___RuntimePrint(Ref(pbStringCreateFromFormatArgList(format, args)));
}

void pb___RuntimePrintFormatCstrArgList(const char* format, int64_t length, va_list args) {
    pb___RuntimePrint(Ref(pbStringCreateFromFormatCstrArgList(format, length, args)));
}

void pb___RuntimePrintFormatWcstrArgList(const wchar_t* format, int64_t length, va_list args) {
    pb___RuntimePrint(Ref(pbStringCreateFromFormatWcstrArgList(format, length, args)));
}

void pb___RuntimePrintFormat(PbString* format, ...) {
    PB_WITH_ARGS(format, pb___RuntimePrintFormatArgList(format, args));
}

void pb___RuntimePrintFormatCstr(const char* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pb___RuntimePrintFormatCstrArgList(format, length, args));
}

void pb___RuntimePrintFormatWcstr(const wchar_t* format, int64_t length, ...) {
    PB_WITH_ARGS(length, pb___RuntimePrintFormatWcstrArgList(format, length, args));
}

void pb___RuntimePrintLines(PbVector* lines) {
    for (PbObj* line : pb::elements(lines)) pb___RuntimePrint(Ref(pbObjToString(line)));
}

void pb___RuntimePrintStackTrace() { pbStackTracePrint(Ref(pbStackTraceCreate(1, -1))); }

static int flush(PbObj*) { return true; }

static int writeLine(PbObj*, PbString* line) {
    pb___RuntimePrint(line);
    return true;
}

static int writeMessage(PbObj*, PbMessage* message) {
    pb___RuntimePrint(Ref(pbMessageToString(message)));
    return true;
}

New<PbLineSink> pb___RuntimePrintLineSinkCreate() { return pb___LineSinkCreate(writeLine, flush, nullptr); }

New<PbMessageSink> pb___RuntimePrintMessageSinkCreate() { return pb___MessageSinkCreate(writeMessage, flush, nullptr); }
