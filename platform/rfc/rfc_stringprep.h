// Nameprep (RFC 3491): the form in which labels of internationalized domain names are compared. Any thread may call.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
// Returns null for a label that the profile rejects, that contains U+0000, or that has more than 255 code points, which
// no domain name can hold. Unassigned code points are rejected unless they are allowed.
New<PbString> rfcStringprepProfileNameprep(PbString* label, int allowUnassigned);
}
