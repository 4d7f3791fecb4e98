// The trace of one object or of one run of a function. The owner creates a stream and releases it when it ends. The
// stream's name is a title, such as "SIPTP_FLOW" or "in___ImpDnsDoQuerySrv()"; a trace adds a number, as in
// "SIPTP_FLOW#52".
//
// A stream keeps its state (properties, configuration, mark and links) even while no trace file is open, and a file
// that is opened later begins with it. Texts and messages are not kept: they are written at once or lost.
//
// Any thread may call. While a file is open, the calling thread writes to it, so it may have to wait.
#pragma once
#include "pb/base/text/pb_format.h"
#include "tr/tr_anchor.h"

struct PbBuffer;
struct PbStore;
struct TrMark;
struct TrPropertyValue;

// The kinds of messages.
enum : int64_t { TR_MESSAGE_ORDINARY, TR_MESSAGE_HIGH_VOLUME, TR_MESSAGE_FAILURE, TR_MESSAGE_DROPPED };

extern "C" {
PB_TYPE(TrStream, trStream, tr, TR_STREAM);
New<TrStream> trStreamCreateCstr(const char* name, int64_t length);

// Writes one line, by custom "[place()] what happened". The place is a part of the text that whoever reads traces
// knows, and often no function has its name: search the sources for the text.
//
// The format is that of pbStringCreateFromFormat. One that has a "~" is formatted even while no file is open, in order
// to release those arguments; on a busy path, ask trSystemAcceptsMessages() first.
void trStreamTextCstr(TrStream* trs, const char* text, int64_t length);
void trStreamTextFormatCstr(TrStream* trs, const char* format, int64_t length, ...);

// Writes a line and below it the payload, which may be null, as text or as a hex dump. The kind is one of TR_MESSAGE_*.
// A message of high volume is written only if trSystemAcceptsHighVolumeMessages(). A failure has the "!" of a notable
// stream: it tells of a single message, after which the owner goes on. So does a dropped one, with the word "dropping".
void trStreamMessageCstr(TrStream* trs, int64_t kind, PbBuffer* payload, const char* text, int64_t length);
void trStreamMessageFormatCstr(TrStream* trs, int64_t kind, PbBuffer* payload, const char* format, int64_t length, ...);

// Sets the property "payloadType", which says what the payloads are: "PB_BUFFER", "SIPSN_MESSAGE".
void trStreamSetPayloadTypeCstr(TrStream* trs, const char* type, int64_t length);

// A "!" stands before each text and message of a notable stream. Set it before writing about a failure, and delete it
// when the owner has recovered.
void trStreamSetNotable(TrStream* trs);
void trStreamDelNotable(TrStream* trs);

// Sets the property "configuration". The store is shown as it is, so leave secrets out of it.
void trStreamSetConfiguration(TrStream* trs, PbStore* configuration);

// Replaces the stream's mark.
void trStreamSetExplicitMark(TrStream* trs, TrMark* mark);

// A property replaces the one of the same name, and each call writes a line. A buffer is written but not kept. Deleting
// a property that is not there does nothing.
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

// Like trStreamSetPropertyCstrString, for one of a few texts that many streams have, such as the names of flags. The
// stream does not hold the string, and all share one copy.
void tr___StreamSetPropertyCstrWord(TrStream* trs, const char* name, int64_t length, PbString* value);

// A property that a trace shows by the object's text (pbObjToString), which is made only while a trace is open. The
// stream holds the object, so it must be a value, such as an address. Null deletes the property.
void tr___StreamSetPropertyCstrObj(TrStream* trs, const char* name, int64_t length, PbObj* value);
}

// The usual calls, for C++. Formats and their arguments are those of pb::format; a line without arguments is written as
// it is.
namespace tr {
// A new stream, linked to the creator's if that has given an anchor.
inline New<TrStream> stream(const char* name, TrAnchor* optionalAnchor = nullptr) {
    Ref<TrStream> trs = trStreamCreateCstr(name, -1);
    trAnchorComplete(optionalAnchor, trs);
    return trs;
}

template <class... Args> void line(TrStream* trs, const char* format, const Args&... args) {
    if constexpr (sizeof...(args) == 0) trStreamTextCstr(trs, format, -1);
    else trStreamTextFormatCstr(trs, format, -1, pb::formatArgument(args)...);
}

// Tells of a failure: marks the stream notable and writes a line.
template <class... Args> void fail(TrStream* trs, const char* format, const Args&... args) {
    trStreamSetNotable(trs);
    line(trs, format, args...);
}

template <class... Args>
void message(TrStream* trs, int64_t kind, PbBuffer* payload, const char* format, const Args&... args) {
    if constexpr (sizeof...(args) == 0) trStreamMessageCstr(trs, kind, payload, format, -1);
    else trStreamMessageFormatCstr(trs, kind, payload, format, -1, pb::formatArgument(args)...);
}

inline void unset(TrStream* trs, const char* name) { trStreamDelPropertyCstr(trs, name, -1); }

template <class T> void setObject(TrStream* trs, const char* name, const Ref<T>& value) {
    if (!value) unset(trs, name);
    else if constexpr (std::same_as<T, PbString>) trStreamSetPropertyCstrString(trs, name, -1, value);
    else if constexpr (std::same_as<T, PbStore>) trStreamSetPropertyCstrStore(trs, name, -1, value);
    else if constexpr (std::same_as<T, PbBuffer>) trStreamSetPropertyCstrBuffer(trs, name, -1, value);
    else tr___StreamSetPropertyCstrObj(trs, name, -1, reinterpret_cast<PbObj*>(value.operator->()));
}

// Sets a property to a bool, an int64_t or an object; null deletes it. An object that is no string, store or buffer
// must be a value, and is shown by its text. An int is refused, since it may be a number or the truth value of a C
// function.
template <class T> void set(TrStream* trs, const char* name, const T& value) {
    if constexpr (std::same_as<T, bool>) trStreamSetPropertyCstrBool(trs, name, -1, value);
    else if constexpr (std::same_as<T, int64_t>) trStreamSetPropertyCstrInt(trs, name, -1, value);
    else setObject(trs, name, Ref(value));
}
}  // namespace tr
