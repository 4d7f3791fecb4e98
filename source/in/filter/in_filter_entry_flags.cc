#include "in/filter/in_filter_entry_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(in, FilterEntryFlags, PB_NAME(IN_FILTER_ENTRY_FLAG_ADDRESS),
                PB_NAME(IN_FILTER_ENTRY_FLAG_DNS_QUERY_ADDRESSES), PB_NAME(IN_FILTER_ENTRY_FLAG_DNS_QUERY_SRV));

int64_t inFilterEntryFlagsNormalize(int64_t flags) {
    return flags & (IN_FILTER_ENTRY_FLAG_ADDRESS | IN_FILTER_ENTRY_FLAG_DNS_QUERY_ADDRESSES |
                    IN_FILTER_ENTRY_FLAG_DNS_QUERY_SRV);
}
