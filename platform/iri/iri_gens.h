// The general parts of an IRI: scheme ":" opaque.
#pragma once
#include "pb/base/text/pb_string.h"

constexpr int64_t IRI_GENS_PART_HOST = 5;

extern "C" {
// The text before the first colon, in its own case, and all the text behind that colon, a fragment included. Both are
// null unless the text begins with a valid scheme and a colon.
New<PbString> iriGensScheme(PbString* pbs);
New<PbString> iriGensOpaque(PbString* pbs);

// Whether the text is a valid host: a name, which may be empty, an IPv4 address, or an IPv6 address in "[]". Any part
// but IRI_GENS_PART_HOST ends the process.
int iriGensValidatePart(int64_t part, PbString* pbs);
}
