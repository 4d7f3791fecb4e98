#include "in/interface/in_nw_interface_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(in, NwInterfaceFlags, PB_NAME(IN_NW_INTERFACE_FLAG_CANNOT_SET_STATUS),
                PB_NAME(IN_NW_INTERFACE_FLAG_HIDE));

int64_t inNwInterfaceFlagsNormalize(int64_t flags) {
    return flags & (IN_NW_INTERFACE_FLAG_CANNOT_SET_STATUS | IN_NW_INTERFACE_FLAG_HIDE);
}
