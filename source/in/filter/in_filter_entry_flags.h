// How a filter finds the addresses of an entry's host. Flags may be combined; an entry without any admits nothing.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t IN_FILTER_ENTRY_FLAG_ADDRESS = 1;              // the host is the text of an address
constexpr int64_t IN_FILTER_ENTRY_FLAG_DNS_QUERY_ADDRESSES = 2;  // the host's addresses are looked up
constexpr int64_t IN_FILTER_ENTRY_FLAG_DNS_QUERY_SRV = 4;        // so are those of the SRV targets of each prefix.host

extern "C" {
void in___FilterEntryFlagsStartup();
void in___FilterEntryFlagsShutdown();

// All three drop what is not one of the flags above.
int64_t inFilterEntryFlagsNormalize(int64_t flags);
int64_t inFilterEntryFlagsFromString(PbString* pbs);
New<PbString> inFilterEntryFlagsToString(int64_t flags);
}
