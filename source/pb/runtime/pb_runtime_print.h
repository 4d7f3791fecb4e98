// The runtime's own output, such as the loader's messages and leak reports. Each line is one call of the print function
// that the host gave to pbRuntimeStartup; without one, nothing is printed.
//
// Any thread may call, but not the print function itself: that ends the process. So does a null text.
#pragma once
#include <cstdarg>
#include "pb/object/pb_object.h"

struct PbLineSink;
struct PbMessageSink;
struct PbVector;

extern "C" {
// Each of these prints one line. Formats are those of pbStringCreateFromFormat.
void pb___RuntimePrint(PbString* pbs);
void pb___RuntimePrintCstr(const char* text, int64_t length);
void pb___RuntimePrintWcstr(const wchar_t* text, int64_t length);
void pb___RuntimePrintFormat(PbString* format, ...);
void pb___RuntimePrintFormatCstr(const char* format, int64_t length, ...);
void pb___RuntimePrintFormatWcstr(const wchar_t* format, int64_t length, ...);
void pb___RuntimePrintFormatArgList(PbString* format, va_list args);
void pb___RuntimePrintFormatCstrArgList(const char* format, int64_t length, va_list args);
void pb___RuntimePrintFormatWcstrArgList(const wchar_t* format, int64_t length, va_list args);

// A line for the text of each element, and for each frame of the caller's stack.
void pb___RuntimePrintLines(PbVector* lines);
void pb___RuntimePrintStackTrace();

void pb___RuntimePrintChars(const uint32_t* chs, int64_t chsLength);

// Sinks that print what is written to them. They never fail.
New<PbLineSink> pb___RuntimePrintLineSinkCreate();
New<PbMessageSink> pb___RuntimePrintMessageSinkCreate();
}
