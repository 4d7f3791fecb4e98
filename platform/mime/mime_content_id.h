// The name by which one part of a message refers to another, without the "<>" that stand around it in a header. Any
// thread may call.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
// Whether the text is one or more visible ASCII characters other than "<" and ">".
int mimeContentIdOk(PbString* contentId);

// A random identifier, followed by "@anonymous.invalid".
New<PbString> mimeContentIdGenerate();
}
