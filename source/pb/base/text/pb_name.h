// Tests for the two forms of names: UPPER_CASE for constants and sorts, and camelCase for keys, tags and the like. Both
// consist of ASCII letters and digits and begin with a letter. Any thread may call. A null string ends the process.
//
// A private name contains "___", and passes only with allowPrivate.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
int pbNameOk(PbString* pbs, int allowPrivate);  // either form

// Words of capitals and digits, with one "_" between them. The first two separators may be "___": PB___STORE_VALUE.
int pbNameUpperCaseOk(PbString* pbs, int allowPrivate);

// Begins with a small letter. One "___" may stand before the first or second capital: pb___StoreValue.
int pbNameCamelCaseOk(PbString* pbs, int allowPrivate);

// Whether a name is private. A text that is no name at all ends the process.
int pbNamePrivate(PbString* pbs);
}
