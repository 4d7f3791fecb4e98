// The general parts of an IRI: scheme ":" opaque.
#pragma once
#include "pb/base/text/pb_string.h"

constexpr int64_t IRI_GENS_PART_HOST = 5;

extern "C" {
New<PbString> iriGensScheme(PbString* pbs);            // as it is written; null when there is none
New<PbString> iriGensOpaque(PbString* pbs);            // all that follows, "#" included; null without a scheme
int iriGensValidatePart(int64_t part, PbString* pbs);  // a host is a name, an IPv4 address or an IPv6 address in "[]"
}
