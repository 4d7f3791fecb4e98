// Nameprep (RFC 3491): the form in which labels of internationalized domain names are compared.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
// Null for a label that the profile rejects, and for one of more than 255 code points, which no domain name can hold.
New<PbString> rfcStringprepProfileNameprep(PbString* label, int allowUnassigned);
}
