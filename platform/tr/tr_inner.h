// What the files of this module share.
#pragma once
#include "tr/tr_name.h"
#include "tr/tr_text.h"

struct TrMark;
struct TrPropertyValue;
struct TrStream;

namespace tr {
// The present time in UTC and a space, as a record of the trace begins.
std::string now();

// Writes at once, and without records of other threads in between. Does nothing while no file is open.
void write(std::string_view records);

// Writes the state of all living streams.
void writeStreams();

void link(TrStream* from, int64_t anchorKind, TrStream* to, const Name& annotation);
std::string wordOfAnchorKind(int64_t kind);
const Value& valueOf(TrPropertyValue* value);
int64_t numberOf(TrMark* mark);  // 0 when it is scrubbed
}  // namespace tr
