// Values as a trace shows them: UTF-8 in which each further line begins with a tab. Texts come from the network, and
// can neither forge a record nor send control characters to a terminal.
#pragma once
#include <string>
#include <variant>
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "tr/tr_name.h"

namespace tr {
using Value = std::variant<bool, int64_t, Ref<PbString>, Ref<PbStore>, Ref<PbBuffer>, Ref<PbObj>, Name>;

// A store or a buffer begins on a new line.
std::string show(const Value& value);
std::string show(const char* text, int64_t length);
}  // namespace tr
