// The name by which one part of a message refers to another, without the "<>" that stand around it in a header.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
int mimeContentIdOk(PbString* contentId);
New<PbString> mimeContentIdGenerate();
}
