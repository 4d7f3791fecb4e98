// What the files of this module share.
#pragma once
#include "tr/tr_name.h"
#include "tr/tr_text.h"

struct TrMark;
struct TrPropertyValue;
struct TrStream;

namespace tr {
std::string now();                     // in UTC, as it begins a record
void write(std::string_view records);  // at once and in one piece; nothing when no file is open
void writeStreams();                   // the state of all
void link(TrStream* from, int64_t anchorKind, TrStream* to, const Name& annotation);
std::string wordOfAnchorKind(int64_t kind);
const Value& valueOf(TrPropertyValue* value);
int64_t numberOf(TrMark* mark);  // 0 when it is scrubbed
}  // namespace tr
