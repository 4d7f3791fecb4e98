// The trace of one object, which creates a stream and releases it with itself; or of one run of a function. Its name is
// a title ("SIPTP_FLOW") or the function's ("in___ImpDnsDoQuerySrv()"). A stream keeps its state, also while no trace
// file is open: properties, configuration, links. Texts and messages are written or forgotten. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbStore;
struct TrMark;
struct TrPropertyValue;

// The kinds of messages.
enum : int64_t { TR_MESSAGE_ORDINARY, TR_MESSAGE_HIGH_VOLUME };

extern "C" {
PB_TYPE(TrStream, trStream, tr, TR_STREAM);
New<TrStream> trStreamCreateCstr(const char* name, int64_t length);

// One line, by custom "[function()] what happened". Formats release their "~" arguments also when nobody listens.
void trStreamTextCstr(TrStream* trs, const char* text, int64_t length);
void trStreamTextFormatCstr(TrStream* trs, const char* format, int64_t length, ...);

// A line with bytes, or null. TR_MESSAGE_HIGH_VOLUME is written only while the system accepts high volume.
void trStreamMessageCstr(TrStream* trs, int64_t kind, PbBuffer* payload, const char* text, int64_t length);
void trStreamMessageFormatCstr(TrStream* trs, int64_t kind, PbBuffer* payload, const char* format, int64_t length, ...);
void trStreamSetPayloadTypeCstr(TrStream* trs, const char* type, int64_t length);  // "PB_BUFFER", "SIPSN_MESSAGE"

// Set before each line about a failure, taken away on recovery: "!" stands before the texts of a notable stream.
void trStreamSetNotable(TrStream* trs);
void trStreamDelNotable(TrStream* trs);

void trStreamSetConfiguration(TrStream* trs, PbStore* configuration);
void trStreamSetExplicitMark(TrStream* trs, TrMark* mark);

// The latest value under a name counts. Buffers are written, but not kept.
void trStreamSetProperty(TrStream* trs, PbString* name, TrPropertyValue* value);
void trStreamSetPropertyCstrBool(TrStream* trs, const char* name, int64_t length, int value);
void trStreamSetPropertyCstrInt(TrStream* trs, const char* name, int64_t length, int64_t value);
void trStreamSetPropertyCstrString(TrStream* trs, const char* name, int64_t length, PbString* value);
void trStreamSetPropertyCstrStore(TrStream* trs, const char* name, int64_t length, PbStore* value);
void trStreamSetPropertyCstrBuffer(TrStream* trs, const char* name, int64_t length, PbBuffer* value);
void trStreamSetPropertyCstrStringFormatCstr(TrStream* trs, const char* name, int64_t length, const char* format,
                                             int64_t formatLength, ...);
void trStreamDelProperty(TrStream* trs, PbString* name);
void trStreamDelPropertyCstr(TrStream* trs, const char* name, int64_t length);

// A property that a trace shows by the object's text (pbObjToString), which is made only while a trace is open. The
// stream holds the object, so it must be a value, such as an address. Null deletes the property.
void tr___StreamSetPropertyCstrObj(TrStream* trs, const char* name, int64_t length, PbObj* value);
}

namespace tr {
// Tells of a failure: marks the stream notable and writes a line, in the format language of module pb.
template <class... Args> void fail(TrStream* trs, const char* format, Args... args) {
    trStreamSetNotable(trs);
    if constexpr (sizeof...(args) == 0) trStreamTextCstr(trs, format, -1);
    else trStreamTextFormatCstr(trs, format, -1, args...);
}
}  // namespace tr
