// An open trace file: whatever the system traces goes there until the object is released or another file is opened.
#pragma once
#include "pb/object/pb_object.h"

struct TrAnchor;
struct TrioFileOptions;

extern "C" {
PB_TYPE(TrioFile, trioFile, trio, TRIO_FILE);
New<TrioFile> trioFileCreate(TrioFileOptions* opt, TrAnchor* optionalAnchor);  // null when it can't be opened
}
