// The lines that the runtime has to say, one call of the host's print function for each.
#pragma once
#include <cstdarg>
#include "pb/object/pb_object.h"

struct PbLineSink;
struct PbMessageSink;
struct PbVector;

extern "C" {
void pb___RuntimePrint(PbString* pbs);
void pb___RuntimePrintCstr(const char* text, int64_t length);
void pb___RuntimePrintWcstr(const wchar_t* text, int64_t length);
void pb___RuntimePrintFormat(PbString* format, ...);
void pb___RuntimePrintFormatCstr(const char* format, int64_t length, ...);
void pb___RuntimePrintFormatWcstr(const wchar_t* format, int64_t length, ...);
void pb___RuntimePrintFormatArgList(PbString* format, va_list args);
void pb___RuntimePrintFormatCstrArgList(const char* format, int64_t length, va_list args);
void pb___RuntimePrintFormatWcstrArgList(const wchar_t* format, int64_t length, va_list args);
void pb___RuntimePrintLines(PbVector* lines);
void pb___RuntimePrintStackTrace();
void pb___RuntimePrintChars(const uint32_t* chs, int64_t chsLength);
New<PbLineSink> pb___RuntimePrintLineSinkCreate();
New<PbMessageSink> pb___RuntimePrintMessageSinkCreate();
}
