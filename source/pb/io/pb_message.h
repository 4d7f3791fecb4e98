// A diagnostic for the user: its level, the place it is about, if any, and a text. pbMessageToString joins them, as in
// "(3,7): warning: bad value".
//
// A value: any thread may read it, and a function that takes Ref<PbMessage>* first copies one that is shared. An
// invalid level ends the process, and so does a null argument that is not named optional.
#pragma once
#include "pb/io/pb_location.h"

constexpr int64_t PB_MESSAGE_LEVEL_DECORATIVE = 0;
constexpr int64_t PB_MESSAGE_LEVEL_NORMAL = 1;
constexpr int64_t PB_MESSAGE_LEVEL_WARNING = 2;
constexpr int64_t PB_MESSAGE_LEVEL_ERROR = 3;

constexpr bool PB_MESSAGE_LEVEL_OK(int64_t lvl) { return lvl >= 0 && lvl <= PB_MESSAGE_LEVEL_ERROR; }

extern "C" {
PB_TYPE(PbMessage, pbMessage, pb, PB_MESSAGE);
New<PbMessage> pbMessageCreate(int64_t lvl, PbLocation* optionalLoc, PbString* text);
New<PbMessage> pbMessageCreateCstr(int64_t lvl, PbLocation* optionalLoc, const char* text, int64_t length);
New<PbMessage> pbMessageCreateWcstr(int64_t lvl, PbLocation* optionalLoc, const wchar_t* text, int64_t length);
New<PbMessage> pbMessageCreateFormat(int64_t lvl, PbLocation* optionalLoc, PbString* format, ...);
New<PbMessage> pbMessageCreateFormatCstr(int64_t lvl, PbLocation* optionalLoc, const char* format, int64_t length, ...);
New<PbMessage> pbMessageCreateFormatWcstr(int64_t lvl, PbLocation* optionalLoc, const wchar_t* format, int64_t length,
                                          ...);
New<PbMessage> pbMessageCreateFrom(PbMessage* source);

int64_t pbMessageLevel(PbMessage* msg);
void pbMessageSetLevel(Ref<PbMessage>* msg, int64_t lvl);
New<PbLocation> pbMessageLocation(PbMessage* msg);  // null when it has none
int pbMessageHasLocation(PbMessage* msg);
void pbMessageSetLocation(Ref<PbMessage>* msg, PbLocation* loc);
void pbMessageDelLocation(Ref<PbMessage>* msg);
New<PbString> pbMessageText(PbMessage* msg);
void pbMessageSetText(Ref<PbMessage>* msg, PbString* text);

int64_t pbMessageLevelFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbMessageLevelToString(int64_t lvl);
void pb___MessageLevelStartup();
void pb___MessageLevelShutdown();
}
